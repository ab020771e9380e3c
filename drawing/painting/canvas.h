// A 32-bit bitmap with a device context, and functions to scale down pictures that are drawn at a higher resolution.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

// Whether the pixels of the context can be read.
bool isReadable(HDC dc);

class Canvas {
public:
    Canvas(int width, int height); // black
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;
    explicit operator bool() const { return bits != nullptr; } // false: out of memory
    HDC dc() const { return context; }
    uint32_t* row(int y) const { return bits + size_t(y) * size_t(width); } // counted from the top

    const int width, height;

private:
    const HDC context;
    HBITMAP bitmap = nullptr;
    HBITMAP old = nullptr;
    uint32_t* bits = nullptr;
};

// Computes the alpha channel of `onBlack`. Both canvases show the same picture, one on black and the other on white;
// the difference is the transparency. The colours of `onBlack` are premultiplied already.
void setAlpha(const Canvas& onBlack, const Canvas& onWhite);

constexpr int finestFactor = 8;
// Each pixel of `out` is the average of a block of factor x factor pixels. Blocks of one colour keep it exactly.
void reduce(const Canvas& fine, const Canvas& out, int factor);
void reduceRows(const Canvas& fine, const Canvas& out, int factor, int first, int end); // rows of `out`

#pragma GCC visibility pop
