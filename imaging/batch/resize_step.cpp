/*
 * Scales pictures for batch conversion and cuts them to a window if the type asks for it. shapeOf
 * turns the requested width and height into two sizes, the whole scaled picture and the part that
 * is kept; resampleInto scales into a temporary image and copies that part to the target.
 * KblConvertResize joins both and also answers questions for the size if there is no target.
 * KblConvertResizeTransparent runs it twice with the same request, first for the transparency and
 * then for the picture, so that both are cut alike.
 */
#include <algorithm>
#include <cmath>
#include <cstring>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"

namespace {
struct Shape {
    SIZE scaled;
    SIZE result; // smaller than `scaled` if the picture is cut
    bool isCut() const { return !(scaled == result); }
};

// Rounds to the nearest pixel but to at least 1, so 2.5 gives 3 and 0.2 gives 1. The negated
// comparison also rejects NaN, and it comes before the conversion because an int can't hold every
// double.
int sideOf(double length) {
    if (!(length < maxSide + 0.5)) throw KxlError::badArgument;
    return std::max(1, int(length + 0.5));
}

// For example, a picture of 4000 x 3000 and a request of 800 x 800: resizeToBox takes the smaller
// factor, 0.2, and gives 800 x 600. resizeToFill takes the larger one, 0.2667, scales to 1067 x
// 800 and keeps 800 x 800 of it.
Shape shapeOf(SIZE picture, unsigned type, double width, double height) {
    const double w = picture.cx, h = picture.cy;
    // The comparison relies on the order of the enumerators from resizeToFill to
    // resizeToHeightCut. Types that don't need the height accept 0 for it, but the width must be
    // set even for resizeToHeight.
    const bool needsHeight = type == resizeToBox || type == resizeToHeight || type == resizeExactly ||
                             (type >= resizeToFill && type <= resizeToHeightCut);
    if (type == resizeReserved) throw KxlError::unsupported;
    if (width == 0 || (needsHeight && height == 0)) throw KxlError::badArgument;
    const auto scaledBy = [&](double x, double y) { return SIZE{sideOf(w * x), sideOf(h * y)}; };
    const auto uncut = [](SIZE size) { return Shape{size, size}; };
    // The window never exceeds the scaled picture: 400 x 100 with resizeToWidthCut and a request
    // of 200 x 200 is scaled to 200 x 50 and stays at that, without a border.
    const auto cutTo = [](SIZE size, double width, double height) {
        return Shape{size, {int(std::min(width, double(size.cx))), int(std::min(height, double(size.cy)))}};
    };
    const double byWidth = width / w, byHeight = height / h;
    switch (type) {
    case resizeToBox: return uncut(scaledBy(std::min(byWidth, byHeight), std::min(byWidth, byHeight)));
    case resizeToWidth: return uncut(scaledBy(byWidth, byWidth));
    case resizeToHeight: return uncut(scaledBy(byHeight, byHeight));
    case resizeExactly: return uncut(scaledBy(byWidth, byHeight));
    // The width is a number of pixels here: 480000 for a picture of 4000 x 3000 gives the factor
    // sqrt(0.04) = 0.2, thus 800 x 600.
    case resizeToArea: return uncut(scaledBy(std::sqrt(width / (w * h)), std::sqrt(width / (w * h))));
    case resizeByPercent: return uncut(scaledBy(width * 0.01, width * 0.01));
    case resizeToFill: {
        const double scale = std::max(byWidth, byHeight);
        return cutTo(scaledBy(scale, scale), width, height);
    }
    case resizeToWidthCut: return cutTo(scaledBy(byWidth, byWidth), width, height);
    case resizeToHeightCut: return cutTo(scaledBy(byHeight, byHeight), width, height);
    default: return uncut(picture);
    }
}

// The start of the visible part along one side. alignment: 1 at the start, 2 at the end, otherwise centred.
int startOf(unsigned alignment, int whole, int part) {
    const int spare = whole - part;
    return (alignment & 3) == 1 ? 0 : (alignment & 3) == 2 ? spare : spare / 2;
}

void copyWindow(const PixelMemory& from, PixelMemory& to, SIZE window, unsigned alignment) {
    // The alignment holds two fields of two bits, the lower one for the rows and the next one for
    // the columns: 6 is 2 + 4, which takes the last rows and the first columns.
    const int left = startOf(alignment >> 2, from.width, window.cx), top = startOf(alignment, from.height, window.cy);
    const size_t bytes = size_t(from.bitsPerPixel) / 8;
    for (int y = 0; y < window.cy; ++y)
        std::memcpy(to.row(y), from.row(top + y) + size_t(left) * bytes, size_t(window.cx) * bytes);
}

// Converts the source to levels of 8 bits; palette images by the brightness of their colours.
OwnedImage levelsOf(HIMAGE source) {
    const SIZE size = [&] {
        const ReadLock reading(source);
        return SIZE{reading.pixels().width, reading.pixels().height};
    }();
    OwnedImage levels = createImage(size.cx, size.cy, 8);
    if (!KblConvertColors(source, levels.get(), 0, 35, 0, nullptr, nullptr, 0)) throw KxlError::failed;
    return levels;
}

struct Resampling {
    unsigned interpolation, alignment;
    bool levels;
};

void resampleInto(HIMAGE source, HIMAGE target, const Shape& shape, const Resampling& how) {
    const int depth = how.levels ? 8 : 24;
    OwnedImage converted;
    {
        // The block ends the read lock on the target before the write lock is taken below. The
        // target may be larger than the result; its other pixels aren't written.
        const ReadLock reading(source), place(target);
        if (!reading || !place) throw KxlError::badArgument;
        const PixelMemory &from = reading.pixels(), &to = place.pixels();
        if (to.bitsPerPixel != depth || to.width < shape.result.cx || to.height < shape.result.cy)
            throw KxlError::badArgument;
        // Palette indices can't be interpolated, so a source of another depth is converted first.
        if (from.bitsPerPixel != depth) converted = how.levels ? levelsOf(source) : createImage(trueColor(from));
    }
    const OwnedImage scaled = createImage(shape.scaled.cx, shape.scaled.cy, depth);
    if (!IPLResize(converted ? converted.get() : source, scaled.get(), shape.scaled.cx, shape.scaled.cy,
                   int(how.interpolation)))
        throw KxlError::failed;
    const ReadLock reading(scaled.get());
    const WriteLock writing(target);
    if (!writing) throw KxlError::failed;
    copyWindow(reading.pixels(), writing.pixels(), shape.result, how.alignment);
    if (how.levels) setGreyRamp(writing.pixels());
}
} // namespace

