/*
 * Fills images, runs 3 x 3 filters over 8-bit images and reduces images to fewer bits per pixel.
 * The floating-point filters share one path: convolved writes into a newly allocated plane, which
 * is then either limited to bytes and stored in the image, or handed over to the caller.
 */
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/core/images.h"
#include "imaging/effects/convolution.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/processing.h"

namespace {
using Kernel = std::span<const float, 9>;

// Planes come from calloc, so they need free instead of delete. The same holds for callers that
// receive a released plane.
struct Released {
    void operator()(float* plane) const { std::free(plane); }
};
using Plane = std::unique_ptr<float, Released>;

Plane newPlane(int width, int height) {
    // Checked before the multiplication, as a negative size would become a huge size_t.
    if (width < 1 || height < 1) throw KxlError::badArgument;
    Plane plane(static_cast<float*>(std::calloc(size_t(width) * size_t(height), sizeof(float))));
    if (!plane) throw KxlError::outOfMemory;
    return plane;
}

Plane convolved(const ImageView& source, const float* kernel) {
    Plane plane = newPlane(source.w, source.h);
    convolve(source, viewOf(plane.get(), source.w, source.h), Kernel(kernel, 9));
    return plane;
}

// Only the depth counts, so 8-bit images with a coloured palette pass as well. The lock ends here,
// before the caller takes its own.
bool isGrey(HIMAGE image) {
    const ReadLock reading(image);
    return reading && reading.pixels().bitsPerPixel == 8;
}
} // namespace

int IPLImageFillByColor(HIMAGE image, HIMAGE mask, COLORREF color) {
    if (mask) {
        KBLImageFillByColor(image, mask, color);
        return 1;
    }
    kxlExported([&] {
        const WriteLock writing(image);
        if (!writing) return;
        const int bits = writing->pixels->bitsPerPixel;
        // The low byte is stored as it is. At 1 bit per pixel it covers eight pixels, so 0 and 255
        // give uniform areas. Depths such as 4 and 16 match neither branch and leave the image
        // unchanged.
        if (bits == 1 || bits == 8)
            std::memset(writing.pixels().bits, BYTE(color), writing.pixels().byteCount());
        else if (bits >= 24)
            KBLFillImageByRGBColor(image, color);
    });
    return 1;
}

int IPLFilterGrey3x3(HIMAGE image, const int kernel[9], int shift) {
    if (!image) return -1;
    return isGrey(image) && kernel ? IPLConvolve2D(image, image, kernel, shift) : 0;
}

HIMAGE IPLFilterGreyFP3x3(HIMAGE image, const float kernel[9]) {
    return kxlExported([&]() -> HIMAGE {
        if (!isGrey(image) || !kernel) return 0;
        const TargetImage to(image);
        ImageView view = to.view();
        // Needs a separate plane, since results written in place would enter the sums of
        // neighbouring pixels.
        const Plane plane = convolved(view, kernel);
        const float* from = plane.get();
        // The plane has no gaps between its rows, so from advances by the width. Fractions are cut
        // off: 127.9 becomes 127, while -3 becomes 0 and 300 becomes 255.
        for (int y = 0; y < view.h; ++y, from += view.w)
            std::transform(from, from + view.w, view.row(y),
                           [](float level) { return uint8_t(std::clamp(level, 0.f, 255.f)); });
        return image;
    });
}

float* IPLFilterGreyFP3x3f(HIMAGE image, const float kernel[9]) {
    return kxlExported([&]() -> float* {
        if (!isGrey(image) || !kernel) return nullptr;
        return convolved(SourceImage(image).view(), kernel).release();
    });
}

float* IPLFilterGreyFP3x3f(const float* source, int width, int height, const float kernel[9]) {
    return kxlExported([&]() -> float* {
        if (!source || !kernel || width < 1 || height < 1) return nullptr;
        return convolved(viewOf(const_cast<float*>(source), width, height), kernel).release();
    });
}

int IPLConvertToDIB(HIMAGE source, HIMAGE target, int dither, int paletteConversion) {
    return kxlExported([&] {
        const int from = KBLbpp(source), to = KBLbpp(target);
        if (from == 4 || to < 1 || to >= from) return 0;
        // Other depths take a detour over a true-colour copy, which lives until the nested call
        // returns.
        if (from != 8 && from != 24)
            return IPLConvertToDIB(OwnedImage(KblMakeTrueColor(source)).get(), target, dither, paletteConversion);
        using Header = std::unique_ptr<tagKblImageHeader, void (*)(tagKblImageHeader*)>;
        const Header in(KblCreateImageHeader(source), KblDeleteImageHeader),
            out(KblCreateImageHeader(target), KblDeleteImageHeader);
        if (!in || !out) return 0;
        if (paletteConversion) out->paletteCount = 0;
        const int kind = dither == 0 ? 0 : dither == 4 ? 5 : 2;
        return KblQuantize(in.get(), out.get(), unsigned(to), 0, uint8_t(kind), 0, nullptr, 0);
    });
}
