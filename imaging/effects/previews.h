// Creates reduced versions of pictures.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
// Reduces a picture that is larger than the box to 24 bits, preserving its proportions. Returns 0 if it already fits.
// With `consume`, the image is deleted if it was reduced, and otherwise returned itself.
HIMAGE KxlNormalizePreviewSize(HIMAGE image, int maxWidth, int maxHeight, int consume);
// Loads the first picture of a file, reduces it in the same way and sharpens it a little.
HIMAGE KBLLoadImagePreviewOffset(HWND parent, const char* path, int64_t offset, int maxWidth, int maxHeight,
                                 KblYield yield);
}

#pragma GCC visibility pop

class OwnedImage;
struct PixelMemory;
OwnedImage previewWithin(OwnedImage image, int maxWidth, int maxHeight); // the same for an image in memory
// Reduces a picture of any depth to exactly this size, in 24 bits. Throws KxlError::outOfMemory.
OwnedImage averaged(const PixelMemory& source, SIZE size);
