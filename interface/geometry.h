// Calculations with rectangles and points.
#pragma once

#include <span>

#include "platform/base/types.h"

// Reduces the rectangle to the proportions of the content and centres it. The content is only scaled down, unless
// alwaysFit allows enlarging it. True: the content must be scaled.
bool FitSizeInRect(RECT& rect, int width, int height, bool alwaysFit = false);

bool PtInPolygon(std::span<const POINT> points, POINT point); // with the even-odd rule
int CountBits16(uint32_t value);                              // counts the bits that are set in the low 16 bits
