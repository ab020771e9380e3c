/*
 * Lets picture objects be mirrored and hit, and sends translucent played pictures to a conversion
 * as bitmaps. A mirroring is expressed as a Flip, found from the mirror line or by comparing two
 * frames, and flipped() reorders the corners to match. SendTranslucent() plays the picture into
 * pixels, imageOf() makes an image with a mask of them, and the record refers to that image by its
 * style number.
 */
#include "v3_engine/objects/picture_shape.h"

#include "common/drawing/files.h"
#include "drawing/objects/style_transport.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/transparency.h"
#include "platform/geometry/plane.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/painting/played_picture.h"

void CV3PictureShape::Mirror(POINT a, POINT b, const CV3Place* undo) {
    if (flipBetween(a, b) != Flip::none) CV3BoxShape::Mirror(a, b, undo);
}

Flip flipBetween(POINT a, POINT b) {
    // Equal if the points coincide, which gives no line at all, or differ in both directions.
    if ((a.x == b.x) == (a.y == b.y)) return Flip::none;
    return a.x == b.x ? Flip::leftRight : Flip::upDown;
}

Flip flipBetween(const Frame& from, const Frame& to) {
    // A side is reversed if the dot product of its old and new directions is negative, whatever
    // the frame's angle: {10, 0} to {-10, 0} gives -100.
    const auto turns = [&](size_t end) {
        const double x = double(from[end].x) - from[0].x, y = double(from[end].y) - from[0].y;
        return x * (double(to[end].x) - to[0].x) + y * (double(to[end].y) - to[0].y) < 0;
    };
    // Relies on the order of Flip: 1 is leftRight, 2 is upDown, and their sum 3 is both.
    return Flip(int(turns(1)) + 2 * int(turns(3)));
}

Frame flipped(const Frame& frame, Flip flip) {
    switch (flip) {
    case Flip::leftRight: return {frame[1], frame[0], frame[3], frame[2]};
    case Flip::upDown: return {frame[3], frame[2], frame[1], frame[0]};
    case Flip::both: return {frame[2], frame[3], frame[0], frame[1]};
    case Flip::none: break;
    }
    return frame;
}

V3Hit CV3PictureShape::HitTest(const V3Pointer& pointer) const {
    const Frame& f = GetCorners();
    return IsInside4P(f[0], f[1], f[2], f[3], pointer.point) ? V3Hit::inside : V3Hit::nothing;
}

OwnedImage imageOf(const Pixels& pixels, bool hasAlpha) {
    OwnedImage image(KBLCreateImageAttach(bitmapFromPixels(pixels)));
    if (!image || !hasAlpha) return image;
    const Pixels alpha = createPixels({pixels->width, pixels->height, 8});
    if (!alpha) return {};
    // A grey ramp, so that the alpha bytes copied below as indexes are also the brightness of the
    // mask.
    for (size_t i = 0; i < alpha->colors.size(); ++i)
        alpha->colors[i] = {BYTE(i), BYTE(i), BYTE(i)};
    for (int y = 0; y < alpha->height; ++y)
        for (int x = 0; x < alpha->width; ++x)
            alpha->row(y)[x] = pixels->row(y)[4 * x + 3];
    OwnedImage mask(KBLCreateImageAttach(bitmapFromPixels(alpha)));
    // On success the image owns the mask, which would otherwise be freed twice.
    if (KBLSetImageTransparentEx(image.get(), mask.get())) mask.release();
    return image;
}

bool CV3PictureShape::SendTranslucent(V3Conversion& to,
                                      const std::function<void(HDC dc, const RECT& pixels)>& play) const {
    const int32_t transparency = to.SendTransparency(*this);
    if (transparency < 0) return false;
    constexpr double unitsPerPixel = 25400 / 300.0;
    const auto pixels = [](LONG from, LONG end) { return cutHalf((double(end) - from) / unitsPerPixel); };
    const Frame& frame = GetCorners();
    const PlayedPicture played({0, 0, pixels(frame[0].x, frame[2].x), pixels(frame[0].y, frame[2].y)}, play);
    const Pixels picture = played ? played.withAlpha() : nullptr;
    const OwnedImage image = picture ? imageOf(picture, true) : OwnedImage();
    int32_t bitmap = -1;
    if (image) styleTransportBitmap(&bitmap, &to.file, to.target, 0, image.get());
    // Still -1 if playing the picture, making the image or storing it failed.
    if (bitmap < 0) return false;
    const ObjectFrame upright = to.Place(frameOf(boxBetween(frame[0], frame[2])));
    const StyleReference styles[] = {{transparency, transparencyRole}, {bitmap, bitmapRole}};
    return to.Put(makeShapeRecord(recordBitmap, upright, BitmapBody(), styles));
}
