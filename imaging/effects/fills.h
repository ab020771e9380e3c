// Fills pixels with a colour, and edits palette images. Functions return 1, or 0 if an argument is unsuitable, unless
// said otherwise. Coordinates start at the top left pixel.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLFillImageByChessBoard(HIMAGE image, int cellWidth, int cellHeight, int offsetX, int offsetY, COLORREF first,
                             COLORREF second);
int KBLFillImageByIndexColor(HIMAGE image, int index);
int KBLFillImageByRGBColor(HIMAGE image, COLORREF color);
// Right and bottom are included.
int KBLFillImageByRGBColor2(HIMAGE image, COLORREF color, int left, int top, int right, int bottom);

// Fills the pixels that are set in the mask. For palette images, the low byte of the colour is the index.
int KBLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color);
// Fills all pixels outside the alpha image at x, y, and those inside whose alpha is 255.
int KBLImageClearByAlpha(HIMAGE image, HIMAGE alpha, int x, int y, COLORREF color);

// Finds the smallest rectangle that contains all pixels except the background; right and bottom are included. 1 = there
// are none.
int KBLGetOptimalRect(RECT* rect, HIMAGE image, unsigned background);
int KBLChangeIndexToIndex(HIMAGE image, int from, int to, int swap); // changes pixels and palette
// Fills the pixels that equal the reference image with an index that the frame doesn't use. Returns this index, or -1
// after a failure.
int KBLCompareImagesAndFillByUniqueColor(HIMAGE frame, HIMAGE reference, int x, int y);
}

#pragma GCC visibility pop
