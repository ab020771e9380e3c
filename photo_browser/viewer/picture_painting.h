// Pictures in a rectangle: reduced to it when they are larger, never enlarged, in the middle, with a ground around.
#pragma once

#include "platform/graphics/gdi.h"

RECT FitPicture(const RECT& area, int width, int height);
void FillAround(HDC dc, const RECT& area, const RECT& picture, COLORREF ground);
void DrawMessage(HDC dc, const RECT& area, const std::string& text, COLORREF color); // one line in the middle

// A new image of 24 bits in that size, the caller's own; 0 = no memory. Interpolation as for IPLResize.
HIMAGE ResizedPicture(HIMAGE image, SIZE size, int interpolation);
