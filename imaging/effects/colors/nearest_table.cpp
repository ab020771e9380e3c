/*
 * Fills the table with the nearest entry for the lowest colour of each cell, for example red 248
 * for step 31. The red and green part of the distance is computed once per pair and reused for 16
 * steps of blue.
 */
#include "imaging/effects/colors/nearest_table.h"

#include <algorithm>

#include "platform/base/vector_loops.h"

namespace {
// Combines the squared distance and the index in one number, so that the minimum is the first of the nearest entries.
VECTOR_LOOP uint32_t smallest(const uint32_t* partly, const int* blues, int blue, int count) {
    uint32_t best = UINT32_MAX;
    for (int i = 0; i < count; ++i) {
        // The low byte keeps the index, since the addend is a multiple of 256. The largest sum, 3
        // * 255 * 255 * 256 + 255, stays below 2^32.
        const uint32_t distance = partly[i] + uint32_t((blues[i] - blue) * (blues[i] - blue) << 8);
        best = std::min(best, distance);
    }
    return best;
}
} // namespace

NearestTable::NearestTable(std::span<const RGBQUAD> palette) {
    std::array<uint32_t, 256> partly{};
    std::array<int, 256> blues{};
    for (size_t i = 0; i < palette.size(); ++i)
        blues[i] = palette[i].rgbBlue;
    for (int red = 0; red < 32; ++red)
        for (int green = 0; green < 32; ++green) {
            for (size_t i = 0; i < palette.size(); ++i) {
                const int r = palette[i].rgbRed - red * 8, g = palette[i].rgbGreen - green * 8;
                partly[i] = uint32_t(r * r + g * g) << 8 | uint32_t(i);
            }
            for (int blue = 0; blue < 16; ++blue)
                entries[size_t(blue << 10 | green << 5 | red)] =
                    uint8_t(smallest(partly.data(), blues.data(), blue * 16, int(palette.size())));
        }
}
