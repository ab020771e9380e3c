/*
 * Draws pictures on others with alpha, masks and perspective, and blends two into a new one.
 * Rectangles are drawn by lay(), which clips them, cuts the pictures to matching parts, composites
 * these and stores the target. Shadows get there as a plain picture shaped by an alpha image, and
 * layered warps after being distorted into a temporary picture; a warp without mask or
 * transparency goes straight to the target. Rectangles count from the top, so views are opened
 * with Rows::fromTop, the target before the source.
 */
#include <algorithm>
#include <optional>

#include "imaging/core/errors.h"
#include "imaging/core/image_info.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/compositing.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/snapshot.h"
#include "imaging/effects/transparency.h"
#include "imaging/effects/warp.h"
#include "platform/geometry/plane.h"

namespace {
constexpr int smoothFlag = 16;

// Limits the target rectangle to the picture and adjusts the source rectangle accordingly. Returns false if nothing
// remains.
bool clip(RECT& to, RECT& from, int width, int height) {
    // In a picture 100 wide, a target from -5 to 104 becomes 0 to 99, and its source from 0 to 109
    // becomes 5 to 104. Both lose the same number of pixels because nothing is scaled.
    const int left = std::max(-to.left, 0), top = std::max(-to.top, 0);
    const int right = std::max(to.right - (width - 1), 0), bottom = std::max(to.bottom - (height - 1), 0);
    to = {to.left + left, to.top + top, to.right - right, to.bottom - bottom};
    from = {from.left + left, from.top + top, from.right - right, from.bottom - bottom};
    // The source is tested as well, since one that is smaller than the target may be used up by
    // the same cuts.
    return to.left <= to.right && to.top <= to.bottom && from.left <= from.right && from.top <= from.bottom;
}

// The part of a mask that belongs to a part of the picture.
class Selection {
public:
    // A mask of the source's size is read at the source rectangle, one of another size at the
    // target rectangle. Both must already be clipped, so that the mask starts at the first pixel
    // drawn.
    Selection(HIMAGE mask, SIZE source, const RECT& sourceRect, const RECT& targetRect)
        : lock(mask) {
        if (!mask) return;
        if (!lock || lock.pixels().bitsPerPixel != 1) throw KxlError::badArgument;
        const PixelMemory& bits = lock.pixels();
        place = bits.width == source.cx && bits.height == source.cy ? sourceRect : targetRect;
    }
    // The returned function refers to this object, which must therefore outlive the compositing.
    // Without a mask it is empty.
    std::function<void(int, uint8_t*)> rows() const {
        if (!lock) return {};
        return [this](int y, uint8_t* out) {
            const PixelMemory& bits = lock.pixels();
            const int row = place.top + y;
            // Writes 1 or 0 per pixel, and 0 beyond the right and bottom edges of the mask. Pixel
            // 10 is in byte 1 at bit 0x80 >> 2 = 0x20.
            for (int x = place.left; x <= place.right; ++x)
                *out++ = row < bits.height && x < bits.width && bits.row(row)[x / 8] & 0x80 >> x % 8;
        };
    }

private:
    const ReadLock lock;
    RECT place;
};

// For a source and alpha that are given as views.
void lay(const ImageView& source, const ImageView* sourceAlpha, TargetImage& target, HIMAGE targetAlpha, HIMAGE mask,
         RECT to, RECT from, Operator operation) {
    // A target entirely outside the picture isn't an error: the exported functions still return 1.
    if (!clip(to, from, target.view().w, target.view().h)) return;
    const Selection selection(mask, {source.w, source.h}, from, to);
    const ImageView part = partOf(source, from), place = partOf(target.view(), to);
    std::optional<ImageView> alphaPart, underPart;
    std::optional<TargetImage> under;
    if (sourceAlpha) alphaPart = partOf(*sourceAlpha, from);
    if (targetAlpha) {
        under.emplace(targetAlpha, Rows::fromTop);
        underPart = partOf(under->view(), to);
        if (underPart->channels != 1) throw KxlError::badArgument;
    }
    const Snapshot snapshot(part, place);
    // Limits both parts to the smaller size.
    const int width = std::min(part.w, place.w), height = std::min(part.h, place.h);
    composite({.source = snapshot.view().part(0, 0, width, height),
               .target = place,
               .sourceAlpha = alphaPart ? &*alphaPart : nullptr,
               .targetAlpha = underPart ? &*underPart : nullptr,
               .selection = selection.rows()},
              operation);
    // Needed for images of 1 bit, as the compositing has changed only their expanded copies.
    if (under) under->store();
    target.store();
}

int shadow(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect,
           const RECT* sourceRect) {
    return kxlExported([&] {
        const ReadLock shape(alpha), under(target);
        if (!shape || !under) return 0;
        const int width = shape.pixels().width, height = shape.pixels().height;
        // Has the depth of the target because IPLTransparentBlt2 refuses to mix depths, and the
        // size of the alpha so that one rectangle fits both.
        const OwnedImage plain = createImage(width, height, under.pixels().bitsPerPixel);
        if (!IPLImageFillByColor(plain.get(), 0, color)) return 0;
        return IPLTransparentBlt2(plain.get(), target, alpha, targetAlpha, mask, targetRect,
                                  sourceRect ? *sourceRect : RECT{0, 0, width - 1, height - 1}, 0);
    });
}

// Whether all corners turn in the same direction and none is straight.
bool isConvex(const POINT quad[4]) {
    int left = 0, right = 0;
    for (int i = 0; i < 4; ++i) {
        const POINT a = quad[i], b = quad[(i + 1) % 4], c = quad[(i + 2) % 4];
        // The cross product of two successive edges, whose sign tells the direction of the turn.
        // For (0,0), (10,0), (10,10) it is 10 * 10 - 0 * 0 = 100. It has 64 bits since 50000 *
        // 50000 already exceeds an int.
        const int64_t turn = (int64_t(b.x) - a.x) * (int64_t(c.y) - b.y) - (int64_t(b.y) - a.y) * (int64_t(c.x) - b.x);
        left += turn < 0;
        right += turn > 0;
    }
    // A straight corner counts for neither side, and a quad whose edges cross has two turns each
    // way, so both are rejected.
    return left == 4 || right == 4;
}

RECT boxOf(const POINT quad[4]) {
    const auto [left, right] = std::minmax({quad[0].x, quad[1].x, quad[2].x, quad[3].x});
    const auto [top, bottom] = std::minmax({quad[0].y, quad[1].y, quad[2].y, quad[3].y});
    return {left, top, right, bottom};
}

// Makes the corners relative to a picture that starts at `left` and `top`. They may lie outside
// it: x = -5 with a clipped left of 0 stays -5, so clipping doesn't distort the projection.
Corners cornersFrom(const POINT quad[4], int left, int top) {
    Corners corners;
    for (size_t i = 0; i < 4; ++i)
        corners[i] = {double(quad[i].x) - left, double(quad[i].y) - top};
    return corners;
}

// Distorts the picture and its alpha separately, and then draws them on the target through the mask.
void warpLayered(const SourceImage& source, HIMAGE image, TargetImage& target, HIMAGE mask, const POINT quad[4],
                 Sampling sampling, bool smooth) {
    // clip() trims two rectangles; `same` is only there to satisfy it.
    RECT box = boxOf(quad), same = box;
    if (!clip(box, same, target.view().w, target.view().h)) return;
    const int width = box.right - box.left + 1, height = box.bottom - box.top + 1;
    // A 1-bit source is seen as expanded bytes, so its picture needs 8 bits.
    const Pixels picture = newPixels(width, height, source.depth() == 1 ? 8 : source.depth());
    // Serves as the alpha of the warped picture. An opaque source needs it too, as the quad
    // needn't fill its box.
    const Pixels cover = newPixels(width, height, 8);
    const Projection back = Projection::from(cornersFrom(quad, box.left, box.top), source.view().w, source.view().h);
    warp(source.view(), viewOf(*picture), back, {sampling, smooth ? Edges::full : Edges::hard});

    int owned = 0;
    const HIMAGE own = KblGetTransparencyAsAlpha(image, owned);
    // Holds the alpha only if it has to be deleted here. Declared before the ReadLock, so that the
    // lock is released first.
    const OwnedImage toDelete(owned ? own : HIMAGE(0));
    const ReadLock alpha(own);
    // An alpha that is missing or has another size than the source is replaced by a plane of 255,
    // which makes the whole source opaque.
    const bool fits = alpha && alpha.pixels().width == source.view().w && alpha.pixels().height == source.view().h;
    const Pixels opaque = fits ? nullptr : newPixels(source.view().w, source.view().h, 8);
    if (opaque) std::fill_n(opaque->bits, opaque->byteCount(), 255);
    warp(viewOf(fits ? alpha.pixels() : std::as_const(*opaque)), viewOf(*cover), back,
         {sampling, smooth ? Edges::smooth : Edges::hard});
    const ImageView coverView = viewOf(*cover);
    lay(viewOf(*picture), &coverView, target, 0, mask, box, {0, 0, width - 1, height - 1}, Operator::over);
}
} // namespace

