/*
 * Draws, resizes, rotates, frames and shadows 24-bit pictures whose transparency is a separate
 * 8-bit alpha channel. Most functions build a new picture and leave the source as it is;
 * CompositeImage() and sharpenPicture() work in place. Plane gives them one view of the alpha
 * channel, whether the image has it or it had to be converted, and CompositeImage() does the
 * blending for borders, flattening and shadows. Functions that return an OwnedImage report failure
 * by an empty one.
 */
#include "photo_browser/publishing/script/pictures.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/codecs/color_profile.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/publishing/script/geometry.h"

namespace {
constexpr int opaque = 255, over = 0, plus = 5, linear = 1, cubic = 2, areaMean = 3, smoothRim = 16, rimWidth = 2;

SIZE sizeOf(HIMAGE image) { return {KBLWidth(image), KBLHeight(image)}; }
RECT whole(SIZE size) { return {0, 0, size.cx, size.cy}; }
// The drawing functions get rectangles whose right and bottom pixels belong to them: an image of
// 100 x 80 becomes {0, 0, 99, 79}.
RECT inclusive(const RECT& rect) { return {rect.left, rect.top, rect.right - 1, rect.bottom - 1}; }
RECT movedTo(const RECT& rect, int x, int y) { return {x, y, x + rect.right - rect.left, y + rect.bottom - rect.top}; }

// The transparency of an image as an alpha channel: its own, or a converted one.
class Plane {
public:
    // `made` owns the plane only if it was converted. Otherwise the plane belongs to the image,
    // which must then outlive this object.
    explicit Plane(HIMAGE image) {
        int owned = 0;
        plane = KblGetTransparencyAsAlpha(image, owned);
        if (owned) made.reset(plane);
    }
    void make(OwnedImage newPlane) {
        made = std::move(newPlane);
        plane = made.get();
    }
    void attachTo(HIMAGE image) { // does nothing if it is the image's own
        // Ownership passes to the image, so get() stays valid as long as the image keeps the
        // plane, and a second call does nothing.
        if (made) KBLSetImageTransparentEx(image, made.release());
    }
    HIMAGE get() const { return plane; }
    explicit operator bool() const { return plane != 0; }

private:
    HIMAGE plane = 0;
    OwnedImage made;
};

// Positions may be negative: rotatedPicture() uses that to cut off the left and top.
void copyInto(HIMAGE target, HIMAGE source, int x, int y) {
    const RECT part = inclusive(whole(sizeOf(source)));
    IPLTransparentBlt2(source, target, 0, 0, 0, movedTo(part, x, y), part, over);
}

// Always returns a new plane, so the caller may change it or give it away. `alpha` must be between
// 0 and 255, or the bytes would wrap around: 200 at alpha 128 gives 200 * 128 / 255 = 100.
OwnedImage weakened(HIMAGE plane, int alpha) {
    OwnedImage result(KBLCreateImageFrom(plane, 0));
    if (alpha == opaque || !result) return result;
    uint8_t* bytes = KBLGetBits(result.get());
    for (size_t i = 0, count = KBLSizeImage(result.get()); i < count; ++i)
        bytes[i] = uint8_t(bytes[i] * alpha / opaque);
    return result;
}

int toPlane(int value) { return std::clamp(value, 0, opaque); }
} // namespace

// Sizes below 1 give an empty image, so callers can pass computed sizes without checking them
// first.
OwnedImage filledImage(int width, int height, COLORREF color) {
    OwnedImage image(width > 0 && height > 0 ? KBLCreateImageFast(width, height, 24, 0) : HIMAGE(0));
    if (image) IPLImageFillByColor(image.get(), 0, color);
    return image;
}

OwnedImage filledPlane(int width, int height, int value) {
    OwnedImage plane(width > 0 && height > 0 ? KBLCreateImageFast(width, height, 8, 1) : HIMAGE(0));
    if (plane) IPLImageFillByColor(plane.get(), 0, COLORREF(value));
    return plane;
}

OwnedImage copiedPicture(HIMAGE source) {
    OwnedImage copy(KBLCreateImageFrom(source, 0));
    // Replaces another kind of transparency by the converted alpha channel. If the copy has an
    // alpha channel of its own, nothing happens.
    if (copy) Plane(copy.get()).attachTo(copy.get());
    return withProfile(std::move(copy), source);
}

