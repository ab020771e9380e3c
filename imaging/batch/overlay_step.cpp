/*
 * Lays one image over a 24-bit base, optionally turned, shrunk and with opacity.
 * KblConvertAddOverlayImage works on its own picture and alpha image, which go through the same
 * turning and shrinking so that they keep matching. Then it finds the position, blends into the
 * base and, if the base had transparency, gives it an updated alpha image. The base itself is
 * changed; there is no separate result.
 */
#include <algorithm>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/masks.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/rotation.h"
#include "imaging/effects/transparency.h"

namespace {
SIZE sizeOf(const OwnedImage& image) { return {KBLWidth(image.get()), KBLHeight(image.get())}; }

OwnedImage checked(HIMAGE image) {
    if (!image) throw KxlError::failed;
    return OwnedImage(image);
}

OwnedImage copyOf(HIMAGE image) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    return createImage(sharedPixels(reading));
}

struct Overlay {
    OwnedImage picture, alpha; // copies, which may be changed
};

Pixels colorsOf(const ReadLock& overlay, bool isTransparent) {
    if (isTransparent) return visibleColors(*overlay); // scaling would mix in hidden colours
    return overlay.pixels().bitsPerPixel == 24 ? sharedPixels(overlay) : trueColor(overlay.pixels());
}

// Multiplies the overlay's own transparency by the given opacity if there are both, or returns a
// copy of the one that exists. An empty result means that there are no levels at all.
OwnedImage alphaOf(HIMAGE overlay, bool useOwn, HIMAGE opacity) {
    OwnedImage alpha;
    int owned = 0;
    if (const HIMAGE own = useOwn ? KblGetTransparencyAsAlpha(overlay, owned) : HIMAGE(0)) {
        // The call above reports through its second argument whether the caller must delete the
        // image. If so, this does it once the copy is made; otherwise it stays empty and the image
        // is left alone.
        const OwnedImage toDelete(owned ? own : HIMAGE(0));
        alpha = copyOf(own);
    }
    if (!opacity) return alpha;
    if (!alpha) return copyOf(opacity);
    if (!IPLMultiply(alpha.get(), opacity, alpha.get())) throw KxlError::failed;
    return alpha;
}

// Other numbers than 1 to 3 leave the image as it is, so 5 doesn't turn it like 1. An empty alpha
// image stays empty.
void turn(OwnedImage& image, unsigned quarters) {
    if (image && quarters >= 1 && quarters <= 3)
        image = checked(KBLRotateImage(image.get(), int(quarters) * 90, 0, nullptr));
}

void shrink(OwnedImage& image, SIZE box, bool levels) {
    if (!image) return;
    uint32_t width = uint32_t(box.cx), height = uint32_t(box.cy);
    constexpr unsigned areaMean = 3;
    // The first call has no target. Width and height start as the box, and the new image is
    // created from them only after this call.
    if (!KblConvertResize(image.get(), 0, width, height, resizeToBox, areaMean, 0, levels)) throw lastResult();
    OwnedImage smaller = createImage(width, height, levels ? 8 : 24);
    if (!KblConvertResize(image.get(), smaller.get(), width, height, resizeToBox, areaMean, 0, levels))
        throw lastResult();
    image = std::move(smaller);
}

// Positions 9 to 12 repeat 2, 5, 7 and 8, and numbers past the table mean the centre. The spare
// room is negative if the overlay is larger than the base: with widths 130 and 100, the middle is
// at -15, and 15 pixels stick out on both sides.
POINT placeOf(SIZE base, SIZE overlay, unsigned position) {
    enum Place { start, middle, end };
    struct Places {
        Place x, y;
    };
    constexpr Places places[] = {{middle, middle}, {start, start},  {middle, start}, {end, start},  {start, end},
                                 {middle, end},    {end, end},      {start, middle}, {end, middle}, {middle, start},
                                 {middle, end},    {start, middle}, {end, middle}};
    const Places place = position < std::size(places) ? places[position] : places[0];
    const auto along = [](Place place, int spare) { return place == start ? 0 : place == middle ? spare / 2 : spare; };
    return {along(place.x, base.cx - overlay.cx), along(place.y, base.cy - overlay.cy)};
}
} // namespace

int KblConvertAddOverlayImage(HIMAGE base, HIMAGE overlay, int useOverlayAlpha, HIMAGE opacity, int x, int y,
                              unsigned position, unsigned rotation, int shrinkToFit) {
    return kxlExported([&] {
        Overlay own;
        {
            const ReadLock reading(overlay), levels(opacity);
            // The opacity must have the size that the overlay has before turning, because both are
            // turned later.
            const bool fits = !opacity || (levels && levels.pixels().bitsPerPixel == 8 && reading &&
                                           levels.pixels().width == reading.pixels().width &&
                                           levels.pixels().height == reading.pixels().height);
            if (!reading || KBLbpp(base) != 24 || !fits) throw KxlError::badArgument;
            own.picture = createImage(colorsOf(reading, useOverlayAlpha && KBLIsImageTransparent(overlay)));
        }
        own.alpha = alphaOf(overlay, useOverlayAlpha != 0, opacity);
        turn(own.picture, rotation);
        turn(own.alpha, rotation);
        const SIZE whole{KBLWidth(base), KBLHeight(base)};
        SIZE size = sizeOf(own.picture);
        if (shrinkToFit && (size.cx > whole.cx || size.cy > whole.cy)) {
            shrink(own.picture, whole, false);
            shrink(own.alpha, whole, true);
            size = sizeOf(own.picture);
        }
        POINT at = placeOf(whole, size, position);
        // The caller's offsets may be close to the limits of int, so the sums need 64 bits. Once
        // the overlay is known to touch the base, they fit into int again.
        const int64_t left = int64_t(at.x) + x, top = int64_t(at.y) + y;
        // Completely outside the picture.
        if (left >= whole.cx || top >= whole.cy || left + size.cx <= 0 || top + size.cy <= 0) return 1;
        at = {int(left), int(top)};
        OwnedImage ground = alphaOf(base, true, 0); // where the base is transparent, the overlay keeps its opacity
        // The rectangles include their last column and row: an overlay 30 pixels wide at 10 covers
        // 10 to 39.
        if (!IPLTransparentBlt2(own.picture.get(), base, own.alpha.get(), ground.get(), 0,
                                {at.x, at.y, at.x + size.cx - 1, at.y + size.cy - 1}, {0, 0, size.cx - 1, size.cy - 1},
                                0))
            throw KxlError::failed;
        if (!ground) return 1;
        KBLSetImageTransparent(base, nullptr, 0); // the overlay may contain a colour that was transparent in the base
        // The base takes over the alpha image only if this succeeds, so only then must it be
        // released here.
        if (KBLSetImageTransparentEx(base, ground.get())) ground.release();
        return 1;
    });
}
