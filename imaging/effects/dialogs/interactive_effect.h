// Shows the dialog of an effect, with the picture before and after.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// Returns a new image that the caller has to delete. Returns 0 if the user cancels, if the chosen values change
// nothing, or after a failure. The image itself doesn't change. progress may be null.
//
// effect: 0 colorize (value 0: converts to greys first), 1 two colours, 2 negative (without a dialog), 10 or 11
// brightness and contrast, 12 red, green and blue, 13 hue, saturation and lightness, 20 sharpen, 21 blur, 22 emboss, 23
// edges, 24 mosaic.
HIMAGE KBLBitmapEffect(HWND parent, HIMAGE image, int effect, int value, KblYield progress);
}

#pragma GCC visibility pop
