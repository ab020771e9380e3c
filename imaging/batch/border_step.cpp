/*
 * Frames a picture with nested coloured bands, and sets or clears rectangles in one-bit masks.
 * KblConvertAddBorder checks the widths, paints the bands from the outside in so that later fills
 * cover earlier ones, and lets KblConvertAddOverlayImage put the picture inside them. Opacity
 * travels apart from the colours: it is copied into an 8-bit image of the full size and attached
 * at the end.
 */
#include <algorithm>
#include <cstdlib>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/effects/fills.h"

namespace {
// The sides of a rectangle, to loop over them.
constexpr LONG RECT::*sides[] = {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom};

// The area excludes its right and bottom edges, while the fill call takes the last column and row,
// hence the - 1. An empty area is skipped and is no error.
void fill(const OwnedImage& image, const RECT& area, COLORREF color) {
    if (!area.empty() &&
        !KBLFillImageByRGBColor2(image.get(), color, area.left, area.top, area.right - 1, area.bottom - 1))
        throw KxlError::failed;
}

// The frame is opaque: the bytes start at 255, then the picture's levels are copied in from the
// given point. They must fit into the size from there, as nothing is clipped.
OwnedImage opaqueAround(const PixelMemory& opacity, SIZE size, POINT at) {
    const Pixels whole = newPixels(size.cx, size.cy, 8);
    setGreyRamp(*whole);
    std::fill_n(whole->bits, whole->byteCount(), uint8_t(255));
    for (int y = 0; y < opacity.height; ++y)
        std::copy_n(opacity.row(y), opacity.width, whole->row(at.y + y) + at.x);
    return createImage(whole);
}
} // namespace

HIMAGE KblConvertAddBorder(HIMAGE image, RECT total, RECT outer, RECT inner, COLORREF middleColor, COLORREF innerColor,
                           COLORREF outerColor) {
    return kxlExported([&]() -> HIMAGE {
        bool any = false;
        for (const auto side : sides) {
            // Widening before std::abs keeps the lowest LONG from overflowing. A negative total
            // counts like its positive value. With total 10, outer 2 and inner 3, 5 pixels are
            // left for the middle colour.
            const int64_t width = std::abs(int64_t(total.*side));
            if (width > maxSide || outer.*side < 0 || inner.*side < 0 ||
                width < int64_t(outer.*side) + int64_t(inner.*side))
                throw KxlError::badArgument;
            total.*side = LONG(width);
            any |= width > 0;
        }
        if (!any) return KBLCreateImageFrom(image, 0);
        const int width = KBLWidth(image), height = KBLHeight(image);
        if (width == 0) throw KxlError::badArgument;
        OwnedImage framed = createImage(width + total.left + total.right, height + total.top + total.bottom, 24);
        const RECT whole{0, 0, KBLWidth(framed.get()), KBLHeight(framed.get())};
        const RECT picture{total.left, total.top, total.left + width, total.top + height};
        fill(framed, whole, outerColor);
        fill(framed, {outer.left, outer.top, whole.right - outer.right, whole.bottom - outer.bottom}, middleColor);
        fill(framed,
             {picture.left - inner.left, picture.top - inner.top, picture.right + inner.right,
              picture.bottom + inner.bottom},
             innerColor);
        // Position 1 is the top left corner, so the offsets are the picture's own. Its alpha isn't
        // used here: the opacity is attached below, and blending now would apply it twice.
        if (!KblConvertAddOverlayImage(framed.get(), image, 0, 0, picture.left, picture.top, 1, 0, 0))
            throw lastResult();
        if (const Pixels opacity = opacityOf(*ReadLock(image)))
            WriteLock(framed.get())->alphaImage =
                opaqueAround(*opacity, {whole.right, whole.bottom}, {picture.left, picture.top});
        return framed.release();
    });
}

int KblFillRectMask(HIMAGE mask, RECT rect, int value) {
    return kxlExported([&] {
        const WriteLock writing(mask);
        if (!writing || writing->pixels->bitsPerPixel != 1 || rect.left < 0 || rect.top < 0 ||
            rect.right >= writing->pixels->width || rect.bottom >= writing->pixels->height)
            return 0;
        PixelMemory& pixels = writing.pixels();
        for (int y = rect.top; y <= rect.bottom; ++y)
            for (int x = rect.left; x <= rect.right; ++x) {
                uint8_t& byte = pixels.row(y)[x / 8];
                // The leftmost pixel is the highest bit: x = 10 lies in byte 1 with the bit 0x80
                // >> 2 = 0x20.
                const int bit = 0x80 >> x % 8;
                byte = uint8_t(value ? byte | bit : byte & ~bit);
            }
        return 1;
    });
}
