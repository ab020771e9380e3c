// A palette made for one picture.
#pragma once

#include "imaging/effects/colors/color_counts.h"
#include "platform/graphics/pixels.h"

struct PaletteWish {
    size_t size = 256;            // entries in all
    std::vector<RGBQUAD> presets; // keep their places at the start
    int transparent = -1;         // the entry that is for transparent pixels alone
    RGBQUAD transparentColor;
};

// As many entries as the picture needs. More colours than fit share an entry with those near them.
std::vector<RGBQUAD> bestPalette(const ColorCounts& colors, const PaletteWish& wish);

// How different two colours look. Blue, green, red.
constexpr int colorDistance(const int* a, const int* b) {
    const int blue = a[0] - b[0], green = a[1] - b[1], red = a[2] - b[2], middle = (a[2] + b[2]) >> 1;
    return ((512 + middle) * red * red >> 8) + ((767 - middle) * blue * blue >> 8) + 4 * green * green;
}
