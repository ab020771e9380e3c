// Converts the rows of a picture to the layout of PNG files, and compresses them on all cores, which the PNG library
// can't do.
#pragma once

#include "imaging/codecs/png_library.h"
#include "imaging/core/image_store.h"
#include "imaging/core/transfer.h"

struct PngRows {
    const PixelMemory& pixels;
    const PixelMemory* alpha; // for 24-bit pictures only, otherwise null
    size_t bytes() const { return alpha ? size_t(pixels.width) * 4 : pixels.rowBytes; }
    void copy(int y, uint8_t* to) const;
};

// Writes all rows and the end of the file. For 24-bit pictures without interlacing.
void packRows(PngFile& file, const PngRows& rows, const Transfer& transfer);
