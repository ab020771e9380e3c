// Colours as hue, saturation and lightness, each from 0 to 1.
#pragma once

#include "platform/base/types.h"

struct Hsl {
    double hue = 0, saturation = 0, lightness = 0;
};

Hsl RgbToHsl(COLORREF color);
COLORREF HslToColour(const Hsl& hsl);
