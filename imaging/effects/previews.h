// Small versions of pictures.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// Reduces a picture that is larger than the box, in its proportions, to 24 bits. With consume the image is used up and
// the result is always the caller's; without, 0 says that the image fits as it is.
HIMAGE KxlNormalizePreviewSize(HIMAGE image, int maxWidth, int maxHeight, int consume);
// The same of a file's first picture, sharpened a little.
HIMAGE KBLLoadImagePreviewOffset(HWND parent, const char* path, int64_t offset, int maxWidth, int maxHeight,
                                 KblYield yield);
}

#pragma GCC visibility pop

class OwnedImage;
OwnedImage previewWithin(OwnedImage image, int maxWidth, int maxHeight); // the same of a picture that was read
