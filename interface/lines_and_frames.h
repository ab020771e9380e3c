// Drawing functions for owner-drawn controls. Right and bottom edges are excluded.
#pragma once

#include <span>
#include <string>

#include "platform/graphics/gdi.h"
#include "platform/windows/menu.h"
#include "platform/windows/style.h"

LookState lookOf(const DRAWITEMSTRUCT& item);

COLORREF AdjustColor(COLORREF color, int delta); // adds delta to each channel and limits it to 0 to 255

// Shortens the text and appends "..." until it fits into the width; "" if not even the dots fit.
void DrawTextEllipsis(HDC dc, std::string& text, int width);

void DrawLine(HDC dc, int x1, int y1, int x2, int y2, int penStyle, int width, COLORREF color);
void DrawSolidLine(HDC dc, int x1, int y1, int x2, int y2, COLORREF color);
void DrawRectOutline(HDC dc, int left, int top, int right, int bottom, int penStyle, int width, COLORREF color);
void FillSolidRect(HDC dc, int left, int top, int right, int bottom, COLORREF color);
void DrawPolygon(HDC dc, std::span<const POINT> points, int penStyle, int width, COLORREF pen, COLORREF fill);

// One pixel wide, from the first colour to the second; toX or toY is excluded.
void DrawGradientLineH(HDC dc, int fromX, int toX, int y, COLORREF from, COLORREF to);
void DrawGradientLineV(HDC dc, int fromY, int toY, int x, COLORREF from, COLORREF to);
void FillDiagonalGradient(HDC dc, int left, int top, int right, int bottom, COLORREF from, COLORREF to);
// The colours run from `light` to white on the left and top edge, and from white to `dark` on the right and bottom
// edge.
void Draw3DGradientBorder(HDC dc, int left, int top, int right, int bottom, COLORREF light, COLORREF dark);

// In the colours of the skin. The first two functions draw only inside of their rectangle.
void FillSelectionHighlight(HDC dc, int x, int y, int width, int height);
void FillButtonGradient(HDC dc, int x, int y, int width, int height);
void DrawSunkenFrame(HDC dc, int x, int y, int width, int height);
void DrawFlatFrame(HDC dc, int x, int y, int width, int height);
