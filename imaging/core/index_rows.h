// Converts rows of 1-, 4- and 8-bit pixels from and to one byte per pixel.
#pragma once

#include <cstdint>

void unpackIndices(const uint8_t* row, int bitsPerPixel, int width, uint8_t* out);
// Doesn't change the unused bits of the last byte.
void packIndices(const uint8_t* indices, int bitsPerPixel, int width, uint8_t* row);
