// Draws pictures centred in a rectangle. Larger pictures are reduced, smaller ones aren't enlarged. The rest of the
// rectangle is filled.
#pragma once

#include "platform/graphics/gdi.h"

RECT FitPicture(const RECT& area, int width, int height);
void FillAround(HDC dc, const RECT& area, const RECT& picture, COLORREF ground);
// Draws one line of text in the middle.
void DrawMessage(HDC dc, const RECT& area, const std::string& text, COLORREF color);

// Returns a new image with 24 bits, which the caller owns, or 0 if there isn't enough memory. For `interpolation` see
// IPLResize().
HIMAGE ResizedPicture(HIMAGE image, SIZE size, int interpolation);
