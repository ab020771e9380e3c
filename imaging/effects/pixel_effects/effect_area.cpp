/*
 * Converts a picture to the depth that an effect needs, taking 32-bit pixels through true colour
 * first and sharing others unchanged, and throws instead of returning an empty image.
 */
#include "imaging/effects/pixel_effects/effect_area.h"

#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"

OwnedImage inDepth(HIMAGE image, int bits, int dither, bool grey, KblYield progress) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    const OwnedImage plain =
        reading.pixels().bitsPerPixel == 32 ? createImage(trueColor(reading.pixels())) : shareImage(image);
    OwnedImage result =
        convertColors(plain.get(), bits, {.dither = Dither(dither), .grey = grey, .progress = progress});
    if (!result) throw KxlError::outOfMemory;
    return result;
}
