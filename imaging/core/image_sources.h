// Creates images from packed bitmaps, bitmap handles and other images. All functions return an image that the caller
// has to delete, or 0, and don't change their source.
#pragma once

#include <span>

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// The block contains header, colours and rows; up to 8 bits keep their depth, others become 24.
HIMAGE KBLCreateImageFromGlobal(HGLOBAL packedBitmap);
HIMAGE KBLCreateImageFromBitmap(HBITMAP bitmap);
HIMAGE KBLCreateImageFromClipboard(HWND owner); // on the main thread only, like the next function
// format: CF_DIB (8) or CF_BITMAP (2). empty: clears the clipboard first.
int KBLCopyImageToClipboard(HWND owner, HIMAGE image, int format, int empty);
HIMAGE KBLCreateImageAttach(HBITMAP bitmap); // the image takes the ownership of the bitmap

// Returns a copy with the transparency and rotation of the source. With share, returns another reference to the source,
// which must be deleted as well.
HIMAGE KBLCreateImageFrom(HIMAGE source, int share);
HIMAGE KblImageDuplicate(HIMAGE image); // also copies pages, Exif data and format

// Returns a mask of 1 bit, which is set for pixels that one of the entries selects.
HIMAGE KBLCreateMaskImageFrom(HIMAGE source, const KblTransparencyEntry* entries, int count);
// Returns one printing ink as greys: 2 cyan, 3 magenta, 4 yellow, 5 black. positive: white = full ink.
HIMAGE KBLCreateImageSeparateColor(HIMAGE source, int ink, int positive);
}

#pragma GCC visibility pop

class OwnedImage;
// Like KBLCreateImageFromGlobal(); throws KxlError.
OwnedImage imageOfPackedBitmap(std::span<const uint8_t> block);
