// Images drawn into device contexts of every kind. The whole image fills the target; outside the clip rectangle nothing
// needs to appear. Results are 1, or 0 when nothing was drawn.
//
// Modes: 0 a hatched placeholder, on screens only; 1 to 3 the picture. An image with an angle of its own is always a
// placeholder: draw its turned copy.
#pragma once

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLStretchBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                  int clipRight, int clipBottom, int mode, DWORD rop, int unused);
int KBLBitBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop, int clipRight,
              int clipBottom, int mode, DWORD rop, int unused);
// Zoom in percent: above 100 each pixel becomes a block on a grid that stands still while the picture is scrolled.
int KBLStretchBltZoom(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                      int clipRight, int clipBottom, int mode, DWORD rop, int unused, int zoom);
// One printing ink: 2 cyan, 3 magenta, 4 yellow, 5 black.
int KBLStretchBltSeparate(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                          int clipRight, int clipBottom, int mode, DWORD rop, int unused, int positive, int ink);

// The upper left part of an image, of the size of the source rectangle. The header, bits and bitmap are the image's
// own.
int KBLBitmapDrawVFW(HIMAGE image, const BITMAPINFO* info, const void* bits, HDC dc, int left, int top, int right,
                     int bottom, int sourceLeft, int sourceTop, int sourceRight, int sourceBottom, int clipLeft,
                     int clipTop, int clipRight, int clipBottom, int mode, DWORD rop, HBITMAP bitmap);
// A part of a bitmap at its own size, begun a little earlier so that patterns of dots meet.
int KBLBitmapDrawVFWWhole(const BITMAPINFO* info, const void* bits, HDC dc, int x, int y, int right, int bottom,
                          int sourceX, int sourceY, HDC unused);
}

#pragma GCC visibility pop

// KBLStretchBlt for those who write in C++: the image fills the place, of which only the part has to be painted. False
// when nothing was drawn.
inline bool paintImage(HDC dc, HIMAGE image, const RECT& place, const RECT& part, DWORD rop = SRCCOPY) {
    constexpr int picture = 1;
    return KBLStretchBlt(dc, place.left, place.top, place.right, place.bottom, image, part.left, part.top, part.right,
                         part.bottom, picture, rop, 0) != 0;
}
inline bool paintImage(HDC dc, HIMAGE image, const RECT& place) { return paintImage(dc, image, place, place); }
