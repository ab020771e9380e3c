/*
 * Draws with GDI: lines and rectangles share one dotted polyline, and handles are small filled
 * squares.
 */
#include "photo_browser/editor_views/tool_feedback.h"

#include <algorithm>
#include <initializer_list>

#include "platform/classes/gdi_objects.h"
#include "platform/graphics/saved_state.h"
#include "platform/graphics/scale.h"

namespace {
constexpr COLORREF lineColor = RGB(0, 0, 255), white = RGB(255, 255, 255);

void drawDotted(HDC dc, std::initializer_list<POINT> points) {
    const SavedState saved(dc);
    const CPen pen = CreatePen(PS_DOT, 1, lineColor);
    SelectObject(dc, pen);
    // Fills the gaps between the blue dots with white, so that one of the colours stands out on
    // any background.
    SetBkMode(dc, OPAQUE);
    SetBkColor(dc, white);
    Polyline(dc, std::span(points.begin(), points.size()));
}
} // namespace

void DrawDottedLine(HDC dc, POINT from, POINT to) { drawDotted(dc, {from, to}); }

void DrawDottedRect(HDC dc, const RECT& rect) {
    // For a rectangle from 10 to 20, the line is drawn at 10 and 19. max() keeps an empty one from
    // turning inside out.
    const int right = std::max(rect.right - 1, rect.left), bottom = std::max(rect.bottom - 1, rect.top);
    drawDotted(dc,
               {{rect.left, rect.top}, {right, rect.top}, {right, bottom}, {rect.left, bottom}, {rect.left, rect.top}});
}

void DrawHandle(HDC dc, POINT point) {
    const SavedState saved(dc);
    const CPen pen = CreatePen(PS_SOLID, 1, lineColor);
    const CBrush brush = CreateSolidBrush(white);
    SelectObject(dc, pen);
    SelectObject(dc, brush);
    const int half = px(4);
    // Rectangle() leaves out its right and bottom edges: if `half` is 4, the handle covers -4 to
    // +3 around the point.
    Rectangle(dc, point.x - half, point.y - half, point.x + half, point.y + half);
}
