// Creates, measures and deletes images. A handle is valid until KBLDeleteImage() was called once for its creation and
// once for each added reference.
//
// Rows are stored from bottom to top and padded to 4 bytes. Pixels of 1 and 4 bits begin at the high end of a byte; the
// order in 24 bits is blue, green, red. Addresses and bitmaps are valid as long as their image.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
HIMAGE KBLCreateImage(int width, int height, int bpp);
// bpp 16000 creates 16 bits (5-6-5); other values are rounded up to 1, 4, 8, 24 or 32. The pixels are 0. Without
// `initialise`, the caller has to fill in the colour table.
HIMAGE KBLCreateImageFast(int width, int height, int bpp, int initialise);
int KBLDeleteImage(HIMAGE image);
HBITMAP KBLDeleteImageDetach(HIMAGE image); // the caller takes the ownership of the bitmap

HBITMAP KBLGetBitmap(HIMAGE image);
uint8_t* KBLGetBits(HIMAGE image);
BITMAPINFO* KBLGetBitmapInfoHeader(HIMAGE image); // with the colour table, which callers may modify
HGLOBAL KBLGetGlobalBlock(HIMAGE image); // returns a packed bitmap, as used on the clipboard, that the caller owns

int KBLWidth(HIMAGE image);
int KBLHeight(HIMAGE image);
int KBLbpp(HIMAGE image);
DWORD KBLSizeImage(HIMAGE image);
int KBLGetScanBytes(HIMAGE image);
int KBLCalcScanBytes(int width, int bpp);
}

#pragma GCC visibility pop
