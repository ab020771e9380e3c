// Lines of single dots, so many pixels apart, from the smaller end on.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

void HorizontalDottedLine(HDC dc, int x1, int x2, int y, int spacing, COLORREF color);
void VerticalDottedLine(HDC dc, int y1, int y2, int x, int spacing, COLORREF color);

#pragma GCC visibility pop