int IPLTransparentBlt(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                      const RECT& targetRect, int operation) {
    const ReadLock reading(source);
    if (!reading) return 0;
    return IPLTransparentBlt2(source, target, sourceAlpha, targetAlpha, mask, targetRect,
                              {0, 0, reading.pixels().width - 1, reading.pixels().height - 1}, operation);
}

int IPLTransparentBlt2(HIMAGE source, HIMAGE target, HIMAGE sourceAlpha, HIMAGE targetAlpha, HIMAGE mask,
                       const RECT& targetRect, const RECT& sourceRect, int operation) {
    return kxlExported([&] {
        TargetImage to(target, Rows::fromTop);
        const SourceImage from(source, Rows::fromTop);
        // The operation is checked here because the cast to Operator below would accept other
        // numbers too.
        if (from.depth() != to.depth() || operation < 0 || operation > 5) return 0;
        std::optional<SourceImage> alpha;
        if (sourceAlpha) alpha.emplace(sourceAlpha, Rows::fromTop);
        if (alpha && alpha->view().channels != 1) return 0;
        const RECT rect = inOrder(sourceRect);
        // lay() checks only what clipping leaves of the rectangle, so an excess that falls outside
        // the target would go unnoticed there.
        partOf(from.view(), rect); // throws if the rectangle exceeds the picture
        lay(from.view(), alpha ? &alpha->view() : nullptr, to, targetAlpha, mask, inOrder(targetRect), rect,
            Operator(operation));
        return 1;
    });
}

