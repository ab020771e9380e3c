// Fills contours, which are all treated as closed. A pixel belongs to a shape if its centre does. If an edge runs
// exactly through the centre, the pixel belongs to it at left and top edges, but not at right and bottom ones. So
// neighbouring shapes meet without gaps or overlaps.
#pragma once

#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

enum class FillRule { EvenOdd, Winding };

// Returns only runs that touch the box; sorted, each pixel once.
struct RECT;
Runs scanContours(const Contours& contours, FillRule rule, const RECT& box);
