// Effects that ask the user for their values, with the picture before and after.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// A new image that the caller deletes; 0 when the user cancels, when his choice changes nothing, or when it fails. The
// image itself stays as it is. The progress may be null.
//
// effect: 0 colorize (value 0: from greys), 1 two colours, 2 negative (asks nothing), 10 or 11 brightness and contrast,
// 12 red, green and blue, 13 hue, saturation and lightness, 20 sharpen, 21 blur, 22 emboss, 23 edges, 24 mosaic.
HIMAGE KBLBitmapEffect(HWND parent, HIMAGE image, int effect, int value, KblYield progress);
}

#pragma GCC visibility pop
