// Counted pixel memory. A bitmap handle can stand on it without a copy, and the imaging library keeps its pictures in
// it: whoever wants to write and is not the only owner makes a copy first.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// A colour table entry as it lies in files and bitmap memory.
struct RGBQUAD {
    BYTE rgbBlue = 0, rgbGreen = 0, rgbRed = 0, rgbReserved = 0;
    bool operator==(const RGBQUAD&) const = default;
};

// Rows are padded to 4 bytes; 1- and 4-bit pixels start at the high end; 16 bits are 5-6-5 or 5-5-5; 24 and 32 bits lie
// blue, green, red. The first row in memory is the bottom one unless topDown.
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

// Null when the shape is impossible (a side below 1, 2 GiB or more) or memory is short. Big blocks come zeroed from the
// system, so asking for zeros costs nothing there.
Pixels createPixels(const PixelShape& shape);
Pixels copyPixels(const PixelMemory& source);

// The bitmap shares the memory: what is drawn there is in the pixels, and the other way round.
HBITMAP bitmapFromPixels(Pixels pixels);
Pixels pixelsOfBitmap(HBITMAP bitmap); // null for a bad handle

#pragma GCC visibility pop
