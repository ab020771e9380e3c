// The colours of a picture divided into groups, each of which one palette entry can stand for.
#pragma once

#include "imaging/effects/colors/color_counts.h"

struct ColorBox {
    std::vector<ColorEntry> entries;
    uint32_t total = 0;         // pixels
    int mean[3] = {-1, -1, -1}; // blue, green, red
    int range[3] = {};
    bool splittable = true;

    void measure(bool weighted = true);
};

// At most so many boxes; fewer only when there are fewer colours.
std::vector<ColorBox> cutColors(std::vector<ColorEntry> colors, size_t wanted);
