// Curves become straight pieces that stay within a tenth of a pixel.
//
// Contours of fixed points are apart from Outline because shapes are filled exactly in 64ths of a pixel: their corners
// meet without a gap only when all have been rounded once. Here one becomes the other.
#pragma once

#include <span>
#include <vector>

#include "platform/geometry/outline.h"
#include "platform/graphics/fixed.h"

// The first point, then two control points and an end for each curve.
std::vector<FixedPoint> flattenBeziers(std::span<const FixedPoint> points);
Contour keepBeziers(std::span<const FixedPoint> points); // the same, and what the pieces come from

Contours flattened(const Outline& outline);
// With the curves that pieces come from. All of it is shifted to the right and down.
Outline outlineOf(const Contours& contours, double shift);
