// Outlines of rounded rectangles, ellipses and arcs, with y downwards.
#pragma once

#include "platform/geometry/outline.h"
#include "platform/graphics/letter_run.h"

// Size of the whole ellipse that forms the four corners.
Outline roundOutline(const RealBox& box, double cornerWidth, double cornerHeight);
// From the ray through the first point counter-clockwise to the ray through the last one. If both are equal, the whole
// ellipse.
Outline arcOutline(const RealBox& box, const RealPoint& first, const RealPoint& last);
void addLetters(Outline& outline, const TextLine& line, const RealPoint& start);
