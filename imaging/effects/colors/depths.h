// Converts images to another depth. All functions return a new image that contains only pixels and colours, or 0. The
// caller has to delete it.
#pragma once

#include "imaging/core/image_types.h"
#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// dither: 0 none, 1 ordered, 2 Floyd-Steinberg, 3 Burkes.
// paletteMode: 0 the given palette or the library's own, 1 a palette made for the image; + 128 leaves the last entry
// unused.
// grey: 8 bits with a grey ramp, whatever the other arguments are.
// progress: called once for each row.
HIMAGE KBLColorConvert(HIMAGE source, int bitsPerPixel, int dither, int paletteMode, int grey,
                       const PALETTEENTRY* palette, KblYield progress);
HIMAGE KBLCreateImage8from24(HIMAGE source);  // fast: the 192 most frequent colours and a cube of 64
HIMAGE KBLCreateImage16from24(HIMAGE source); // 5-6-5
// Converts all pages to a depth that the format supports, and keeps their Exif data.
HIMAGE KblConvertImageToProperDepth(HIMAGE image, tagKxlFormatInfo info);

int KBLIsPrintedColorWhite(HDC printer);      // whether the printer prints white pixels like a white brush
int KBLIsImageBlank(HIMAGE image, int value); // whether the image has 24 bits and all bytes equal `value`
}

#pragma GCC visibility pop

enum class Dither { none, ordered, floydSteinberg, burkes };

struct ColorChoice {
    Dither dither = Dither::none;
    bool ownPalette = false;               // a palette that is made for the image
    bool leavesLastFree = false;           // no pixel uses the last palette entry
    bool grey = false;                     // 8 bits with a grey ramp, whatever the other members are
    const PALETTEENTRY* palette = nullptr; // null: the library's own palette
    KblYield progress = nullptr;           // called once for each row
};

// A C++ interface for KBLColorConvert().
inline OwnedImage convertColors(HIMAGE image, int bitsPerPixel, const ColorChoice& choice = {}) {
    constexpr int lastFree = 128;
    return OwnedImage(KBLColorConvert(image, bitsPerPixel, int(choice.dither),
                                      choice.ownPalette + (choice.leavesLastFree ? lastFree : 0), choice.grey,
                                      choice.palette, choice.progress));
}
