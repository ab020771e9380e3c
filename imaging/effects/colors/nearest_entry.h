// Finds the palette entry that looks most similar to a colour.
#pragma once

#include <array>
#include <span>

#include "platform/graphics/pixels.h"

class NearestEntry {
public:
    // The transparent entry is never returned.
    NearestEntry(std::span<const RGBQUAD> palette, int transparent);

    // The pixel is given as blue, green, red. Returns the first entry if several are equally near.
    int operator()(const uint8_t* pixel) const;
    void distances(const uint8_t* pixel, std::array<int, 256>& all) const;
    int distance(size_t entry, const uint8_t* pixel) const {
        return between(blue[entry], green[entry], red[entry], pixel[0], pixel[1], pixel[2]);
    }

    static constexpr int between(int blue, int green, int red, int otherBlue, int otherGreen, int otherRed) {
        const int b = blue - otherBlue, g = green - otherGreen, r = red - otherRed, middle = (red + otherRed) >> 1;
        return ((512 + middle) * r * r >> 8) + ((767 - middle) * b * b >> 8) + 4 * g * g;
    }

private:
    // Unused entries and the transparent one contain a colour that is far from all others.
    std::array<int, 256> blue, green, red;
    int count;
};
