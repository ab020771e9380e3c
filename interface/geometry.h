// Small sums about rectangles and points.
#pragma once

#include <span>

#include "platform/base/types.h"

// Shrinks the rectangle to the content, in its proportions and in the middle. Content is only reduced, unless alwaysFit
// enlarges it too. True: the content is scaled.
bool FitSizeInRect(RECT& rect, int width, int height, bool alwaysFit = false);

bool PtInPolygon(std::span<const POINT> points, POINT point); // by the even-odd rule
int CountBits16(uint32_t value);                              // of the low 16 bits
