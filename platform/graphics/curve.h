// Flattens curves into lines that deviate from them by less than a tenth of a pixel.
//
// Contours with fixed-point coordinates exist beside Outline because shapes are filled exactly in 64ths of a pixel:
// corners of neighbours meet without a gap only if each was rounded once. This header converts between both.
#pragma once

#include <span>
#include <vector>

#include "platform/geometry/outline.h"
#include "platform/graphics/fixed.h"

// The points are a starting point, then two control points and an end for each curve.
std::vector<FixedPoint> flattenBeziers(std::span<const FixedPoint> points);
Contour keepBeziers(std::span<const FixedPoint> points); // the same, but remembers the curves that the lines come from

Contours flattened(const Outline& outline);
// Restores the remembered curves. All points are moved by `shift` to the right and down.
Outline outlineOf(const Contours& contours, double shift);
