// Draws lines and handles of tools over a picture, visible on light and dark backgrounds.
#pragma once

#include "platform/graphics/gdi.h"

void DrawDottedLine(HDC dc, POINT from, POINT to);
void DrawDottedRect(HDC dc, const RECT& rect); // right and bottom are excluded
void DrawHandle(HDC dc, POINT point);
