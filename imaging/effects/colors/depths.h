// Images in another depth. All give a new image of pixels and colours only, which the caller deletes, or 0.
#pragma once

#include "imaging/core/image_types.h"
#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

extern "C" {
// dither: 0 none, 1 ordered, 2 Floyd-Steinberg, 3 Burkes.
// paletteMode: 0 the given palette or the library's own, 1 made for the image; + 128 leaves the last entry unused.
// grey: 8 bits with a grey ramp, whatever else is asked for.
// The callback is called once for each row.
HIMAGE KBLColorConvert(HIMAGE source, int bitsPerPixel, int dither, int paletteMode, int grey,
                       const PALETTEENTRY* palette, KblYield progress);
HIMAGE KBLCreateImage8from24(HIMAGE source);  // quick, with 192 colours of the picture and a cube of 64
HIMAGE KBLCreateImage16from24(HIMAGE source); // 5-6-5
// All pages in a depth that the format can hold, with their Exif data.
HIMAGE KblConvertImageToProperDepth(HIMAGE image, tagKxlFormatInfo info);

int KBLIsPrintedColorWhite(HDC printer);      // white pixels come out like a white brush
int KBLIsImageBlank(HIMAGE image, int value); // 24 bits, and each byte of it is the value
}

#pragma GCC visibility pop

enum class Dither { none, ordered, floydSteinberg, burkes };

struct ColorChoice {
    Dither dither = Dither::none;
    bool ownPalette = false;               // made for the image
    bool leavesLastFree = false;           // no pixel uses the last entry
    bool grey = false;                     // 8 bits with a grey ramp, whatever else is asked for
    const PALETTEENTRY* palette = nullptr; // null: the library's own
    KblYield progress = nullptr;           // called once for each row
};

// KBLColorConvert for those who write in C++.
inline OwnedImage convertColors(HIMAGE image, int bitsPerPixel, const ColorChoice& choice = {}) {
    constexpr int lastFree = 128;
    return OwnedImage(KBLColorConvert(image, bitsPerPixel, int(choice.dither),
                                      choice.ownPalette + (choice.leavesLastFree ? lastFree : 0), choice.grey,
                                      choice.palette, choice.progress));
}
