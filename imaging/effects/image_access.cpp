/*
 * Locks an image and presents its pixels as a view, with 1-bit pixels expanded into a separate
 * 8-bit copy. Views of other depths point at the image itself, so writing through them takes
 * effect at once, whereas changes to an expanded copy reach the image only through store().
 */
#include "imaging/effects/image_access.h"

#include <algorithm>

#include "imaging/core/errors.h"
#include "imaging/core/index_rows.h"
#include "platform/geometry/plane.h"

namespace {
Pixels unpackBits(const PixelMemory& bits) {
    Pixels levels = newPixels(bits.width, bits.height, 8);
    for (int y = 0; y < bits.height; ++y) {
        uint8_t* row = levels->row(y);
        unpackIndices(bits.row(y), 1, bits.width, row);
        // Negating 1 wraps around to 255, and 0 stays 0.
        std::transform(row, row + bits.width, row, [](uint8_t bit) { return uint8_t(-bit); });
    }
    return levels;
}

ImageView ordered(const ImageView& view, Rows rows) { return rows == Rows::fromTop ? view : view.flipped(); }
} // namespace

SourceImage::SourceImage(HIMAGE image, Rows rows)
    : lock(image) {
    if (!lock) throw KxlError::badArgument;
    if (depth() == 1) unpacked = unpackBits(lock.pixels());
    seen = ordered(viewOf(unpacked ? std::as_const(*unpacked) : lock.pixels()), rows);
}

TargetImage::TargetImage(HIMAGE image, Rows rows)
    : lock(image) {
    if (!lock) throw KxlError::badArgument;
    if (depth() == 1) unpacked = unpackBits(*lock->pixels);
    seen = ordered(viewOf(unpacked ? *unpacked : lock.pixels()), rows);
}

void TargetImage::store() {
    if (!unpacked) return;
    PixelMemory& bits = lock.pixels();
    for (int y = 0; y < bits.height; ++y) {
        uint8_t* row = unpacked->row(y);
        // Keeps the highest bit, so levels from 128 become 1 and lower ones 0. This overwrites the
        // expanded copy, whose view no longer holds levels afterwards.
        std::transform(row, row + bits.width, row, [](uint8_t level) { return uint8_t(level >> 7); });
        packIndices(row, 1, bits.width, bits.row(y));
    }
}

ImageView partOf(const ImageView& view, RECT rect) {
    rect = inOrder(rect);
    // Right and bottom are included, so in a view 100 wide the last valid right is 99.
    if (rect.left < 0 || rect.top < 0 || rect.right >= view.w || rect.bottom >= view.h) throw KxlError::badArgument;
    return view.part(rect.left, rect.top, rect.right - rect.left + 1, rect.bottom - rect.top + 1);
}
