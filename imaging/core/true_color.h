// Converts pixels of any depth to 24 bits.
#pragma once

#include "platform/graphics/pixels.h"

Pixels trueColor(const PixelMemory& source); // throws KxlError::outOfMemory

// Converts a row to bytes in the order blue, green, red.
void trueColorRow(const PixelMemory& source, const uint8_t* row, uint8_t* out);
