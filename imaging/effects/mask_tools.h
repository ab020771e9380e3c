// Creates, changes and combines masks of 1 bit, and draws pictures with them. Masks must have the size of their image.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// The pixels that a flood fill from the entry's seed point reaches within the tolerance; 0 if the seed itself doesn't
// match the colour.
HIMAGE KBLFloodFillMask(HIMAGE image, const KblTransparencyEntry* entry);
// Sets or clears the bits of all pixels within the tolerance for each channel. Other bits don't change.
int KBLMaskFillByColor(HIMAGE image, HIMAGE mask, COLORREF color, COLORREF tolerance, int set);

// Return another reference to the first argument that isn't 0. The caller has to delete it.
HIMAGE KBLCreateMaskCombine(HIMAGE first, HIMAGE second, HIMAGE third);
HIMAGE KBLCreateTranspCombine(HIMAGE first, HIMAGE second, HIMAGE third);
HIMAGE KBLCreateMaskCombineEx(HIMAGE first, HIMAGE second); // returns a new mask, which is set where one of them is

// Draws an image into the caller's 24-bit pixels, except for the pixels that are set in the mask; mask 0: uses the
// image's own one. alpha: 255 is transparent. ownAlpha: if alpha is 0, uses that of the image without inverting it.
// colorMode 2 to 5: draws only one printing ink.
int KBLStretchBltTransparent(int unused, const BITMAPINFOHEADER* info, void* bits, int x1, int y1, int x2, int y2,
                             HIMAGE image, int ownAlpha, HIMAGE alpha, HIMAGE mask, int colorMode, int colorParameter);
}

#pragma GCC visibility pop