OwnedImage withProfile(OwnedImage picture, HIMAGE source) {
    KblTransferColorProfile(source, picture.get());
    return picture;
}

// Blends the alpha channels first and the colours second, so if the first step fails the target is
// unchanged. Returns false if an image is missing or nothing of `part` lies within the source.
bool CompositeImage(HIMAGE source, HIMAGE target, RECT part, int x, int y, int alpha, int flags) {
    if (!source || !target) return false;
    alpha = toPlane(alpha);
    const SIZE size = sizeOf(source), targetSize = sizeOf(target);
    part = ClampRect(part, whole(size));
    if (part.left >= part.right || part.top >= part.bottom) return false;
    Plane from(source), to(target);
    OwnedImage weight;
    // If only one side has an alpha channel, the other gets an opaque one, so that both can be
    // blended. One made for the target is attached to it at the end, even with GFX_KEEP_ALPHA.
    if (!from && to) {
        from.make(filledPlane(size.cx, size.cy, opaque));
        if (alpha != opaque) weight = filledPlane(size.cx, size.cy, alpha);
    } else if (from && !to) {
        to.make(filledPlane(targetSize.cx, targetSize.cy, opaque));
    }
    // The weight says how strongly each source pixel covers the target: its own alpha times the
    // overall one. If neither side has an alpha channel, a uniform plane does, and full opacity
    // needs none.
    if (!weight && from) weight = weakened(from.get(), alpha);
    if (!weight && alpha != opaque) weight = filledPlane(size.cx, size.cy, alpha);
    // From here on the right and bottom edges are included. A part of 100 x 80 from the corner,
    // drawn at 10, 20, goes to {10, 20, 109, 99}.
    part = inclusive(part);
    const RECT place = movedTo(part, x, y);
    // GFX_OVER_ALPHA passes no weight for the alpha channels; the colours below are weighted all
    // the same.
    if (!(flags & GFX_KEEP_ALPHA) && from && to &&
        !IPLTransparentBlt2(from.get(), to.get(), flags & GFX_OVER_ALPHA ? HIMAGE(0) : weight.get(), 0, 0, place, part,
                            plus))
        return false;
    const bool drawn = IPLTransparentBlt2(source, target, weight.get(), 0, 0, place, part, over);
    to.attachTo(target);
    return drawn;
}

// A palette image can only have pixels that are opaque or transparent. The conversion leaves the
// last index free if there is an alpha channel; pixels with a level up to 127 get that index, and
// those from 128 keep their colour.
OwnedImage paletteImage(HIMAGE source) {
    constexpr int last = 255, mostlyOpaque = 128;
    const Plane alpha(source);
    OwnedImage result =
        convertColors(source, 8, {.dither = Dither::floydSteinberg, .ownPalette = true, .leavesLastFree = bool(alpha)});
    if (!result || !alpha) return result;
    uint8_t* indices = KBLGetBits(result.get());
    const uint8_t* levels = KBLGetBits(alpha.get());
    // Both images have 8 bits and the same size, so one offset means the same pixel in both.
    for (size_t i = 0, count = KBLSizeImage(result.get()); i < count; ++i)
        if (levels[i] < mostlyOpaque) indices[i] = last;
    const KblTransparencyEntry entry{.blue = last, .kind = KblTransparencyEntry::index};
    KBLSetImageTransparentEx(result.get(), 0);
    KBLSetImageTransparent(result.get(), &entry, 1);
    return result;
}

// ---- changes ----------------------------------------------------------------------------------------------------

OwnedImage resizedPicture(HIMAGE source, int width, int height, int flags) {
    const int sampling = flags & GFX_INTERPOLATE ? areaMean : linear;
    OwnedImage result(width > 0 && height > 0 ? KBLCreateImageFast(width, height, 24, 0) : HIMAGE(0));
    if (!result) return {};
    // The alpha channel is resized on its own, with the same sampling as the colours, so that both
    // still match at the edges.
    if (const Plane alpha(source); alpha) {
        OwnedImage plane = filledPlane(width, height, 0);
        if (!IPLResizeAlpha(alpha.get(), plane.get(), width, height, sampling)) return {};
        KBLSetImageTransparentEx(result.get(), plane.release());
    }
    return IPLResize(source, result.get(), width, height, sampling) ? std::move(result) : OwnedImage();
}

