// Converts between the pixels of a picture and those of the window that shows it, and calculates lines that tools draw
// on it. Pixels are counted from the upper left; corners lie between them, so the coordinates of the right and bottom
// corners are the picture's width and height.
#pragma once

#include <optional>
#include <utility>

#include "platform/base/types.h"

struct CImageGeometry {
    RECT display; // the place of the whole picture, even if the window shows only a part
    SIZE size;    // size of the picture in pixels

    bool IsEmpty() const { return display.empty() || size.cx < 1 || size.cy < 1; } // no coordinates can be converted
    bool Contains(POINT pixel) const { return RECT{0, 0, size.cx, size.cy}.contains(pixel); }
    RECT GetBounds() const { return {0, 0, size.cx, size.cy}; }

    POINT ScreenToImage(POINT point) const;  // the pixel at the point; outside of the picture, the grid continues
    POINT ScreenToPixel(POINT point) const;  // the nearest pixel of the picture
    POINT ScreenToCorner(POINT point) const; // the nearest corner of the picture
    POINT ImageToScreenPoint(POINT pixel) const;
    RECT ImageToScreenRect(const RECT& pixels) const;
};

RECT MovedInside(RECT rect, const RECT& bounds); // cuts the rectangle if it is larger than the bounds

int DistanceSquared(POINT a, POINT b);
POINT NearestOnLine(POINT point, POINT a, POINT b); // on the infinite line through a and b
// Where the line through both points intersects the edges of the rectangle; empty if it misses it.
std::optional<std::pair<POINT, POINT>> ExtendedLine(POINT a, POINT b, const RECT& bounds);
