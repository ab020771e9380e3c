// Decodes the rows of a JPEG file. The decoder must have read the header.
#pragma once

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"

void setOutput(jpeg_decompress_struct& info, unsigned scale); // scale: the divisor for width and height, 1, 2, 4 or 8
// Decodes the next bottom - top rows and stores them at these positions.
void decodeRows(JpegDecoder& jpeg, PixelMemory& pixels, int top, int bottom);
