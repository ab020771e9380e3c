// Colours of printing and of the eye as red, green and blue.
#pragma once

#include "platform/graphics/pixels.h"

RGBQUAD labToRgb(int lightness, int a, int b); // 0 to 255, -128 to 127 twice

// Full ink is 255.
inline uint8_t lightOfInks(int ink, int black) { return uint8_t(ink + black < 255 ? 255 - ink - black : 0); }
