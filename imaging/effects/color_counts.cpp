/*
 * Lists the colours that occur with their counts, rebuilding each colour from its place in the
 * blocks.
 */
#include "imaging/effects/color_counts.h"

std::vector<ColorEntry> ColorCounts::all() const {
    std::vector<ColorEntry> entries;
    // The block index holds the upper five bits of each component, the place the lower three:
    // block 33, place 9 is 9, 9, 0.
    for (size_t i = 0; i < blocks.size(); ++i) {
        if (!blocks[i]) continue;
        for (size_t place = 0; place < blocks[i]->size(); ++place)
            if (const uint32_t count = (*blocks[i])[place])
                entries.push_back({{BYTE((i & 31) << 3 | (place & 7)), BYTE((i >> 5 & 31) << 3 | (place >> 3 & 7)),
                                    BYTE(i >> 10 << 3 | place >> 6)},
                                   count});
    }
    return entries;
}
