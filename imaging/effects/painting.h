// Draws images into any device context. The rectangle is the place of the whole image; only the part inside the clip
// rectangle needs to be drawn. Functions return 1, or 0 if nothing was drawn.
//
// mode: 0 a hatched placeholder, on screens only; 1 to 3 the picture. Images with a rotation angle are always drawn as
// a placeholder; use KBLGetImageRotateImage() to draw the rotated picture.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLStretchBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                  int clipRight, int clipBottom, int mode, DWORD rop, int unused);
int KBLBitBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop, int clipRight,
              int clipBottom, int mode, DWORD rop, int unused);
// zoom: in percent. Above 100, each pixel becomes a block, and the grid of these blocks doesn't move when the picture
// is scrolled.
int KBLStretchBltZoom(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                      int clipRight, int clipBottom, int mode, DWORD rop, int unused, int zoom);
// Draws a single printing ink: 2 cyan, 3 magenta, 4 yellow, 5 black.
int KBLStretchBltSeparate(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                          int clipRight, int clipBottom, int mode, DWORD rop, int unused, int positive, int ink);

// Draws the upper left part of an image in the size of the source rectangle. info and bits must belong to the image.
int KBLBitmapDrawVFW(HIMAGE image, const BITMAPINFO* info, const void* bits, HDC dc, int left, int top, int right,
                     int bottom, int sourceLeft, int sourceTop, int sourceRight, int sourceBottom, int clipLeft,
                     int clipTop, int clipRight, int clipBottom, int mode, DWORD rop, HBITMAP bitmap);
// Draws a part of a bitmap in its original size. It starts a little earlier, so that the dither patterns of adjacent
// parts match.
int KBLBitmapDrawVFWWhole(const BITMAPINFO* info, const void* bits, HDC dc, int x, int y, int right, int bottom,
                          int sourceX, int sourceY, HDC unused);
}

#pragma GCC visibility pop

// A C++ interface for KBLStretchBlt(): `place` is the rectangle of the whole image, `part` the area that has to be
// painted. Returns false if nothing was drawn.
inline bool paintImage(HDC dc, HIMAGE image, const RECT& place, const RECT& part, DWORD rop = SRCCOPY) {
    constexpr int picture = 1;
    return KBLStretchBlt(dc, place.left, place.top, place.right, place.bottom, image, part.left, part.top, part.right,
                         part.bottom, picture, rop, 0) != 0;
}
inline bool paintImage(HDC dc, HIMAGE image, const RECT& place) { return paintImage(dc, image, place, place); }
