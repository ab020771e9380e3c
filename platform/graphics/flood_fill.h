// The connected area around a point.
#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/region.h"

// With surface: all pixels of the colour; else everything up to pixels of the colour. Connected by their sides.
Runs floodArea(const Bitmap& bitmap, const Region& clip, POINT start, COLORREF color, bool surface);
