/*
 * Carries the transparency of pictures through changes that know nothing about it. alphaOf()
 * fetches the levels as an image of their own, and null stands for an opaque picture throughout.
 * ChangedWithTransparency() applies the change to the colours on white and to the inverted levels
 * separately, then joins both results. Attaching levels with KBLSetImageTransparentEx() hands them
 * over to the picture, so their owner releases them, but only after success; otherwise they are
 * freed here.
 */
#include "interface/transparent_pictures.h"

#include <algorithm>
#include <cmath>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/transforms.h"

namespace {
// The transparency as an image of 8 bits, 255 = opaque.
OwnedImage alphaOf(HIMAGE image) {
    if (!KBLIsImageTransparent(image)) return {};
    int isOwn = 0;
    const HIMAGE alpha = KblGetTransparencyAsAlpha(image, isOwn);
    // If isOwn stays 0, the handle isn't ours to free, so a copy is made for OwnedImage to own.
    return OwnedImage(isOwn ? alpha : KBLCreateImageFrom(alpha, true));
}

// Converts between transparency of 8 bits and greys of 24 bits in which opaque is black: so white areas that a change
// leaves behind become transparent.
OwnedImage inverted(const OwnedImage& from, int bits) {
    const int width = KBLWidth(from.get()), height = KBLHeight(from.get());
    const size_t step = size_t(KBLbpp(from.get())) / 8, nextStep = size_t(bits) / 8;
    OwnedImage to(KBLCreateImageFast(width, height, bits, 1));
    if (!to) return to;
    for (int y = 0; y < height; ++y) {
        const uint8_t* in = KBLGetBits(from.get()) + size_t(y) * size_t(KBLGetScanBytes(from.get()));
        uint8_t* out = KBLGetBits(to.get()) + size_t(y) * size_t(KBLGetScanBytes(to.get()));
        // Just the first byte of each source pixel is read, which is enough for greys. Level 255
        // becomes black in three bytes, and on the way back white becomes level 0.
        for (int x = 0; x < width; ++x, in += step, out += nextStep)
            for (size_t i = 0; i < nextStep; ++i)
                out[i] = uint8_t(255 - *in);
    }
    return to;
}

// Reverses the effect of drawing on white.
void takeWhiteAway(const OwnedImage& colors, const OwnedImage& alpha) {
    // Example: the value 100 at level 128 gives 177 on white. Here (255 - 177) * 255 + 64 = 19954,
    // divided by 128 is 155, and 255 - 155 is 100 again. Level 0 would divide by zero and level
    // 255 has no white in it, so both are skipped. The maximum with 0 catches quotients above 255,
    // which arise when colours and levels were rounded separately. The colours must have 24 bits
    // and at least the size of the levels.
    for (int y = 0; y < KBLHeight(alpha.get()); ++y) {
        uint8_t* pixel = KBLGetBits(colors.get()) + size_t(y) * size_t(KBLGetScanBytes(colors.get()));
        const uint8_t* level = KBLGetBits(alpha.get()) + size_t(y) * size_t(KBLGetScanBytes(alpha.get()));
        for (int x = 0; x < KBLWidth(alpha.get()); ++x, ++level, pixel += 3)
            for (int i = 0; i < 3 && *level > 0 && *level < 255; ++i)
                pixel[i] = uint8_t(std::max(255 - ((255 - pixel[i]) * 255 + *level / 2) / *level, 0));
    }
}

OwnedImage withAlpha(OwnedImage image, OwnedImage alpha) {
    if (!KBLSetImageTransparentEx(image.get(), alpha.get())) return {};
    alpha.release();
    return image;
}
} // namespace

OwnedImage OverWhite(HIMAGE image) {
    const OwnedImage alpha = alphaOf(image);
    if (!alpha) return {};
    const int width = KBLWidth(image), height = KBLHeight(image);
    const OwnedImage colors(KBLbpp(image) >= 24 ? KBLCreateImageFrom(image, true) : KblMakeTrueColor(image));
    OwnedImage canvas(KBLCreateImageFast(width, height, 24, 0));
    KBLFillImageByRGBColor(canvas.get(), RGB(255, 255, 255));
    if (!IPLTransparentBlt(colors.get(), canvas.get(), alpha.get(), 0, 0, {0, 0, width - 1, height - 1}, 0)) return {};
    return canvas;
}

