// Reference-counted pixel memory. Bitmap handles can share it without a copy, and the imaging library stores its
// pictures in it. Before writing, an owner that isn't the only one makes a copy.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// An entry of a colour table, with the byte order of files and bitmap memory.
struct RGBQUAD {
    BYTE rgbBlue = 0, rgbGreen = 0, rgbRed = 0, rgbReserved = 0;
    bool operator==(const RGBQUAD&) const = default;
};

// Rows are padded to 4 bytes. Pixels of 1 and 4 bits start at the high end of a byte; 16 bits are 5-6-5 or 5-5-5; 24
// and 32 bits are in the order blue, green, red. The first row in memory is the bottom one unless topDown is set.
struct PixelMemory {
    int width = 0, height = 0;
    int bitsPerPixel = 0; // 1, 4, 8, 16, 24 or 32
    bool topDown = false;
    bool fiveSixFive = true; // 16 bits only
    size_t rowBytes = 0;
    std::vector<RGBQUAD> colors; // 2, 16 or 256 entries up to 8 bits, else none
    uint8_t* bits = nullptr;     // rowBytes * height bytes, 64-byte aligned

    uint8_t* row(int y) { return bits + rowBytes * size_t(topDown ? y : height - 1 - y); } // y counts from the top
    const uint8_t* row(int y) const { return const_cast<PixelMemory*>(this)->row(y); }
    size_t byteCount() const { return rowBytes * size_t(height); }
};
using Pixels = std::shared_ptr<PixelMemory>;

size_t rowBytesFor(int width, int bitsPerPixel); // padded to 4 bytes

struct PixelShape {
    int width = 0, height = 0, bitsPerPixel = 0;
    bool topDown = false, fiveSixFive = true;
};

// Null if the size is invalid (a side below 1, or 2 GiB and more) or if there isn't enough memory. Zeros cost nothing
// for large blocks: the system provides them filled with zeros.
Pixels createPixels(const PixelShape& shape);
Pixels copyPixels(const PixelMemory& source);

// The bitmap shares the memory: drawing on it changes these pixels, and vice versa.
HBITMAP bitmapFromPixels(Pixels pixels);
Pixels pixelsOfBitmap(HBITMAP bitmap); // null for a bad handle

#pragma GCC visibility pop
