#include "interface/transparent_pictures.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"

namespace {
// 8 bits, 255 = opaque.
OwnedImage alphaOf(HIMAGE image) {
    if (!KBLIsImageTransparent(image)) return {};
    int isOwn = 0;
    const HIMAGE alpha = KblGetTransparencyAsAlpha(image, isOwn);
    return OwnedImage(isOwn ? alpha : KBLCreateImageFrom(alpha, true));
}

// Between levels of 8 bits and greys of 24, black being opaque: so the white that changes leave behind is clear.
OwnedImage inverted(const OwnedImage& from, int bits) {
    const int width = KBLWidth(from.get()), height = KBLHeight(from.get());
    const size_t step = size_t(KBLbpp(from.get())) / 8, nextStep = size_t(bits) / 8;
    OwnedImage to(KBLCreateImageFast(width, height, bits, 1));
    if (!to) return to;
    for (int y = 0; y < height; ++y) {
        const uint8_t* in = KBLGetBits(from.get()) + size_t(y) * size_t(KBLGetScanBytes(from.get()));
        uint8_t* out = KBLGetBits(to.get()) + size_t(y) * size_t(KBLGetScanBytes(to.get()));
        for (int x = 0; x < width; ++x, in += step, out += nextStep)
            for (size_t i = 0; i < nextStep; ++i)
                out[i] = uint8_t(255 - *in);
    }
    return to;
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
    if (KBLbpp(image) == 24) return OwnedImage(KBLCreateImageFrom(image, true));
    OwnedImage colored(KblMakeTrueColor(image));
    if (colored) KeepTransparency(image, colored.get());
    return colored;
}

OwnedImage ChangedWithTransparency(HIMAGE image, const std::function<OwnedImage(HIMAGE)>& change) {
    OwnedImage result = change(image);
    const OwnedImage alpha = result ? alphaOf(image) : OwnedImage();
    if (!alpha) return result;
    OwnedImage mask = change(inverted(alpha, 24).get());
    if (mask) mask = inverted(mask, 8);
    if (!mask || !KBLSetImageTransparentEx(result.get(), mask.get())) return {};
    mask.release();
    return result;
}

void KeepTransparency(HIMAGE from, HIMAGE to) {
    OwnedImage alpha = KBLIsImageTransparent(to) ? OwnedImage() : alphaOf(from);
    if (!alpha || KBLWidth(from) != KBLWidth(to) || KBLHeight(from) != KBLHeight(to)) return;
    alpha = OwnedImage(KBLCreateImageFrom(alpha.get(), false));
    if (KBLSetImageTransparentEx(to, alpha.get())) alpha.release();
}
