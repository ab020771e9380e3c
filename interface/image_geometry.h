// Where the pixels of a picture lie in its window, and the lines that tools draw on it. Pixels count from the top left;
// corners lie between them, so those at the right and the bottom are the picture's width and height.
#pragma once

#include <optional>
#include <utility>

#include "platform/base/types.h"

struct CImageGeometry {
    RECT display; // of the whole picture, also where the window doesn't show it
    SIZE size;    // in pixels

    bool IsEmpty() const { return display.empty() || size.cx < 1 || size.cy < 1; } // nothing can be mapped then
    bool Contains(POINT pixel) const { return RECT{0, 0, size.cx, size.cy}.contains(pixel); }
    RECT GetBounds() const { return {0, 0, size.cx, size.cy}; }

    POINT ScreenToImage(POINT point) const;  // the pixel there; beyond the picture they go on
    POINT ScreenToPixel(POINT point) const;  // the same, but the nearest one within the picture
    POINT ScreenToCorner(POINT point) const; // the nearest corner within the picture
    POINT ImageToScreenPoint(POINT pixel) const;
    RECT ImageToScreenRect(const RECT& pixels) const;
};

RECT MovedInside(RECT rect, const RECT& bounds); // and cut where it is larger

int DistanceSquared(POINT a, POINT b);
POINT NearestOnLine(POINT point, POINT a, POINT b); // the line goes on beyond both points
// Where the line through both points leaves the rectangle; none: it misses it.
std::optional<std::pair<POINT, POINT>> ExtendedLine(POINT a, POINT b, const RECT& bounds);
