// Lines of single dots with a given spacing in pixels, starting at the smaller coordinate.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

void HorizontalDottedLine(HDC dc, int x1, int x2, int y, int spacing, COLORREF color);
void VerticalDottedLine(HDC dc, int y1, int y2, int x, int spacing, COLORREF color);

#pragma GCC visibility pop
