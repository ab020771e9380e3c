// Converts images to the colour depths that the user can choose: 1, 4, 8 or 24 bits, or 35 for 256 greys.
#pragma once

#include <span>

#include "platform/graphics/pixels.h"

// Returns a new image, which the caller owns, or 0 on failure. dithering: 0 none, 1 ordered, 2 and 3 error diffusion.
enum class Palette256 { fitted, fine }; // adapted to the picture, or the library's standard palette
HIMAGE ConvertImageBitDepth(HIMAGE image, int depth, int dithering, Palette256 palette);

bool IsGrayRampPalette(std::span<const RGBQUAD> colors); // 256 entries, each a grey of the same value as its index
