// Frames whose corners and sides are dragged, and lines that meet. Points are whole document units; results are cut
// toward zero, and no product overflows.
#pragma once

#include "drawing_tools/base/handles.h"
#include "platform/geometry/plane.h"

// The point of a handle; the centre is where the lines between opposite sides meet.
POINT GetHandlePoint(const Quadrilateral& frame, int handle);

constexpr LONG nowhere = 0x7FFFFFFF; // both coordinates, for lines that don't meet
// Where the lines through the segments meet; true when that lies on both segments.
bool SegmentIntersection(POINT a0, POINT a1, POINT b0, POINT b1, POINT& out);
POINT ProjectPointOnLine(POINT a, POINT b, POINT point);
bool IsConvexQuad(const Quadrilateral& frame);

// Moves a handle to the target, unless the frame would no longer be convex. The sides beside it keep their directions;
// with distort only what is dragged moves.
void ApplyHandleDrag(Quadrilateral& frame, int handle, POINT target, bool distort);

// For handles on the sides, two for each corner: 0 and 7 belong to the first one. The ratio goes from 0 at the corner
// to 1 at half of the shortest side.
POINT ProjectOnCornerSide(const Quadrilateral& frame, int index, POINT point, double& ratio);
