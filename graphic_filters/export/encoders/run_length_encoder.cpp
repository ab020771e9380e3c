/*
 * Splits data into runs of equal bytes and stretches of differing ones, each behind a length byte.
 * Three equal bytes give 254 and the byte.
 */
#include "graphic_filters/export/encoders/run_length_encoder.h"

#include <algorithm>

void packRuns(std::span<const uint8_t> data, PackedBytes& out) {
    constexpr size_t longest = 128;
    while (!data.empty()) {
        const std::span<const uint8_t> next = data.first(std::min(longest, data.size()));
        size_t count = size_t(std::ranges::find_if(next, [&](uint8_t byte) { return byte != next[0]; }) - next.begin());
        if (count > 1) {
            out.insert(out.end(), {uint8_t(257 - count), next[0]});
        } else {
            // The bytes up to the next two equal ones.
            const auto seen = data.first(std::min(longest + 1, data.size()));
            // Looking at 129 bytes finds a pair that begins at the 128th, which then starts the
            // next run.
            count = std::min(longest, size_t(std::ranges::adjacent_find(seen) - seen.begin()));
            out.push_back(uint8_t(count - 1));
            out.insert(out.end(), data.begin(), data.begin() + long(count));
        }
        data = data.subspan(count);
    }
}
