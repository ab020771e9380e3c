// Pixels of any depth as 24 bits.
#pragma once

#include "platform/graphics/pixels.h"

Pixels trueColor(const PixelMemory& source); // throws KxlError::outOfMemory

// One row to blue, green, red bytes.
void trueColorRow(const PixelMemory& source, const uint8_t* row, uint8_t* out);
