// Flood fill.
#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/region.h"

// With `surface`, the area around `start` that has the colour; otherwise the area that is surrounded by the colour.
// Pixels are connected by their sides, not by corners.
Runs floodArea(const Bitmap& bitmap, const Region& clip, POINT start, COLORREF color, bool surface);
