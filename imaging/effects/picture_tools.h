// Whole images compared, cut, mirrored, resized and looked at. Coordinates count from the top left pixel; rectangles
// include their right and bottom. New images are the caller's; failures give 0 unless said otherwise.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLCompareImages(HIMAGE a, HIMAGE b);           // 1 when they look the same: pixels, colours, transparency, angle
int KBLNumColorUsed(HIMAGE image, int counts[256]); // palette indices in use, and the pixels of each
int KBLFlipImage(HIMAGE image, int flags);          // 1 left to right, 2 top to bottom; its masks too
int KBLInvert(HIMAGE image);                        // of 4 and 8 bits the colours, else the pixels

// A colour or index becomes another. The forms with a reference change what has the colour there.
int KBLChangeColorToColor(HIMAGE image, COLORREF from, COLORREF to);
int KBLChangeColorToColorRef(HIMAGE image, HIMAGE reference, COLORREF from, COLORREF to);
int KBLChangeIndexToIndexRef(HIMAGE image, HIMAGE reference, int from, int to);

// Method 0 repeats or drops pixels; others are the interpolations of IPLResize, not for palette images of 4 or 8 bits.
HIMAGE KBLNewSizeImage(HIMAGE image, int width, int height, KblYield yield);
HIMAGE KBLNewSizeImageEx(HIMAGE image, int width, int height, int method, KblYield yield);
int KBLNewSizeCalculateProp(int sourceWidth, int sourceHeight, int* width, int* height); // the largest that fits
HIMAGE KBLCropImage(HIMAGE image, int left, int top, int right, int bottom);
HIMAGE KBLCropImageEx(HIMAGE image, int left, int top, int right, int bottom, int withTransparency);

COLORREF KBLSuckColor(HIMAGE image, int x1, int y1, int x2, int y2); // the mean; CLR_INVALID when no corner is inside
int KBLSuckColorIndex(HIMAGE image, int x, int y);                   // -1 outside and without a palette

// Of the animation that a frame belongs to; for other images their own size, or 0 in the second pair.
int KBLWidthFrameScreen(HIMAGE image);
int KBLHeightFrameScreen(HIMAGE image);
int KBLWidthFrameScreenReal(HIMAGE image);
int KBLHeightFrameScreenReal(HIMAGE image);

// As zlib's functions of these names.
int KBLcompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize);
int KBLdecompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize);
}

#pragma GCC visibility pop
