// Dragging the corners and sides of a frame, and intersections of lines. Points are integers in document units. Results
// are rounded toward zero, and intermediate results can't overflow.
#pragma once

#include "drawing_tools/base/handles.h"
#include "platform/geometry/plane.h"

// The position of a handle. The centre is the intersection of the lines between the middles of opposite sides.
POINT GetHandlePoint(const Quadrilateral& frame, int handle);

constexpr LONG nowhere = 0x7FFFFFFF; // value of both coordinates if there is no intersection
// Returns the intersection of the infinite lines in `out`, and true if it lies on both segments.
bool SegmentIntersection(POINT a0, POINT a1, POINT b0, POINT b1, POINT& out);
POINT ProjectPointOnLine(POINT a, POINT b, POINT point);
bool IsConvexQuad(const Quadrilateral& frame);

// Moves a handle to the target, unless the frame would no longer be convex. The adjacent sides keep their directions;
// with `distort`, only the dragged corner or side moves.
void ApplyHandleDrag(Quadrilateral& frame, int handle, POINT target, bool distort);

// For handles on the sides, two for each corner: 0 and 7 belong to the first corner. The ratio is 0 at the corner and 1
// at half of the shortest side.
POINT ProjectOnCornerSide(const Quadrilateral& frame, int index, POINT point, double& ratio);
