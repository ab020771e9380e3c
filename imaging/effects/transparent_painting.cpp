/*
 * Paints an image with transparency, stretched, into a caller's bitmap of 24 bits. The exported
 * function checks the target, then collects the mask, the optional alpha and the picture in its
 * rotated or separated form. Two Span objects work out in advance which source column and row each
 * visible target pixel takes, and drawShown() decides how mask and alpha are passed to draw(),
 * which does the painting. Mask and picture must have equal sizes by then, because draw() uses the
 * same source coordinates for both.
 */
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/mask_tools.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/transparency.h"

namespace {
using Mix = uint8_t (*)(int under, int over, int transparency);

// Shifts instead of dividing by 255, which rounds down: opaque 255 over 0 gives 65025 >> 8 = 254.
// A transparency of 255 leaves the target as it is.
uint8_t mixFast(int under, int over, int transparency) {
    return saturated(under + ((over - under) * (255 - transparency) >> 8));
}
// Divides by 255, so both ends are exact. For 200 over 100 with transparency 127, it adds 100 *
// 128 / 255 = 50 and returns 150.
uint8_t mixExactly(int under, int over, int transparency) {
    return transparency == 0 ? uint8_t(over) : saturated(under + (over - under) * (255 - transparency) / 255);
}

// Maps target pixels along one axis to source pixels, starting at the first visible one.
struct Span {
    // Needs from < to, with `to` excluded. Each target pixel takes the source pixel under its
    // centre: 2 source pixels on 4 target pixels give 0, 0, 1, 1. From -2 to 2 with 4 source
    // pixels, start is 0 and the list is 2, 3. The result is below sourceSize in every case, and
    // 64 bits keep the products from overflowing.
    Span(int from, int to, int sourceSize, int targetSize)
        : start(std::max(from, 0)) {
        const int64_t size = int64_t(to) - from;
        for (int64_t at = start; at < std::min(to, targetSize); ++at)
            source.push_back(int((2 * (at - from) + 1) * sourceSize / (2 * size)));
    }
    int start;
    std::vector<int> source;
};

ImageView viewOf(const BITMAPINFOHEADER& info, void* bits) {
    const auto stride = ptrdiff_t(rowBytesFor(info.biWidth, 24));
    const ImageView view{.first = static_cast<uint8_t*>(bits),
                         .strideY = stride,
                         .stepX = 3,
                         .w = info.biWidth,
                         .h = std::abs(info.biHeight),
                         .channels = 3};
    // A positive height means that the bottom row comes first in memory. Flipping the view makes
    // row 0 the top row for both kinds of bitmap.
    return info.biHeight > 0 ? view.flipped() : view;
}

bool sameSize(const PixelMemory& a, const PixelMemory& b) { return a.width == b.width && a.height == b.height; }

// Images store opacity, but draw() expects transparency.
Pixels inverted(const PixelMemory& alpha) {
    // The complement of a byte is 255 minus its value, so opaque 255 becomes transparency 0. The
    // input must have 8 bits, which drawShown() checks first.
    Pixels result = newPixels(alpha.width, alpha.height, 8);
    std::transform(alpha.bits, alpha.bits + alpha.byteCount(), result->bits,
                   [](uint8_t level) { return uint8_t(~level); });
    return result;
}

void draw(const PixelMemory& source, const PixelMemory& mask, const PixelMemory* alpha, ImageView target,
          const Span& columns, const Span& rows) {
    const Mix mix = source.bitsPerPixel == 8 ? mixExactly : mixFast;
    std::vector<uint8_t> colors(size_t(source.width) * 3), hidden(size_t(source.width));
    // When the picture is enlarged, adjacent target rows often share a source row, which is then
    // unpacked only once. No row has the number -1, so the first one is loaded in any case.
    int loaded = -1;
    for (size_t j = 0; j < rows.source.size(); ++j) {
        const int y = rows.source[j];
        if (y != loaded) {
            trueColorRow(source, source.row(y), colors.data());
            unpackIndices(mask.row(y), 1, source.width, hidden.data());
            loaded = y;
        }
        uint8_t* out = target.row(rows.start + int(j)) + 3 * columns.start;
        for (const int x : columns.source) {
            const uint8_t* color = colors.data() + 3 * x;
            for (int i = 0; i < 3 && !hidden[size_t(x)]; ++i)
                out[i] = alpha ? mix(out[i], color[i], alpha->row(y)[x]) : color[i];
            out += 3;
        }
    }
}

// hidden: a mask, or the image's alpha if it has no mask. Returns false if the images don't match.
bool drawShown(const PixelMemory& source, const PixelMemory& hidden, bool isOwnMask, const ReadLock* levels,
               ImageView target, const Span& columns, const Span& rows) {
    // The image's own effective mask may come as 8 bits of opacity. It then already contains the
    // whole transparency, so `levels` is ignored. A mask from the caller has to be of 1 bit.
    if (isOwnMask && hidden.bitsPerPixel == 8) {
        const Pixels nothingHidden = newPixels(source.width, source.height, 1);
        draw(source, *nothingHidden, inverted(hidden).get(), target, columns, rows);
        return true;
    }
    if (hidden.bitsPerPixel != 1) return false;
    const PixelMemory* alpha = levels && *levels ? &levels->pixels() : nullptr;
    // draw() reads the alpha at source coordinates, so a smaller one would be read beyond its end.
    if (levels && (!alpha || alpha->bitsPerPixel != 8 || !sameSize(*alpha, source))) return false;
    draw(source, hidden, alpha, target, columns, rows);
    return true;
}
} // namespace

