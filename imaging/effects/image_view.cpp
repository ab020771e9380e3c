/*
 * Builds views over stored pixels or float planes, and derives further views without copying
 * samples. A view is an address with two steps, so flipping or cutting only changes the address,
 * the sign of a step or the size. part() takes its rectangle as given; partOf checks it
 * beforehand.
 */
#include "imaging/effects/image_view.h"

#include <algorithm>

#include "imaging/core/errors.h"

namespace {
// With a negative strideY the last row has the lowest address, so both ends are compared.
const uint8_t* lowest(const ImageView& view) { return std::min(view.row(0), view.row(view.h - 1)); }
const uint8_t* end(const ImageView& view) {
    return std::max(view.row(0), view.row(view.h - 1)) + ptrdiff_t(view.stepX) * view.w;
}
} // namespace

ImageView ImageView::flipped() const {
    ImageView result = *this;
    result.first = first + strideY * (h - 1);
    result.strideY = -strideY;
    return result;
}

ImageView ImageView::part(int left, int top, int width, int height) const {
    ImageView result = *this;
    result.first = first + strideY * top + ptrdiff_t(stepX) * left;
    result.w = width;
    result.h = height;
    return result;
}

ImageView viewOf(PixelMemory& pixels) {
    const int bytes = pixels.bitsPerPixel / 8;
    if (bytes != 1 && bytes != 3 && bytes != 4) throw KxlError::unsupported;
    const auto stride = ptrdiff_t(pixels.rowBytes);
    return {.first = pixels.row(0),
            .strideY = pixels.topDown ? stride : -stride,
            .stepX = bytes,
            .w = pixels.width,
            .h = pixels.height,
            .channels = std::min(bytes, 3)};
}

// The cast only serves to share the code above; the const result selects the const row().
const ImageView viewOf(const PixelMemory& pixels) { return viewOf(const_cast<PixelMemory&>(pixels)); }

ImageView viewOf(float* plane, int width, int height) {
    return {.first = reinterpret_cast<uint8_t*>(plane),
            .strideY = ptrdiff_t(sizeof(float)) * width,
            .stepX = sizeof(float),
            .w = width,
            .h = height,
            .channels = 1,
            .type = ImageView::real};
}

// Compares address ranges, so two parts side by side in the same rows of a picture count as
// overlapping although they share no pixel.
bool overlap(const ImageView& a, const ImageView& b) { return lowest(a) < end(b) && lowest(b) < end(a); }
