#include "imaging/effects/nearest_entry.h"

#include <algorithm>

#include "imaging/effects/vector_loops.h"

namespace {
constexpr int farAway = 1500; // its distance is above all others and still fits beside the index

// Distance and index in one number, so that the smallest is the first of the nearest.
VECTOR_LOOP uint32_t smallest(const int* __restrict blues, const int* __restrict greens, const int* __restrict reds,
                              int blue, int green, int red, int count) {
    uint32_t best = UINT32_MAX;
    for (int i = 0; i < count; ++i) {
        const int b = blues[i] - blue, g = greens[i] - green, r = reds[i] - red, middle = (reds[i] + red) >> 1;
        const int distance = ((512 + middle) * r * r >> 8) + ((767 - middle) * b * b >> 8) + 4 * g * g;
        best = std::min(best, uint32_t(distance) << 8 | uint32_t(i));
    }
    return best;
}
} // namespace

NearestEntry::NearestEntry(std::span<const RGBQUAD> palette, int transparent)
    : count(int(palette.size() + 7) & ~7) {
    for (size_t i = 0; i < 256; ++i) {
        const bool taken = i < palette.size() && int(i) != transparent;
        blue[i] = taken ? palette[i].rgbBlue : 0;
        green[i] = taken ? palette[i].rgbGreen : farAway;
        red[i] = taken ? palette[i].rgbRed : 0;
    }
}

int NearestEntry::operator()(const uint8_t* pixel) const {
    return int(smallest(blue.data(), green.data(), red.data(), pixel[0], pixel[1], pixel[2], count) & 255);
}
