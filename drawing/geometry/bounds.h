// Rectangles around outlines, with their control points, and around their strokes.
#pragma once

#include "drawing/geometry/outline.h"
#include "drawing/geometry/polygons.h"
#include "drawing/geometry/styles.h"

#pragma GCC visibility push(default)

// With extend the given rectangle grows, else it starts anew.
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, RECT* bounds, int extend);
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, tagFRECT* bounds, int extend);

extern "C" {

void GetMPPLineBoundRect(const tagMEGAPPLINE* outline, RECT* bounds, int extend);
// The outline's bounds and those of its stroke with arrows; the pen and both rectangles may be null.
void GetMPPLineBounds(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds, RECT* strokeBounds);
// Without control points. Without a pen only closed polylines count.
void GetMPPLineBoundsPerfect(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds);
// The middle of the bounds of one outline in an array; noPoint for null.
void GetCentroid(const tagMEGAPPLINE* outlines, POINT* center, int index);

} // extern "C"

// With extend, a given rectangle of four zeros counts as empty.
RECT* GetPolyBounds(const MSPPOLY* set, RECT* bounds, int extend);
// Out gets the smallest and the largest coordinates.
void GetPointsBounds(const POINT* points, int count, POINT* out);

#pragma GCC visibility pop

// The stroke renderer stands above this folder; this is set when the library starts: it alone knows what exactly a
// stroke covers. Without it GetMPPLineBoundsPerfect gives the bounds that a stroke can't leave.
using MeasureStroke = void (*)(const tagMEGAPPLINE& outline, const tagPenStylePack& pen, RECT* bounds);
inline MeasureStroke measureStroke = nullptr;
