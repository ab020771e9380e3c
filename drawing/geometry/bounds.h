// Bounds of outlines, including control points, and bounds of their strokes.
#pragma once

#include "drawing/geometry/outline.h"
#include "drawing/geometry/polygons.h"
#include "drawing/geometry/styles.h"

#pragma GCC visibility push(default)

// If `extend` is set, *bounds is enlarged, otherwise it is replaced.
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, RECT* bounds, int extend);
void GetFMPPLineBoundRect(const tagFMEGAPPLINE* outline, tagFRECT* bounds, int extend);

extern "C" {

void GetMPPLineBoundRect(const tagMEGAPPLINE* outline, RECT* bounds, int extend);
// Returns the bounds of the outline and of its stroke with arrows. The pen and both rectangles may be null.
void GetMPPLineBounds(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds, RECT* strokeBounds);
// Exact bounds, without control points. If the pen is null, only closed polylines count.
void GetMPPLineBoundsPerfect(const tagMEGAPPLINE* outline, const tagPenStylePack* pen, RECT* bounds);
// Returns the centre of the bounds of the outline with that index, or noPoint if there is none.
void GetCentroid(const tagMEGAPPLINE* outlines, POINT* center, int index);

} // extern "C"

// If `extend` is set and *bounds is four zeros, it counts as empty.
RECT* GetPolyBounds(const MSPPOLY* set, RECT* bounds, int extend);
// `out` receives the smallest and the largest coordinates.
void GetPointsBounds(const POINT* points, int count, POINT* out);

#pragma GCC visibility pop

// Measures the exact bounds of a stroke. Implemented by the stroke renderer in a higher folder and set when the library
// starts. If null, GetMPPLineBoundsPerfect returns estimated bounds, which are never too small.
using MeasureStroke = void (*)(const tagMEGAPPLINE& outline, const tagPenStylePack& pen, RECT* bounds);
inline MeasureStroke measureStroke = nullptr;
