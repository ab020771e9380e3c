// Converts CMYK and Lab colours to RGB.
#pragma once

#include "platform/graphics/pixels.h"

RGBQUAD labToRgb(int lightness, int a, int b); // lightness: 0 to 255; a and b: -128 to 127

// Inks range from 0 to 255 (full).
inline uint8_t lightOfInks(int ink, int black) { return uint8_t(ink + black < 255 ? 255 - ink - black : 0); }
