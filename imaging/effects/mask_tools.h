// Masks of 1 bit made, changed and combined, and pictures drawn through them. Masks have the size of their image.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// What a fill reaches from the entry's seed point over pixels within its tolerance; 0 when the seed isn't one.
HIMAGE KBLFloodFillMask(HIMAGE image, const KblTransparencyEntry* entry);
// Sets or clears the bits of all pixels within the tolerance of each channel, and leaves the others.
int KBLMaskFillByColor(HIMAGE image, HIMAGE mask, COLORREF color, COLORREF tolerance, int set);

// Another reference to the first that isn't 0, to be deleted by the caller.
HIMAGE KBLCreateMaskCombine(HIMAGE first, HIMAGE second, HIMAGE third);
HIMAGE KBLCreateTranspCombine(HIMAGE first, HIMAGE second, HIMAGE third);
HIMAGE KBLCreateMaskCombineEx(HIMAGE first, HIMAGE second); // a new one: set where either is

// Draws an image into 24-bit pixels of the caller, all but what its mask marks. In alpha 255 is transparent here. With
// ownAlpha the image's own mask serves as it is. Mask 0: the image's own. Colour mode 2 to 5: one printing ink.
int KBLStretchBltTransparent(int unused, const BITMAPINFOHEADER* info, void* bits, int x1, int y1, int x2, int y2,
                             HIMAGE image, int ownAlpha, HIMAGE alpha, HIMAGE mask, int colorMode, int colorParameter);
}

#pragma GCC visibility pop