// The entries add up to 10,000, so even areas keep their brightness. For 0.5, the corners are -124
// and the sides -539 after truncation, and the middle is 10,000 + 4 * 663 = 12,652. An amount of 0
// changes nothing; the clamp keeps the products within int.
SharpenKernel sharpenKernel(double amount) {
    amount = std::clamp(amount, -1000.0, 1000.0);
    const int corner = int(amount * -249), side = int(amount * -1079);
    const int middle = 10'000 - 4 * (corner + side); // makes the sum exact, since the others are rounded
    return {{{corner, side, corner}, {side, middle, side}, {corner, side, corner}}};
}

void sharpenPicture(HIMAGE image, double amount) {
    const SIZE size = sizeOf(image);
    // The 10'000 is the sum of the kernel's entries; the two have to be changed together.
    KblConvolve3x3(image, image, inclusive(whole(size)), sharpenKernel(amount).rows, 0, 0, 0, 10'000, 1);
}

// The fields of `borders` are widths, not coordinates: 10, 20, 10 and 40 (left, top, right,
// bottom) around 300 x 200 give 320 x 260, with the source at 10, 20. `alpha` applies to the
// background only; the source is drawn at full opacity.
OwnedImage borderedPicture(HIMAGE source, const RECT& borders, COLORREF color, int alpha) {
    const SIZE size = sizeOf(source);
    const int width = borders.left + size.cx + borders.right, height = borders.top + size.cy + borders.bottom;
    OwnedImage result = filledImage(width, height, color);
    if (result && toPlane(alpha) != opaque)
        KBLSetImageTransparentEx(result.get(), filledPlane(width, height, toPlane(alpha)).release());
    CompositeImage(source, result.get(), whole(size), borders.left, borders.top, opaque, GFX_OVER_ALPHA);
    return result;
}

OwnedImage flattenedPicture(HIMAGE source, COLORREF color) {
    const SIZE size = sizeOf(source);
    OwnedImage result = filledImage(size.cx, size.cy, color);
    // GFX_KEEP_ALPHA leaves the new picture opaque, so the source's transparency only decides how
    // much of `color` shows through.
    CompositeImage(source, result.get(), whole(size), 0, 0, opaque, GFX_KEEP_ALPHA);
    return result;
}

// The shift is meant for a canvas without the rim; turnedColors() adapts it.
struct Turn {
    double degrees, dx, dy;
    int sampling;
};

// Rotates the colours. Repeats the picture's edges in a rim around it, so that pixels at its border aren't mixed with
// the background.
static OwnedImage turnedColors(HIMAGE picture, SIZE canvas, const Turn& turn, COLORREF ground) {
    const int width = canvas.cx + 2 * rimWidth, height = canvas.cy + 2 * rimWidth;
    const int x = rimWidth, y = height - KBLHeight(picture) - rimWidth;
    const OwnedImage before = filledImage(width, height, ground);
    // Four copies, moved diagonally by the width of the rim, spread the edge pixels outwards. The
    // copy in the right place has to come last, to cover what they have put inside the picture.
    for (const int dx : {-rimWidth, rimWidth})
        for (const int dy : {-rimWidth, rimWidth})
            copyInto(before.get(), picture, x + dx, y + dy);
    copyInto(before.get(), picture, x, y);
    OwnedImage after = filledImage(width, height, ground);
    double shiftX = turn.dx, shiftY = turn.dy;
    // The rim has moved the picture away from the corner it is turned about, so the shift has to
    // be corrected for that.
    IPLGetRotateShift(rimWidth, rimWidth, turn.degrees, &shiftX, &shiftY);
    return IPLRotate(before.get(), after.get(), turn.degrees, shiftX, shiftY, turn.sampling) ? std::move(after)
                                                                                             : OwnedImage();
}

// Rotates about the bottom left pixel. So the picture is at the bottom of a canvas that is large enough for it before
// and after the rotation.
OwnedImage rotatedPicture(HIMAGE source, double degrees, COLORREF background, int flags) {
    const SIZE size = sizeOf(source);
    const RECT bounds = GetRotatedBounds(degrees, size.cx, size.cy);
    const SIZE turned{std::max(1, bounds.right - bounds.left), std::max(1, bounds.bottom - bounds.top)};
    const SIZE canvas{std::max(size.cx, turned.cx), std::max(size.cy, turned.cy)};
    const int sampling = flags & GFX_INTERPOLATE ? cubic : 0, rim = flags & GFX_SMOOTH_EDGES ? smoothRim : 0;

    const Plane alpha(source);
    const OwnedImage before = filledPlane(canvas.cx, canvas.cy, 0);
    OwnedImage after = filledPlane(canvas.cx, canvas.cy, 0);
    // A copy even if there is an alpha channel, because the threshold below overwrites it and the
    // source must stay as it is.
    const OwnedImage shape =
        alpha ? OwnedImage(KBLCreateImageFrom(alpha.get(), 0)) : filledPlane(size.cx, size.cy, opaque);
    copyInto(before.get(), shape.get(), 0, canvas.cy - size.cy);
    // The smooth rim is asked for only here: the outline comes from the alpha channel, while the
    // colours run on beyond it.
    if (!IPLRotateAlpha(before.get(), after.get(), degrees, -bounds.left, -bounds.top, sampling + rim)) return {};

    // Partly transparent pixels keep their full colour here; the rotated alpha channel makes them transparent again.
    const OwnedImage solid(KBLCreateImageFrom(source, 0));
    IPLThreshold(shape.get(), shape.get(), 1);
    KBLSetImageTransparentEx(solid.get(), KBLCreateImageFrom(shape.get(), 0));
    const OwnedImage colors = turnedColors(flattenedPicture(solid.get(), background).get(), canvas,
                                           {degrees, double(-bounds.left), double(-bounds.top), sampling}, background);
    if (!colors) return {};

    OwnedImage result = filledImage(turned.cx, turned.cy, background), plane = filledPlane(turned.cx, turned.cy, 0);
    // Keeps the bottom left part of the canvas and cuts off the rim. With a canvas height of 200
    // and a result height of 150, y is 150 - 200 - 2 = -52.
    copyInto(result.get(), colors.get(), -rimWidth, turned.cy - canvas.cy - rimWidth);
    copyInto(plane.get(), after.get(), 0, turned.cy - canvas.cy);
    KBLSetImageTransparentEx(result.get(), plane.release());
    return result;
}

// Relative to the picture's top left corner, and large enough for both picture and shadow. For 100
// x 80 with a shift of 5, 5 and a blur of 20, the room is 10 and the bounds are {-5, -5, 115, 95}.
RECT shadowBounds(SIZE size, const ShadowLook& look) {
    const int room = look.blur / 2;
    return {std::min(0, look.dx - room), std::min(0, look.dy - room), std::max(size.cx, size.cx + look.dx + room),
            std::max(size.cy, size.cy + look.dy + room)};
}

// The shadow is an even area of its colour, whose alpha channel is the picture's shape weakened by
// the opacity. With the bounds {-5, -5, 115, 95} and a shift of 5, the shape goes to 10, 10 and
// the picture to 5, 5.
OwnedImage shadowedPicture(HIMAGE source, const ShadowLook& look) {
    const SIZE size = sizeOf(source);
    const RECT bounds = shadowBounds(size, look);
    const int width = bounds.right - bounds.left, height = bounds.bottom - bounds.top;
    const Plane alpha(source);
    const OwnedImage shape =
        alpha ? weakened(alpha.get(), toPlane(look.opacity)) : filledPlane(size.cx, size.cy, toPlane(look.opacity));
    OwnedImage shadow = filledPlane(width, height, 0);
    copyInto(shadow.get(), shape.get(), look.dx - bounds.left, look.dy - bounds.top);
    if (look.blur >= 1) {
        OwnedImage soft = filledPlane(width, height, 0);
        // If blurring fails, the shadow stays sharp.
        if (IPLBlurCenter(shadow.get(), soft.get(), look.blur)) shadow = std::move(soft);
    }
    OwnedImage result = filledImage(width, height, look.color);
    if (!result) return {};
    KBLSetImageTransparentEx(result.get(), shadow.release());
    CompositeImage(source, result.get(), whole(size), -bounds.left, -bounds.top, opaque, 0);
    return result;
}
