// 32-bit memory with a context on it, also for pictures that are drawn finer than they are shown.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

// Whether the context has pixels that can be read back.
bool isReadable(HDC dc);

class Canvas {
public:
    Canvas(int width, int height); // black
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;
    explicit operator bool() const { return bits != nullptr; } // false: there is no memory
    HDC dc() const { return context; }
    uint32_t* row(int y) const { return bits + size_t(y) * size_t(width); } // from the top

    const int width, height;

private:
    const HDC context;
    HBITMAP bitmap = nullptr;
    HBITMAP old = nullptr;
    uint32_t* bits = nullptr;
};

// Both show the same, one on black and the other on white: how much of the white shines through becomes the alpha of
// the first, whose colours are multiplied with it already.
void setAlpha(const Canvas& onBlack, const Canvas& onWhite);

constexpr int finestFactor = 8;
// The mean of each block of so many pixels in both directions; blocks of one colour stay exactly that colour.
void reduce(const Canvas& fine, const Canvas& out, int factor);
void reduceRows(const Canvas& fine, const Canvas& out, int factor, int first, int end); // of "out"

#pragma GCC visibility pop
