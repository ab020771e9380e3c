// Pixels filled with a colour, and small changes of palette images. All give 1 when done and 0 when refused, unless
// said otherwise. Coordinates count from the top left pixel.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLFillImageByChessBoard(HIMAGE image, int cellWidth, int cellHeight, int offsetX, int offsetY, COLORREF first,
                             COLORREF second);
int KBLFillImageByIndexColor(HIMAGE image, int index);
int KBLFillImageByRGBColor(HIMAGE image, COLORREF color);
int KBLFillImageByRGBColor2(HIMAGE image, COLORREF color, int left, int top, int right, int bottom); // all included

// Where the mask's bit is set. For palette images the colour's low byte is the index.
int KBLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color);
// All pixels outside the alpha image at this place, and those under an alpha of 255.
int KBLImageClearByAlpha(HIMAGE image, HIMAGE alpha, int x, int y, COLORREF color);

// The smallest rectangle around what isn't the background, its right and bottom included. 1 = nothing is.
int KBLGetOptimalRect(RECT* rect, HIMAGE image, unsigned background);
int KBLChangeIndexToIndex(HIMAGE image, int from, int to, int swap); // pixels and colours
// Marks the pixels that look like the reference below them with an index that the frame doesn't use, and gives it; -1
// when refused.
int KBLCompareImagesAndFillByUniqueColor(HIMAGE frame, HIMAGE reference, int x, int y);
}

#pragma GCC visibility pop
