// Photographs on several cores. Restart markers, which many cameras write, cut the packed data into parts that need
// nothing of each other.
#pragma once

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"

// From a decoder that has started to give rows. False where the file has no such markers, where anything about it is
// unusual or damaged, or where threads don't pay: then the decoder goes on as if nothing had been tried. Else the
// stream stands behind the picture.
bool decodeInBands(JpegDecoder& jpeg, PixelMemory& pixels, const Transfer& transfer);

// Always so many, for tests and comparisons; 0 = as many as the file and the cores are worth.
void fixBands(int threads);
