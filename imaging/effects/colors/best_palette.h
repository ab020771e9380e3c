// Creates an optimal palette for a picture.
#pragma once

#include "imaging/effects/colors/color_counts.h"
#include "platform/graphics/pixels.h"

struct PaletteWish {
    size_t size = 256;            // number of entries
    std::vector<RGBQUAD> presets; // colours that are copied to the first entries
    int transparent = -1;         // an entry that is reserved for transparent pixels, or -1
    RGBQUAD transparentColor;
};

// Returns as many entries as needed. If the picture has more colours than that, similar ones share an entry.
std::vector<RGBQUAD> bestPalette(const ColorCounts& colors, const PaletteWish& wish);

// How different two colours look. Their order is blue, green, red.
constexpr int colorDistance(const int* a, const int* b) {
    const int blue = a[0] - b[0], green = a[1] - b[1], red = a[2] - b[2], middle = (a[2] + b[2]) >> 1;
    return ((512 + middle) * red * red >> 8) + ((767 - middle) * blue * blue >> 8) + 4 * green * green;
}
