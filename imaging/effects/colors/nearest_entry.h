// How near the entries of a palette look to a colour.
#pragma once

#include <array>
#include <span>

#include "platform/graphics/pixels.h"

class NearestEntry {
public:
    // The transparent entry is no one's nearest.
    NearestEntry(std::span<const RGBQUAD> palette, int transparent);

    int operator()(const uint8_t* pixel) const; // blue, green, red; the first of equals
    void distances(const uint8_t* pixel, std::array<int, 256>& all) const;
    int distance(size_t entry, const uint8_t* pixel) const {
        return between(blue[entry], green[entry], red[entry], pixel[0], pixel[1], pixel[2]);
    }

    static constexpr int between(int blue, int green, int red, int otherBlue, int otherGreen, int otherRed) {
        const int b = blue - otherBlue, g = green - otherGreen, r = red - otherRed, middle = (red + otherRed) >> 1;
        return ((512 + middle) * r * r >> 8) + ((767 - middle) * b * b >> 8) + 4 * g * g;
    }

private:
    std::array<int, 256> blue, green, red; // beyond the palette colours that nothing is near to
    int count;
};
