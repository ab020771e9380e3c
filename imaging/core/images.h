// Images as callers know them: made, measured and freed by handle. A handle names an image until it was deleted as
// often as it was made and shared.
//
// Rows lie bottom first, each padded to 4 bytes; 1- and 4-bit pixels start at the high end; 24 bits are blue, green,
// red. Addresses and bitmaps stay valid as long as their image.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
HIMAGE KBLCreateImage(int width, int height, int bpp);
// bpp 16000 makes 16 bits (5-6-5), every other value 1, 4, 8, 24 or 32. The pixels are 0; without initialise the colour
// table is the caller's to fill.
HIMAGE KBLCreateImageFast(int width, int height, int bpp, int initialise);
int KBLDeleteImage(HIMAGE image);
HBITMAP KBLDeleteImageDetach(HIMAGE image); // the bitmap is the caller's from then on

HBITMAP KBLGetBitmap(HIMAGE image);
uint8_t* KBLGetBits(HIMAGE image);
BITMAPINFO* KBLGetBitmapInfoHeader(HIMAGE image); // with its colours, which callers may change
HGLOBAL KBLGetGlobalBlock(HIMAGE image);          // a packed bitmap as for the clipboard; the caller's own

int KBLWidth(HIMAGE image);
int KBLHeight(HIMAGE image);
int KBLbpp(HIMAGE image);
DWORD KBLSizeImage(HIMAGE image);
int KBLGetScanBytes(HIMAGE image);
int KBLCalcScanBytes(int width, int bpp);
}

#pragma GCC visibility pop
