// A view of pixel memory that all writers take. Nothing of it is cached: callers may write the same memory between
// calls.
#pragma once

#include <algorithm>
#include <span>

#include "platform/base/types.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/pixels.h"

struct Bitmap {
    uint8_t* origin = nullptr; // the byte of pixel 0, 0, which may lie outside of the bounds
    ptrdiff_t stride = 0;      // from a row to the one below; negative when the bottom row comes first
    RECT bounds;               // the pixels that exist
    int depth = 0;
    bool fiveSixFive = true;
    std::span<const RGBQUAD> colors; // up to 8 bits
    bool opaque = false;             // copies don't carry alpha here

    uint8_t* row(int y) const { return origin + stride * y; }
    uint32_t pixel(int x, int y) const; // as it lies in memory: an index or packed colour
    void setPixel(int x, int y, uint32_t value) const;
    COLORREF color(uint32_t pixel) const;
    uint32_t pixelFor(COLORREF color) const; // the nearest colour; opaque at 32 bits

    // The same memory with another point as 0, 0. For depths of whole bytes.
    Bitmap shifted(int x, int y) const;
};

Bitmap viewOf(PixelMemory& pixels);

// Smallest squared distance in red, green and blue; the lowest index on ties.
int nearestColor(std::span<const RGBQUAD> colors, int red, int green, int blue);
