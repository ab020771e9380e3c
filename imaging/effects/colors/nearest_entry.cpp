/*
 * Finds the palette entry nearest to a colour by measuring the distance to the entries one after
 * the other. The constructor splits the palette into one array per channel, which both the search
 * and the calculation of all 256 distances read.
 */
#include "imaging/effects/colors/nearest_entry.h"

#include <algorithm>

#include "platform/base/vector_loops.h"

namespace {
constexpr int farAway = 1500; // results in the largest distance that still fits into 24 bits

VECTOR_LOOP void measure(const int* __restrict blues, const int* __restrict greens, const int* __restrict reds,
                         int blue, int green, int red, int* __restrict distances) {
    for (int i = 0; i < 256; ++i)
        distances[i] = NearestEntry::between(blues[i], greens[i], reds[i], blue, green, red);
}

// Combines distance and index in one number, so that the minimum is the first of the nearest entries.
VECTOR_LOOP uint32_t smallest(const int* __restrict blues, const int* __restrict greens, const int* __restrict reds,
                              int blue, int green, int red, int count) {
    uint32_t best = UINT32_MAX;
    for (int i = 0; i < count; ++i) {
        const int distance = NearestEntry::between(blues[i], greens[i], reds[i], blue, green, red);
        // Distance 3 at index 5 gives 773, whose low byte is the index again.
        best = std::min(best, uint32_t(distance) << 8 | uint32_t(i));
    }
    return best;
}
} // namespace

// The count is rounded up to a multiple of 8, for example from 17 to 24. Added entries and the
// transparent one are placed far away in green, so that real entries win against them.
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

void NearestEntry::distances(const uint8_t* pixel, std::array<int, 256>& all) const {
    measure(blue.data(), green.data(), red.data(), pixel[0], pixel[1], pixel[2], all.data());
}
