#include "imaging/effects/pixel_effects/effect_area.h"

#include <cstring>

#include "imaging/core/depths.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/parallel_rows.h"

OwnedImage inDepth(HIMAGE image, int bits, int dither, bool grey, KblYield progress) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    const OwnedImage plain =
        reading.pixels().bitsPerPixel == 32 ? createImage(trueColor(reading.pixels())) : shareImage(image);
    OwnedImage result(KBLColorConvert(plain.get(), bits, dither, 0, grey, nullptr, progress));
    if (!result) throw KxlError::outOfMemory;
    return result;
}

void copyWhole(const ImageView& source, ImageView target) {
    if (source.first == target.first) return;
    const size_t bytes = size_t(source.w) * size_t(source.stepX);
    parallelRows(source.h, bytes, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            std::memcpy(ImageView(target).row(y), source.row(y), bytes);
    });
}
