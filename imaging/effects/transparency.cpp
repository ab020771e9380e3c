/*
 * Manages what hides pixels of an image: the list of entries, the mask made from this list or set
 * by the caller, and a separate alpha. Changing the list deletes the mask, and the next request
 * for the effective mask builds it again while the image is locked only for reading, which is why
 * `maskMaking` exists. The functions at the end turn these sources into a single opacity picture,
 * prepare an image for effects with it, and whiten the hidden pixels afterwards.
 */
#include "imaging/effects/transparency.h"

#include <algorithm>
#include <mutex>

#include "imaging/core/errors.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/effects/mask_tools.h"
#include "imaging/effects/rotation.h"

namespace {
// Threads that read an image create its mask when they need it. A read lock doesn't protect against several of them
// doing this at once.
std::mutex maskMaking;

// Returns the mask in the image's slot, after filling an empty slot from the entries. A mask that
// is already there wins over the entries, and with neither the result is 0. The handle still
// belongs to the image.
HIMAGE madeMask(const KblImageRecord& image) {
    std::lock_guard guard(maskMaking);
    // The guard has to be held before this slot is examined. Otherwise two threads could both find
    // it empty, and the second one would replace the mask that the first has already returned.
    OwnedImage& mask = const_cast<KblImageRecord&>(image).maskImage;
    if (!mask && image.transparencyCount > 0)
        mask = createImage(maskOf(*image.pixels, {image.transparency.data(), size_t(image.transparencyCount)}));
    return mask.get();
}

int depthOf(HIMAGE mask) {
    const ReadLock reading(mask);
    return reading ? reading.pixels().bitsPerPixel : 0;
}

int setMask(HIMAGE image, OwnedImage KblImageRecord::*slot, HIMAGE mask) {
    return kxlExported([&] {
        // Read before the image is locked for writing, so that the two locks are never held
        // together. If mask and image are the same, they would lock one image twice.
        const int depth = depthOf(mask);
        const WriteLock writing(image);
        if (!writing) return 0;
        const bool fits = (depth == 1 || depth == 8) && mask != image;
        // A mask that is already in the slot stays untouched, because resetting the slot to its
        // own handle could delete it. An unsuitable mask isn't taken over, but the slot is emptied
        // all the same.
        if (!fits || ((*writing).*slot).get() != mask) ((*writing).*slot).reset(fits ? mask : HIMAGE(0));
        return int(fits);
    });
}
} // namespace

int KBLIsImageTransparent(HIMAGE image) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        // Another thread may be filling maskImage in madeMask() with only a read lock, so the read
        // lock above isn't enough here.
        std::lock_guard guard(maskMaking);
        return int(reading->transparencyCount > 0 || reading->maskImage || reading->alphaImage ||
                   reading->rotateAngle != 0);
    });
}

const KblTransparencyEntry* KBLGetImageTransparentData(HIMAGE image, int* count) {
    return kxlExported([&]() -> const KblTransparencyEntry* {
        const ReadLock reading(image);
        const int own = reading ? reading->transparencyCount : 0;
        if (count) *count = own;
        // Points into the image's record, so it must not be used after the image is deleted, and a
        // later KBLSetImageTransparent() overwrites the entries behind it.
        return own > 0 ? reading->transparency.data() : nullptr;
    });
}

int KBLSetImageTransparent(HIMAGE image, const KblTransparencyEntry* entries, int count) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing || count < 0) return 0;
        // With 12 entries, the first 10 are kept and the call still succeeds. A null list counts
        // as empty, whereas a negative count has already been refused without any change.
        const int kept = entries ? std::min(count, int(writing->transparency.size())) : 0;
        std::array<KblTransparencyEntry, 10> wanted;
        std::copy_n(entries, kept, wanted.begin()); // copied first, since `entries` may belong to the image
        // Without this, madeMask() would go on returning the mask of the old entries. A mask set
        // by KBLSetImageTransparentMask() goes too, as it uses the same slot.
        writing->maskImage.reset();
        writing->transparency = wanted;
        writing->transparencyCount = kept;
        return 1;
    });
}

HIMAGE KBLGetImageTransparentImage(HIMAGE image) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading) return 0;
        const HIMAGE made = madeMask(*reading), own = reading->alphaImage.get();
        const int angle = reading->rotateAngle;
        if (angle == 0) return KBLCreateMaskCombine(made, own, 0);
        // The stored masks have the size of the unrotated image, so each is rotated before they
        // are combined. The third mask is derived from the image and its angle.
        return KBLCreateMaskCombine(KBLGetImageRotateImageMask(made, angle), KBLGetImageRotateImageMask(own, angle),
                                    KBLGetImageRotateImageMask(image, angle));
    });
}

int KBLSetImageTransparentMask(HIMAGE image, HIMAGE mask) { return setMask(image, &KblImageRecord::maskImage, mask); }
int KBLSetImageTransparentEx(HIMAGE image, HIMAGE mask) { return setMask(image, &KblImageRecord::alphaImage, mask); }

HIMAGE KBLGetImageTransparentImageEx(HIMAGE image) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        return reading ? reading->alphaImage.get() : HIMAGE(0);
    });
}

HIMAGE KblGetTransparencyAsAlpha(HIMAGE image, int& ownedByCaller) {
    // Set outside the exported block, so that the value is defined on every path that returns 0.
    ownedByCaller = 0;
    return kxlExported([&]() -> HIMAGE {
        const HIMAGE own = KBLGetImageTransparentImageEx(image);
        // Handed out without a copy. This is the one path where ownedByCaller stays 0.
        if (own && depthOf(own) == 8) return own;
        OwnedImage mask(own ? KBLCreateMaskCombine(own, 0, 0) : KBLGetImageTransparentImage(image));
        const ReadLock reading(mask.get());
        if (!reading) return 0;
        OwnedImage alpha;
        if (reading.pixels().bitsPerPixel == 8) {
            alpha = createImage(sharedPixels(reading));
        } else {
            const PixelMemory& bits = reading.pixels();
            const Pixels levels = newPixels(bits.width, bits.height, 8);
            setGreyRamp(*levels);
            for (int y = 0; y < bits.height; ++y)
                alphaRow(bits, y, levels->row(y));
            alpha = createImage(levels);
        }
        ownedByCaller = 1;
        return alpha.release();
    });
}

HIMAGE KblCreateForEffects(HIMAGE image) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        const Pixels opacity = reading ? opacityOf(*reading) : nullptr;
        if (!opacity) return 0;
        OwnedImage result = createImage(visibleColors(*reading));
        // The write lock is a temporary that ends with this statement, so the result is unlocked
        // again when the transfer functions get its handle.
        WriteLock(result.get())->alphaImage = createImage(opacity);
        KblTransferFormatData(image, result.get());
        KblTransferExifData(image, result.get());
        return result.release();
    });
}

int KblWhitenHidden(HIMAGE image) {
    return kxlExported([&] {
        const WriteLock writing(image);
        // Only 24 bits are accepted, since the loop below writes three bytes per pixel. Pixels
        // that are partly visible keep their colour; only an opacity of exactly 0 is whitened.
        const Pixels opacity = writing && writing->pixels->bitsPerPixel == 24 ? opacityOf(*writing) : nullptr;
        if (!opacity) return 0;
        PixelMemory& pixels = writing.pixels();
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x)
                if (opacity->row(y)[x] == 0) std::fill_n(pixels.row(y) + 3 * x, 3, uint8_t(255));
        return 1;
    });
}
