// The built-in palettes of the library.
#pragma once

#include <array>

#include "platform/graphics/pixels.h"

const std::array<RGBQUAD, 256>& hardPalette(); // a cube of 8 x 8 x 4 levels; entry = red * 32 + green * 4 + blue
const std::array<RGBQUAD, 16>& standardPalette();
const std::array<RGBQUAD, 256>& finePalette(); // greys, then 15 hues from light to dark
const std::array<RGBQUAD, 64>& cubePalette();  // 4 x 4 x 4 levels, red slowest

// Sets the palette of new images: black and white, the 16 standard colours, or the hard palette.
void setDefaultColors(PixelMemory& pixels);
void setGreyRamp(PixelMemory& pixels);

// Compares squared distances. Returns the first entry if several are equally near.
size_t nearestColor(std::span<const RGBQUAD> colors, RGBQUAD wanted);