OwnedImage InTrueColors(HIMAGE image) {
    OwnedImage transparent(KblCreateForEffects(image));
    if (transparent) return transparent;
    return OwnedImage(KBLbpp(image) == 24 ? KBLCreateImageFrom(image, true) : KblMakeTrueColor(image));
}

// Transparent pixels may have any colour, which would become visible where the change blends neighbouring pixels. So
// the picture is drawn on white first.
OwnedImage ChangedWithTransparency(HIMAGE image, const std::function<OwnedImage(HIMAGE)>& change) {
    const OwnedImage alpha = alphaOf(image);
    if (!alpha) return change(image);
    // The change runs twice and must treat both images alike, as moving or turning pixels does;
    // one that alters brightness would alter the transparency too. It has to return 24 bits in the
    // same size both times. The images passed in are temporary, so it must not keep their handles.
    OwnedImage result = change(OverWhite(image).get()), mask = change(inverted(alpha, 24).get());
    if (mask) mask = inverted(mask, 8);
    if (!result || !mask) return {};
    takeWhiteAway(result, mask);
    return withAlpha(std::move(result), std::move(mask));
}

OwnedImage TurnedPage(HIMAGE image, int code) {
    OwnedImage copy(KBLCreateImageFrom(image, false));
    KblTransferExifData(image, copy.get());
    const HIMAGE turned = code ? KblTransformHIMAGE(copy.get(), code, 0) : copy.get();
    // The same handle comes back if nothing was turned or the transformation worked in place.
    // Resetting to it would free the picture that is about to be returned.
    if (turned != copy.get()) copy.reset(turned);
    return copy;
}

OwnedImage TurnedWithTransparency(HIMAGE image, double degrees, EmptyCorners corners) {
    const auto turned = [&](HIMAGE each) {
        // Colours and levels come here with the same size and angle, so the cropped results match
        // as well.
        OwnedImage whole(KBLRotateImageEx(each, degrees));
        if (!whole || corners == EmptyCorners::Keep) return whole;
        return OwnedImage(KblAutoCropRotatedImage(whole.get(), degrees, KBLWidth(each), KBLHeight(each)));
    };
    if (std::fmod(degrees, 90) != 0) return ChangedWithTransparency(image, turned);
    // Quarter turns don't blend pixels, so the original colours are kept.
    static constexpr int codes[] = {0, 3, 4, 5};
    // The remainder of a negative number is negative in C++, hence the + 4: -90 degrees give -1,
    // then 3, and 450 degrees give 5, then 1. There are no empty corners to cut after quarter
    // turns.
    return TurnedPage(image, codes[(int(degrees / 90) % 4 + 4) % 4]);
}

void TakeTransparencyOfPart(HIMAGE image, const RECT& place, HIMAGE part) {
    const OwnedImage before = alphaOf(image), own = alphaOf(part);
    if (!before) return;
    OwnedImage alpha(KBLCreateImageFrom(before.get(), false));
    // Takes y from the top, while the bottom row comes first in memory: in an image of 4 rows, y =
    // 1 is the third row stored.
    const auto levelAt = [](const OwnedImage& levels, int x, int y) {
        return KBLGetBits(levels.get()) +
               size_t(KBLHeight(levels.get()) - 1 - y) * size_t(KBLGetScanBytes(levels.get())) + x;
    };
    // The place must lie inside the image, as nothing is clipped here. If it is 4 wide and the
    // part 2, its columns read 0, 0, 1, 1 of the part. An opaque part makes its place opaque.
    for (int y = place.top; y < place.bottom; ++y)
        for (int x = place.left; x < place.right; ++x) // the part may have another size than its place
            *levelAt(alpha, x, y) = own ? *levelAt(own, (x - place.left) * KBLWidth(part) / place.width(),
                                                   (y - place.top) * KBLHeight(part) / place.height())
                                        : uint8_t(255);
    KBLSetImageTransparent(image, nullptr, 0);
    if (KBLSetImageTransparentEx(image, alpha.get())) alpha.release();
}

void KeepTransparency(HIMAGE from, HIMAGE to) {
    // A target with transparency of its own leaves alpha null, so the next line returns without
    // touching it.
    OwnedImage alpha = KBLIsImageTransparent(to) ? OwnedImage() : alphaOf(from);
    if (!alpha || KBLWidth(from) != KBLWidth(to) || KBLHeight(from) != KBLHeight(to)) return;
    alpha = OwnedImage(KBLCreateImageFrom(alpha.get(), false));
    if (KBLSetImageTransparentEx(to, alpha.get())) alpha.release();
}
