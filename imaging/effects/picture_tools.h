// Compares, crops, mirrors and resizes whole images, and reads their colours. Coordinates start at the top left pixel;
// rectangles include right and bottom. The caller owns new images. Functions return 0 after a failure unless said
// otherwise.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLCompareImages(HIMAGE a, HIMAGE b); // 1 if they look identical: pixels, colours, transparency, angle
// Returns the number of palette indices in use; counts: the pixels of each index.
int KBLNumColorUsed(HIMAGE image, int counts[256]);
int KBLFlipImage(HIMAGE image, int flags); // flags: 1 left to right, 2 top to bottom; also mirrors masks and alpha
int KBLInvert(HIMAGE image);               // for 4 and 8 bits inverts the palette, otherwise the pixels

// Replaces a colour or index by another one. The functions with a reference image test the colour there.
int KBLChangeColorToColor(HIMAGE image, COLORREF from, COLORREF to);
int KBLChangeColorToColorRef(HIMAGE image, HIMAGE reference, COLORREF from, COLORREF to);
int KBLChangeIndexToIndexRef(HIMAGE image, HIMAGE reference, int from, int to);

// method: 0 repeats or skips pixels; others are the interpolations of IPLResize(), which can't be used for palette
// images of 4 and 8 bits.
HIMAGE KBLNewSizeImage(HIMAGE image, int width, int height, KblYield yield);
HIMAGE KBLNewSizeImageEx(HIMAGE image, int width, int height, int method, KblYield yield);
// Computes the largest size with the same proportions that fits.
int KBLNewSizeCalculateProp(int sourceWidth, int sourceHeight, int* width, int* height);
HIMAGE KBLCropImage(HIMAGE image, int left, int top, int right, int bottom);
HIMAGE KBLCropImageEx(HIMAGE image, int left, int top, int right, int bottom, int withTransparency);

// Returns the average colour of the rectangle, or CLR_INVALID if no corner is inside the image.
COLORREF KBLSuckColor(HIMAGE image, int x1, int y1, int x2, int y2);
int KBLSuckColorIndex(HIMAGE image, int x, int y); // -1 if the point is outside or the image has no palette

// The size of the animation that a frame belongs to. For other images, the first two return the size of the image, the
// last two 0.
int KBLWidthFrameScreen(HIMAGE image);
int KBLHeightFrameScreen(HIMAGE image);
int KBLWidthFrameScreenReal(HIMAGE image);
int KBLHeightFrameScreenReal(HIMAGE image);

// Like the zlib functions with these names.
int KBLcompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize);
int KBLdecompress(void* target, unsigned long* targetSize, const void* source, unsigned long sourceSize);
}

#pragma GCC visibility pop
