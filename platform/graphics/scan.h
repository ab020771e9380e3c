// Filled contours, each taken as closed. A pixel belongs to a shape when its centre does; of a left or top edge through
// the centre it does, of a right or bottom one it doesn't. So neighbours meet without gap or overlap.
#pragma once

#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

enum class FillRule { EvenOdd, Winding };

// Only runs that touch the rows and columns of the box; sorted, each pixel once.
struct RECT;
Runs scanContours(const Contours& contours, FillRule rule, const RECT& box);
