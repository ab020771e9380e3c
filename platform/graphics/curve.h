// Curves become straight pieces that stay within a tenth of a pixel.
#pragma once

#include <span>
#include <vector>

#include "platform/graphics/fixed.h"

// The first point, then two control points and an end for each curve.
std::vector<FixedPoint> flattenBeziers(std::span<const FixedPoint> points);
Contour keepBeziers(std::span<const FixedPoint> points); // the same, and what the pieces come from