int KBLStretchBltTransparent(int, const BITMAPINFOHEADER* info, void* bits, int x1, int y1, int x2, int y2,
                             HIMAGE image, int ownAlpha, HIMAGE alpha, HIMAGE mask, int colorMode, int colorParameter) {
    return kxlExported([&] {
        // Swapped corners select the same rectangle and don't mirror the picture. Span relies on
        // this order.
        if (x1 > x2) std::swap(x1, x2);
        if (y1 > y2) std::swap(y1, y2);
        if (!info || !bits || info->biBitCount != 24 || info->biWidth < 1 || x1 == x2 || y1 == y2) return 0;
        ImageView target = viewOf(*info, bits);
        if (x1 >= target.w || y1 >= target.h || x2 < 0 || y2 < 0) return 0;
        // Has to come before `image` is replaced by its rotated picture, as the mask is rotated by
        // the angle stored in the original. For an opaque image there is no mask, so nothing is
        // drawn and the result is 0.
        const OwnedImage usedMask(mask ? KBLCreateMaskCombine(mask, 0, 0) : KBLGetImageTransparentImage(image));
        const HIMAGE ownLevels = KBLGetImageTransparentImageEx(image);
        if (!alpha && ownAlpha && KBLbpp(ownLevels) == 8) alpha = ownLevels;
        if (KBLGetImageRotateAngle(image)) image = KBLGetImageRotateImage(image);
        // Modes 0 and 1 draw the image itself. For other modes, an empty `ink` makes the code
        // below fall back to the image.
        const OwnedImage ink(
            colorMode > 1 || colorMode < 0 ? KBLCreateImageSeparateColor(image, colorMode, colorParameter) : HIMAGE(0));
        // Declared after the owned images, so that the locks are released before those images are
        // deleted.
        const ReadLock source(ink ? ink.get() : image), hidden(usedMask.get()), levels(alpha);
        if (!source || !hidden || !sameSize(hidden.pixels(), source.pixels())) return 0;
        const Span columns(x1, x2, source.pixels().width, target.w), rows(y1, y2, source.pixels().height, target.h);
        const bool isShown =
            drawShown(source.pixels(), hidden.pixels(), !mask, alpha ? &levels : nullptr, target, columns, rows);
        return int(isShown);
    });
}
