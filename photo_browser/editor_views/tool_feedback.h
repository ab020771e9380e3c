// Lines and handles that tools draw over a picture. They stay visible on light and dark ones.
#pragma once

#include "platform/graphics/gdi.h"

void DrawDottedLine(HDC dc, POINT from, POINT to);
void DrawDottedRect(HDC dc, const RECT& rect); // its right and bottom lines lie inside
void DrawHandle(HDC dc, POINT point);
