// Divides the colours of a picture into groups, each of which can be represented by one palette entry.
#pragma once

#include "imaging/effects/colors/color_counts.h"

struct ColorBox {
    std::vector<ColorEntry> entries;
    uint32_t total = 0;         // number of pixels
    int mean[3] = {-1, -1, -1}; // blue, green, red
    int range[3] = {};
    bool splittable = true;

    void measure(bool weighted = true);
};

// Returns `wanted` boxes, or less if there are fewer colours.
std::vector<ColorBox> cutColors(std::vector<ColorEntry> colors, size_t wanted);
