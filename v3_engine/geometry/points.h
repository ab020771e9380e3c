// Functions for single points: moving, rotating, mirroring, skewing and distorting them, and intersections of lines.
//
// Old drawings were made with these formulas. Their results are truncated unless stated otherwise, so the last unit can
// differ from that of the drawing library. Functions with the same results in both are in
// drawing/geometry/hit_testing.h. Directions are degrees from +x towards -y. Frames are four corners in a row; they may
// be rotated or slanted.
#pragma once

#include <array>
#include <functional>

#include "drawing/geometry/hit_testing.h"
#include "platform/base/types.h"

using Frame = std::array<POINT, 4>;

// The side of a frame that is dragged to skew it; the values are the numbers of its handles.
enum class SkewSide { top = 2, right = 4, bottom = 6, left = 8 };

Frame frameOf(const RECT& box); // clockwise from the upper left corner

// In degrees. Both 0 and 360 can be returned for the same direction.
double pointAngle(POINT from, POINT to);

// If `from` has no extent on an axis, the point keeps its coordinate on that axis.
POINT mapPointBetweenRects(const RECT& from, const RECT& to, POINT point);
POINT reflectAcrossLine(POINT a, POINT b, POINT point);
// Skews a point together with `box`, whose given side is moved to the corners of `to`. The opposite side stays.
POINT skewPoint(SkewSide side, const RECT& box, const Frame& to, POINT point);
// Maps each corner of one frame to that of the other, and points between them in proportion to their distances from the
// sides. Rounded as in the drawing library.
POINT distortPoint(const Frame& from, const Frame& to, POINT point);
POINT rotatePointAround(POINT center, float degrees, POINT point);

// Rotates the point around the centre to the nearest multiple of 15 degrees, and returns that.
int snapAngle15(POINT center, POINT& point);
// The same. Then it moves the point in that direction until one of its coordinates is where `snap` would put it.
POINT constrainToAngle(POINT anchor, POINT point, const std::function<POINT(POINT)>& snap);

// Returns whether the segments ab and cd intersect, with a tolerance of a thousandth of their lengths. `out` is the
// intersection of the lines, also beyond the ends of the segments; noPoint if they are parallel.
bool segmentIntersection(POINT a, POINT b, POINT c, POINT d, POINT& out);
bool isConvexQuad(const Frame& frame);

// The handles of a frame: 1, 3, 5 and 7 are its corners, the even numbers the sides between them, 9 is the centre.
POINT handlePoint(const Frame& frame, int handle);
