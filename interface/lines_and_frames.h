// What owner-drawn controls draw with. Right and bottom edges lie just outside.
#pragma once

#include <span>
#include <string>

#include "platform/graphics/gdi.h"
#include "platform/windows/menu.h"
#include "platform/windows/style.h"

LookState lookOf(const DRAWITEMSTRUCT& item);

COLORREF AdjustColor(COLORREF color, int delta); // each channel clamped to 0 to 255

// Cuts the text and puts "..." at its end until it is narrower than the width; "" when not even the dots fit.
void DrawTextEllipsis(HDC dc, std::string& text, int width);

void DrawLine(HDC dc, int x1, int y1, int x2, int y2, int penStyle, int width, COLORREF color);
void DrawSolidLine(HDC dc, int x1, int y1, int x2, int y2, COLORREF color);
void DrawRectOutline(HDC dc, int left, int top, int right, int bottom, int penStyle, int width, COLORREF color);
void FillSolidRect(HDC dc, int left, int top, int right, int bottom, COLORREF color);
void DrawPolygon(HDC dc, std::span<const POINT> points, int penStyle, int width, COLORREF pen, COLORREF fill);

// One pixel wide, from the first colour to the second; the last position is left out.
void DrawGradientLineH(HDC dc, int fromX, int toX, int y, COLORREF from, COLORREF to);
void DrawGradientLineV(HDC dc, int fromY, int toY, int x, COLORREF from, COLORREF to);
void FillDiagonalGradient(HDC dc, int left, int top, int right, int bottom, COLORREF from, COLORREF to);
// Left and top from light towards white, right and bottom from white towards dark.
void Draw3DGradientBorder(HDC dc, int left, int top, int right, int bottom, COLORREF light, COLORREF dark);

// In the colours of the skin. The first two change nothing outside of their rectangle.
void FillSelectionHighlight(HDC dc, int x, int y, int width, int height);
void FillButtonGradient(HDC dc, int x, int y, int width, int height);
void DrawSunkenFrame(HDC dc, int x, int y, int width, int height);
void DrawFlatFrame(HDC dc, int x, int y, int width, int height);
