// Rectangles, rounded rectangles and ellipses.
#pragma once

#include "platform/graphics/sink.h"

// The outline through the centres of the outermost pixels, or of a pen that stays inside of the box.
Contour contourOf(const RoundBox& shape, double penWidth = 1);

// A piece of an ellipse through the centres of the box's outermost pixels: angles in radians, counter-clockwise from
// the right, first to last.
std::vector<FixedPoint> arcPoints(const RECT& box, double firstAngle, double lastAngle);

// All pixels of the shape, and those on its edge; only rows of the visible box. The shape fills its box exactly.
struct BoxRuns {
    Runs whole, edge;
};
BoxRuns runsOf(const RoundBox& shape, const RECT& visible);
