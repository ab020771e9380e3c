// A view of pixel memory; all drawing code writes through it. It caches no pixels, so callers may write to the same
// memory between calls.
#pragma once

#include <algorithm>
#include <span>

#include "platform/base/types.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/pixels.h"

struct Bitmap {
    uint8_t* origin = nullptr; // address of pixel (0, 0), which may lie outside of the bounds
    ptrdiff_t stride = 0;      // bytes from one row to the one below; negative if the bottom row comes first in memory
    RECT bounds;               // the pixels that exist
    int depth = 0;
    bool fiveSixFive = true;
    std::span<const RGBQUAD> colors; // up to 8 bits
    bool opaque = false;             // alpha stays 255 whatever is copied here

    uint8_t* row(int y) const { return origin + stride * y; }
    uint32_t pixel(int x, int y) const; // as stored: a colour index or a packed colour
    void setPixel(int x, int y, uint32_t value) const;
    COLORREF color(uint32_t pixel) const;
    uint32_t pixelFor(COLORREF color) const; // the nearest colour; opaque at 32 bits

    // The same memory with the origin moved to this point. Only for depths of 8 bits and more.
    Bitmap shifted(int x, int y) const;
};

Bitmap viewOf(PixelMemory& pixels);

// The colour with the smallest squared distance in red, green and blue; if several have it, the first one.
int nearestColor(std::span<const RGBQUAD> colors, int red, int green, int blue);
