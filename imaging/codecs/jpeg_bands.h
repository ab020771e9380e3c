// Decodes photographs on several threads. This is possible if the file has restart markers, as many cameras write them:
// they divide the compressed data into independent parts.
#pragma once

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"

// To be called when the decoder has been started. Returns true if the whole picture was decoded; the stream is then
// behind it. Returns false if the file has no restart markers, is damaged or unusual, or is too small for threads; the
// decoder can then continue normally.
bool decodeInBands(JpegDecoder& jpeg, PixelMemory& pixels, const Transfer& transfer);

// Sets the number of threads, for tests and comparisons; 0 = chosen by file size and number of cores.
void fixBands(int threads);
