// Rows of 1-, 4- and 8-bit pixels as one byte for each.
#pragma once

#include <cstdint>

void unpackIndices(const uint8_t* row, int bitsPerPixel, int width, uint8_t* out);
// Keeps what the last byte holds behind the last pixel.
void packIndices(const uint8_t* indices, int bitsPerPixel, int width, uint8_t* row);
