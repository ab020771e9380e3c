/*
 * Turns the counters into a list of colours, in the order of blocks and cells. If there are too
 * many colours, those that differ just in the two lowest bits of each channel are united into
 * their weighted mean.
 */
#include "imaging/effects/colors/color_counts.h"

#include <algorithm>

std::vector<ColorEntry> ColorCounts::all(size_t most) const {
    size_t different = 0;
    for (const auto& block : blocks)
        if (block) different += block->size() - size_t(std::count(block->begin(), block->end(), 0u));
    const int low = different > most ? 3 : 0; // number of low bits to be ignored

    struct Sums {
        uint64_t level[3] = {}, count = 0;
    };
    std::vector<ColorEntry> entries;
    for (size_t i = 0; i < blocks.size(); ++i) {
        if (!blocks[i]) continue;
        std::array<Sums, 512> cells;
        for (size_t place = 0; place < cells.size(); ++place) {
            const uint32_t count = (*blocks[i])[place];
            if (count == 0) continue;
            // Reverses blockOf() and placeIn(): a blue level of 203 was stored as 25 in the block
            // and 3 in the place, and 25 * 8 + 3 is 203.
            const size_t levels[] = {(i & 31) << 3 | (place & 7), (i >> 5 & 31) << 3 | (place >> 3 & 7),
                                     i >> 10 << 3 | place >> 6};
            // With `low` at 0, each colour has its own cell and its mean is exact. With 3, a block
            // has 8 cells left.
            Sums& sums = cells[place & ~size_t(low | low << 3 | low << 6)];
            for (size_t channel = 0; channel < 3; ++channel)
                sums.level[channel] += levels[channel] * count;
            sums.count += count;
        }
        for (const Sums& sums : cells) {
            if (sums.count == 0) continue;
            const auto mean = [&](int channel) { return BYTE((sums.level[channel] + sums.count / 2) / sums.count); };
            entries.push_back({{mean(0), mean(1), mean(2)}, uint32_t(sums.count)});
        }
    }
    return entries;
}
