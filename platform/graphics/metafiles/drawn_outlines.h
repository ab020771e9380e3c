// Round boxes, arcs and letters as outlines, y downwards.
#pragma once

#include "platform/geometry/outline.h"
#include "platform/graphics/letter_run.h"

Outline roundOutline(const RealBox& box, double cornerWidth, double cornerHeight); // of the whole ellipse
// Counter-clockwise from the ray through the first point to that through the last; equal rays make the whole ellipse.
Outline arcOutline(const RealBox& box, const RealPoint& first, const RealPoint& last);
void addLetters(Outline& outline, const TextLine& line, const RealPoint& start);
