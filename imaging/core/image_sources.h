// Images from what other parts of a desktop hold: packed bitmaps, bitmap handles, other images. All give an image that
// the caller deletes, or 0, and leave what they were given as it was.
#pragma once

#include <span>

#include "imaging/core/image_types.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
HIMAGE KBLCreateImageFromGlobal(HGLOBAL packedBitmap); // header, colours, rows; up to 8 bits as they are, else 24
HIMAGE KBLCreateImageFromBitmap(HBITMAP bitmap);
HIMAGE KBLCreateImageFromClipboard(HWND owner); // main thread only, as the next
// As CF_DIB (8) or CF_BITMAP (2). With empty, what the clipboard held is gone.
int KBLCopyImageToClipboard(HWND owner, HIMAGE image, int format, int empty);
HIMAGE KBLCreateImageAttach(HBITMAP bitmap); // the bitmap belongs to the image from then on

// A copy with the transparency and rotation of the source. With share it is the source itself, to be deleted once more.
HIMAGE KBLCreateImageFrom(HIMAGE source, int share);
HIMAGE KblImageDuplicate(HIMAGE image); // a copy with its pages, Exif data and format

// 1 bit for each pixel, set where one of the entries selects it.
HIMAGE KBLCreateMaskImageFrom(HIMAGE source, const KblTransparencyEntry* entries, int count);
// One printing ink in grey: 2 cyan, 3 magenta, 4 yellow, 5 black. Positive: white = full ink.
HIMAGE KBLCreateImageSeparateColor(HIMAGE source, int ink, int positive);
}

#pragma GCC visibility pop

class OwnedImage;
// The same from bytes; throws KxlError.
OwnedImage imageOfPackedBitmap(std::span<const uint8_t> block);
