// The rows of a photograph, from a decoder that has read the file's head.
#pragma once

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"

void setOutput(jpeg_decompress_struct& info, unsigned scale);                 // 1, 2, 4 or 8: so many times smaller
void decodeRows(JpegDecoder& jpeg, PixelMemory& pixels, int top, int bottom); // those that come next, into this place
