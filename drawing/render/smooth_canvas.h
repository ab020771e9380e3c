// Pictures without steps at their edges: drawn several times finer, then reduced.
#pragma once

#include <functional>

#include "platform/graphics/gdi.h"

struct FineArea {
    HDC dc;     // what was there is in it already
    int factor; // as much finer it is
    RECT area;  // of the target, in its pixels; the fine context begins at its corner
};
// Draws the area of a context whose pixels can be read, in one or more parts, until one of them gives false.
bool drawSmoothly(HDC dc, const RECT& area, int factor, const std::function<bool(const FineArea&)>& draw);

// Whether the context has pixels that can be read back.
bool isReadable(HDC dc);

// 32-bit memory, rows from the top, with a context on it.
class Canvas {
public:
    Canvas(int width, int height);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;
    explicit operator bool() const { return bits != nullptr; }
    HDC dc() const { return context; }
    uint32_t* row(int y) const { return bits + size_t(y) * size_t(width); }

    const int width, height;

private:
    const HDC context;
    HBITMAP bitmap = nullptr;
    HBITMAP old = nullptr;
    uint32_t* bits = nullptr;
};
