// Images in another depth, as the user chooses them: 1, 4, 8 or 24 bits, or 35 for 256 greys.
#pragma once

#include <span>

#include "platform/graphics/pixels.h"

// A new image, the caller's own; 0 when it can't be made. dithering: 0 none, 1 ordered, 2 and 3 by spreading errors.
enum class Palette256 { fitted, fine }; // made for the picture, or the library's own
HIMAGE ConvertImageBitDepth(HIMAGE image, int depth, int dithering, Palette256 palette);

bool IsGrayRampPalette(std::span<const RGBQUAD> colors); // 256 entries, each as grey as its index
