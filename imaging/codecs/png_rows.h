// The rows of a picture as PNG files have them, and their way into a file on all cores. The library knows only one.
#pragma once

#include "imaging/codecs/png_library.h"
#include "imaging/core/image_store.h"
#include "imaging/core/transfer.h"

struct PngRows {
    const PixelMemory& pixels;
    const PixelMemory* alpha; // of true colours only
    size_t bytes() const { return alpha ? size_t(pixels.width) * 4 : pixels.rowBytes; }
    void copy(int y, uint8_t* to) const;
};

// All rows to the end of the file: true colours that aren't interlaced.
void packRows(PngFile& file, const PngRows& rows, const Transfer& transfer);
