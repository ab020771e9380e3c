/*
 * Rotates images and keeps a rotated copy with its mask inside images that have a display angle.
 * Whole degrees go through turned(), which keeps the depth; fractions go through turnedSmoothly(),
 * which draws on a white 24-bit canvas. The copy is created at the first request, outside the
 * locks, and stored under a write lock if the angle is still the same. Setting an angle discards
 * the copy and the masks made for the previous one.
 */
#include "imaging/effects/rotation.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/transparency.h"
#include "imaging/effects/turning.h"
#include "imaging/effects/warp.h"

namespace {
constexpr RGBQUAD whiteCorner{255, 255, 255, 0};

bool turnable(int bits) { return bits == 1 || bits == 4 || bits == 8 || bits == 24; }

OwnedImage turned(HIMAGE image, int degrees, int background, KblYield progress = nullptr) {
    const ReadLock reading(image);
    if (!reading || !turnable(reading.pixels().bitsPerPixel)) return {};
    // The remainder keeps its sign, so -90 stays -90 and is passed on as -1 quarter turns.
    degrees %= 360;
    return createImage(degrees % 90 == 0 ? turnedByQuarters(reading.pixels(), degrees / 90, progress)
                                         : turnedByDegrees(reading.pixels(), degrees, background, progress));
}

// Rotates the picture on a white background of the smallest size that contains it.
Pixels turnedSmoothly(const PixelMemory& source, double degrees) {
    const double angle = degrees * std::numbers::pi / 180, sine = std::sin(angle), cosine = std::cos(angle);
    const double w = source.width, h = source.height;
    // The values below are twice the corner coordinates, rounded and then halved. For 100x60 at 30
    // degrees, the horizontal corners are 21, 108, 78 and -8, so the canvas is 116 wide.
    const auto half = [](double value) { return int(value + 0.5) / 2; };
    const auto across = std::minmax({half(w - w * cosine + h * sine), half(w + w * cosine + h * sine),
                                     half(w + w * cosine - h * sine), half(w - w * cosine - h * sine)});
    const auto down = std::minmax({half(h - h * cosine - w * sine), half(h - h * cosine + w * sine),
                                   half(h + h * cosine + w * sine), half(h + h * cosine - w * sine)});
    // Rounding could leave a very thin picture without any width or height, so each side has at
    // least one pixel.
    const Pixels canvas =
        newPixels(std::max(1, across.second - across.first), std::max(1, down.second - down.first), 24);
    std::memset(canvas->bits, 255, canvas->byteCount());
    const double x = (canvas->width - 1) / 2.0, y = (canvas->height - 1) / 2.0;
    // The projection leads from canvas pixels back to source pixels. Its offsets are chosen so
    // that the centre of the canvas, x and y, falls on the centre of the source. Pixel centres
    // have whole coordinates, hence w - 1 and h - 1.
    warp(viewOf(source), viewOf(*canvas),
         Projection::affine(cosine, sine, (w - 1) / 2 - cosine * x - sine * y, -sine, cosine,
                            (h - 1) / 2 + sine * x - cosine * y),
         {Sampling::cubic, Edges::smooth});
    return canvas;
}
} // namespace

HIMAGE KBLRotateImage(HIMAGE image, int degrees, int whiteBackground, KblYield progress) {
    return kxlExported([&]() -> HIMAGE {
        // Full turns are plain copies, also for depths that turned() refuses, such as 32 bits.
        if (degrees % 360 == 0) return KBLCreateImageFrom(image, 0);
        int background = 255;
        // The lock ends with this statement, before turned() takes its own.
        if (const ReadLock reading(image); reading && whiteBackground && !reading.pixels().colors.empty())
            background = int(nearestColor(reading.pixels().colors, whiteCorner));
        return turned(image, degrees, background, progress).release();
    });
}

HIMAGE KBLRotateImageEx(HIMAGE image, double degrees) {
    return kxlExported([&]() -> HIMAGE {
        // The remainder of an infinite angle or NaN is NaN, which can't be converted to int.
        if (!std::isfinite(degrees)) return 0;
        // Reducing the angle first keeps large values within int: 3600000090.0 becomes 90.
        if (std::fmod(degrees, 90) == 0) return KBLRotateImage(image, int(std::fmod(degrees, 360)), 0, nullptr);
        const ReadLock reading(image);
        if (!reading) return 0;
        const bool plain = reading.pixels().bitsPerPixel == 24;
        // The converted picture is a temporary that lives until the end of this statement, long
        // enough for the rotation.
        return createImage(turnedSmoothly(plain ? reading.pixels() : *trueColor(reading.pixels()), degrees)).release();
    });
}

int KBLGetImageRotateAngle(HIMAGE image) {
    return kxlExported([&] {
        const ReadLock reading(image);
        return reading ? reading->rotateAngle : 0;
    });
}

int KBLSetImageRotateAngle(HIMAGE image, int degrees) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (!writing) return 0;
        writing->rotateAngle = degrees % 360;
        // Destroys the copy, so handles from KBLGetImageRotateImage() must not be used after a
        // change of the angle.
        writing->rotatedImage.reset();
        for (const OwnedImage* mask : {&writing->maskImage, &writing->alphaImage})
            if (*mask) KBLSetImageTransparentEx(mask->get(), 0); // removes the mask for the previous angle
        return 1;
    });
}

HIMAGE KBLGetImageRotateImage(HIMAGE image) {
    return kxlExported([&]() -> HIMAGE {
        int degrees = 0;
        SIZE size;
        {
            // Only copies what is needed. This lock has to end before the write lock on the same
            // image is requested below.
            const ReadLock reading(image);
            if (!reading || reading->rotateAngle == 0) return 0;
            if (reading->rotatedImage) return reading->rotatedImage.get();
            degrees = reading->rotateAngle;
            size = {reading.pixels().width, reading.pixels().height};
        }
        OwnedImage picture(KBLRotateImage(image, degrees, 1, nullptr));
        // An empty picture of the upright size takes the same way through turned(), so its canvas
        // matches that of the picture.
        const OwnedImage blank = createImage(size.cx, size.cy, 1);
        OwnedImage corners = turned(blank.get(), degrees, 1); // set in the corners outside the picture
        const WriteLock writing(image);
        // No lock was held during the rotation, so another thread may have changed the angle; the
        // picture would then be wrong.
        if (!picture || !corners || !writing || writing->rotateAngle != degrees) return 0;
        // If another thread was faster, its copy stays, since its handle may already be in use,
        // and ours is freed.
        if (!writing->rotatedImage) {
            KBLSetImageTransparentEx(picture.get(), corners.release());
            writing->rotatedImage = std::move(picture);
        }
        return writing->rotatedImage.get();
    });
}

HIMAGE KBLGetImageRotateImageMask(HIMAGE mask, int degrees) {
    return kxlExported([&]() -> HIMAGE {
        if (!mask) return 0;
        if (KBLGetImageRotateAngle(mask)) return KBLGetImageTransparentImageEx(KBLGetImageRotateImage(mask));
        // A kept mask is returned whatever the degrees are. This relies on
        // KBLSetImageRotateAngle() removing it when the angle changes.
        if (const HIMAGE kept = KBLGetImageTransparentImageEx(mask)) return kept;
        const bool alpha = KBLbpp(mask) == 8; // in alpha, 0 is transparent
        OwnedImage result = turned(mask, degrees, alpha ? 0 : 1);
        // Ownership is given up only after the mask has accepted the result; on failure the result
        // is freed here.
        if (!KBLSetImageTransparentEx(mask, result.get())) return 0;
        return result.release();
    });
}