// Width and height are the request on entry and the result on return; on failure they stay
// unchanged. A caller that first asks for the size with a null target must set the request again:
// 50 percent of a width of 4000 returns 2000, which would then be read as 2000 percent.
int KblConvertResize(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                     unsigned interpolation, unsigned alignment, int alphaMode) {
    return kxlExported([&] {
        const ReadLock reading(source);
        if (!reading) throw KxlError::badArgument;
        const PixelMemory& picture = reading.pixels();
        const Shape shape = shapeOf({picture.width, picture.height}, type, width, height);
        if (target)
            resampleInto(source, target, shape,
                         {interpolation, alignment, alphaMode != 0 && picture.bitsPerPixel <= 8});
        width = uint32_t(shape.result.cx);
        height = uint32_t(shape.result.cy);
        return 1;
    });
}

// Without a target, or if KblCreateForEffects returns nothing, only the picture itself is resized.
int KblConvertResizeTransparent(HIMAGE source, HIMAGE target, uint32_t& width, uint32_t& height, unsigned type,
                                unsigned interpolation, unsigned alignment, int alphaMode) {
    return kxlExported([&] {
        OwnedImage alpha;
        const OwnedImage transparent(target ? KblCreateForEffects(source) : HIMAGE(0));
        if (transparent) {
            const HIMAGE own = KBLGetImageTransparentImageEx(transparent.get());
            const SIZE size = [&] {
                const ReadLock reading(target);
                if (!reading) throw KxlError::badArgument;
                return SIZE{reading.pixels().width, reading.pixels().height};
            }();
            alpha = createImage(size.cx, size.cy, 8);
            // Copies, because KblConvertResize overwrites the request, which the second call still
            // needs.
            uint32_t alphaWidth = width, alphaHeight = height;
            if (!KblConvertResize(own, alpha.get(), alphaWidth, alphaHeight, type, interpolation, alignment, 1))
                throw lastResult();
        }
        if (!KblConvertResize(transparent ? transparent.get() : source, target, width, height, type, interpolation,
                              alignment, alphaMode))
            throw lastResult();
        // The target takes over alpha only if the call succeeds; otherwise alpha is still deleted
        // here.
        if (alpha && KBLSetImageTransparentEx(target, alpha.get())) alpha.release();
        return 1;
    });
}
