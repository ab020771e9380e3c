// Rectangles, rounded rectangles and ellipses.
#pragma once

#include "platform/graphics/sink.h"

// The contour runs through the centres of the outermost pixels. For a pen that stays inside of the box, it is moved
// inwards.
Contour contourOf(const RoundBox& shape, double penWidth = 1);

// An arc of the ellipse that runs through the centres of the box's outermost pixels. Angles are in radians,
// counter-clockwise from the right.
std::vector<FixedPoint> arcPoints(const RECT& box, double firstAngle, double lastAngle);

// The pixels of the shape and those of its edge, for the rows of the visible box only. The shape fills its box exactly.
struct BoxRuns {
    Runs whole, edge;
};
BoxRuns runsOf(const RoundBox& shape, const RECT& visible);
