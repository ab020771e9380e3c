// A small bitmap with a context, for tests. It is printed as text: '#' for the pen, 'o' for the brush, '.' for the
// background.
#pragma once

#include <functional>
#include <string>

#include "platform/graphics/gdi.h"

// The handles belong to this object. Drawing goes through `dc`, in which the constructor selects
// the bitmap, pen and brush.
struct TestCanvas {
    static constexpr COLORREF ground = RGB(255, 255, 255), ink = RGB(0, 0, 0), paint = RGB(255, 0, 0);

    HDC dc = CreateCompatibleDC(nullptr);
    Pixels pixels;
    HBITMAP bitmap;
    HPEN pen = CreatePen(PS_SOLID, 1, ink);
    HBRUSH brush = CreateSolidBrush(paint);

    TestCanvas(int width, int height, int depth = 32, bool topDown = false)
        : pixels(createPixels({width, height, depth, topDown})) {
        // The palette must contain the colours that at() recognizes; with 1 bit per pixel there is
        // no third index.
        if (depth <= 8) {
            pixels->colors[0] = {0, 0, 0};
            pixels->colors[1] = {255, 255, 255};
            if (depth > 1) pixels->colors[2] = {0, 0, 255};
        }
        bitmap = bitmapFromPixels(pixels);
        SelectObject(dc, bitmap);
        FillSolidRect(dc, {0, 0, width, height}, ground);
        SelectObject(dc, pen);
        SelectObject(dc, brush);
    }
    TestCanvas(const TestCanvas&) = delete;
    ~TestCanvas() {
        // The context goes first, because the other three were selected into it.
        DeleteDC(dc);
        DeleteObject(bitmap);
        DeleteObject(pen);
        DeleteObject(brush);
    }

    char at(int x, int y) const {
        switch (GetPixel(dc, x, y)) {
        case ground: return '.';
        case ink: return '#';
        case paint: return 'o';
        default: return '?';
        }
    }
    // Rows from the top with '|' between them and none at the end: two rows of two pixels may give
    // "..|#o". Since at() uses GetPixel(), the order of rows in memory doesn't matter.
    std::string picture() const {
        std::string rows;
        for (int y = 0; y < pixels->height; ++y) {
            if (y) rows += '|';
            for (int x = 0; x < pixels->width; ++x)
                rows += at(x, y);
        }
        return rows;
    }
};