int IPLSoftShadow(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask,
                  const RECT& targetRect) {
    return shadow(color, target, alpha, targetAlpha, mask, targetRect, nullptr);
}

int IPLSoftShadow2(COLORREF color, HIMAGE target, HIMAGE alpha, HIMAGE targetAlpha, HIMAGE mask, const RECT& targetRect,
                   const RECT& sourceRect) {
    return shadow(color, target, alpha, targetAlpha, mask, targetRect, &sourceRect);
}

HIMAGE IPLAlphaCompositeC(HIMAGE a, HIMAGE b, int alphaA, int alphaB, int mode) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock first(a), second(b);
        if (!first || !second || mode != 0) return 0;
        // Sizes of 100 x 50 and 80 x 60 lead to 100 x 60, and then both pictures are resampled.
        const int width = std::max(first.pixels().width, second.pixels().width);
        const int height = std::max(first.pixels().height, second.pixels().height);
        const auto sized = [&](const PixelMemory& pixels) {
            Pixels colors = trueColor(pixels);
            if (pixels.width == width && pixels.height == height) return colors;
            Pixels larger = newPixels(width, height, 24);
            resample(viewOf(*colors), viewOf(*larger), Sampling::cubic);
            return larger;
        };
        const Pixels one = sized(first.pixels()), other = sized(second.pixels());
        blend(viewOf(*one), viewOf(*other), viewOf(*one), std::clamp(alphaA, 0, 255), std::clamp(alphaB, 0, 255));
        return createImage(one).release();
    });
}

int IPLWarpPerspectiveQ(HIMAGE source, HIMAGE target, HIMAGE mask, const POINT quad[4], int interpolation) {
    return kxlExported([&] {
        if (!quad || !isConvex(quad)) return 0;
        TargetImage to(target, Rows::fromTop);
        const SourceImage from(source, Rows::fromTop);
        if (from.depth() != to.depth()) return 0;
        if (from.view().w < 3 || from.view().h < 3) { // too small for a perspective distortion
            // Both sides become 9, so the recursive call doesn't enter this branch again.
            const OwnedImage larger = createImage(9, 9, from.depth());
            return IPLResize(source, larger.get(), 9, 9, 2)
                       ? IPLWarpPerspectiveQ(larger.get(), target, mask, quad, interpolation)
                       : 0;
        }
        // 18 means mode 2 with smooth edges; 23 leaves 7, which is limited to 3.
        const Sampling sampling = Sampling(std::clamp(interpolation & ~smoothFlag, 0, 3));
        const bool smooth = interpolation & smoothFlag;
        // A mask or transparency needs the compositing of lay(), which also stores the target.
        // Otherwise the warp writes to the target's view directly, and store() has to follow.
        if (mask || KBLIsImageTransparent(source)) {
            warpLayered(from, source, to, mask, quad, sampling, smooth);
        } else {
            const Snapshot snapshot(from.view(), to.view());
            warp(snapshot.view(), to.view(), Projection::from(cornersFrom(quad, 0, 0), from.view().w, from.view().h),
                 {sampling, smooth ? Edges::smooth : Edges::hard});
            to.store();
        }
        return 1;
    });
}
