// Single points: how objects move, turn, mirror, slant and distort theirs, and where lines meet.
//
// Old drawings were made with these numbers, so results are cut towards zero where nothing else is said, and don't
// agree in the last unit with the drawing library's. What isn't here is the same there
// (drawing/geometry/hit_testing.h). Directions are degrees from +x towards -y. Frames are four corners in a row,
// perhaps turned or slanted.
#pragma once

#include <array>
#include <functional>

#include "drawing/geometry/hit_testing.h"
#include "platform/base/types.h"

using Frame = std::array<POINT, 4>;

// The side of the frame's box that a handle pulls, by the handle's number.
enum class SkewSide { top = 2, right = 4, bottom = 6, left = 8 };

Frame frameOf(const RECT& box); // from its left upper corner clockwise

// 0 to 360, both for the same direction.
double pointAngle(POINT from, POINT to);

// An axis without extent keeps its coordinate.
POINT mapPointBetweenRects(const RECT& from, const RECT& to, POINT point);
POINT reflectAcrossLine(POINT a, POINT b, POINT point);
// The side of `box` that comes to lie at the corners of `to`; the opposite one stays.
POINT skewPoint(SkewSide side, const RECT& box, const Frame& to, POINT point);
// By the lines that join opposite sides: each corner of one frame comes to that of the other. Rounded as in the drawing
// library.
POINT distortPoint(const Frame& from, const Frame& to, POINT point);
POINT rotatePointAround(POINT center, float degrees, POINT point);

// Turns the point around the centre to a multiple of 15 degrees, and gives that.
int snapAngle15(POINT center, POINT& point);
// The same, but then the point moves on in its direction until one of its coordinates is where `snap` would put it.
POINT constrainToAngle(POINT anchor, POINT point, const std::function<POINT(POINT)>& snap);

// Whether the segments ab and cd meet, with a thousandth to spare. Out gets the place, also beyond their ends; noPoint
// for parallels.
bool segmentIntersection(POINT a, POINT b, POINT c, POINT d, POINT& out);
bool isConvexQuad(const Frame& frame);

// The handles of a frame: 1, 3, 5 and 7 its corners, the others between them its sides, 9 its centre.
POINT handlePoint(const Frame& frame, int handle);
