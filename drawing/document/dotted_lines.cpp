/*
 * Sets one pixel at each step from the smaller coordinate up to the larger, both included; a
 * spacing below 1 counts as 1, so the loops end.
 */
#include "drawing/document/dotted_lines.h"

#include <algorithm>

#include "platform/graphics/gdi.h"

void HorizontalDottedLine(HDC dc, int x1, int x2, int y, int spacing, COLORREF color) {
    for (int x = std::min(x1, x2); x <= std::max(x1, x2); x += std::max(spacing, 1))
        SetPixel(dc, x, y, color);
}

void VerticalDottedLine(HDC dc, int y1, int y2, int x, int spacing, COLORREF color) {
    for (int y = std::min(y1, y2); y <= std::max(y1, y2); y += std::max(spacing, 1))
        SetPixel(dc, x, y, color);
}
