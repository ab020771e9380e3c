/*
 * Answers questions about pictures without changing them: whether two are equal, which palette
 * indices occur, the average colour of a rectangle, the index at a point and the size of an
 * animation's screen. Each export holds a read lock while it looks at the pixels. If the picture
 * can't be read or doesn't fit the question, the result is 0, -1 or CLR_INVALID, depending on the
 * function.
 */
#include <algorithm>
#include <cstring>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/frame_extra.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/picture_tools.h"

namespace {
// Ignores the unused bits at the end of rows.
bool samePixels(const PixelMemory& a, const PixelMemory& b) {
    if (&a == &b) return true;
    if (a.width != b.width || a.height != b.height || a.bitsPerPixel != b.bitsPerPixel) return false;
    const auto sameColor = [](const RGBQUAD& one, const RGBQUAD& other) {
        return one.rgbBlue == other.rgbBlue && one.rgbGreen == other.rgbGreen && one.rgbRed == other.rgbRed;
    };
    // Palettes must agree entry by entry, apart from the reserved byte. Pictures that look alike
    // but order their colours differently count as different.
    if (!std::equal(a.colors.begin(), a.colors.end(), b.colors.begin(), b.colors.end(), sameColor)) return false;
    // A row of 10 pixels with 1 bit each has one whole byte and a rest of 2 bits. Shifting the XOR
    // of the last bytes right by 6 leaves just these two, as the first pixel is in the highest
    // bit.
    const size_t bits = size_t(a.width) * size_t(a.bitsPerPixel), whole = bits / 8;
    const int rest = int(bits % 8);
    for (int y = 0; y < a.height; ++y) {
        const uint8_t *one = a.row(y), *other = b.row(y);
        if (std::memcmp(one, other, whole) != 0) return false;
        if (rest && (one[whole] ^ other[whole]) >> (8 - rest)) return false;
    }
    return true;
}

// Two missing masks are equal, but a missing one never equals an existing one. Existing masks go
// through the full comparison, including masks of their own.
bool sameMasks(HIMAGE a, HIMAGE b) { return a && b ? KBLCompareImages(a, b) : a == b; }

// Passing own makes a picture that isn't an animation frame report its own size. Otherwise the
// value comes from the animation data, or is 0 if there is none.
int frameSide(HIMAGE image, int AnimFrameExtra::*side, int PixelMemory::*own) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        const bool frame = reading->nextFrame || reading->frameLoaded;
        if (own && !frame) return reading.pixels().*own;
        return reading->animInfo ? (*reading->animInfo).*side : 0;
    });
}
} // namespace

int KBLCompareImages(HIMAGE a, HIMAGE b) {
    return kxlExported([&] {
        const ReadLock one(a), other(b);
        // The counts are compared before the entries, so that std::equal doesn't read more entries
        // than the other picture uses. The pixels and masks come last because they take the
        // longest.
        return int(one && other && one->rotateAngle == other->rotateAngle &&
                   one->transparencyCount == other->transparencyCount &&
                   std::equal(one->transparency.begin(), one->transparency.begin() + one->transparencyCount,
                              other->transparency.begin()) &&
                   samePixels(one.pixels(), other.pixels()) &&
                   sameMasks(one->alphaImage.get(), other->alphaImage.get()));
    });
}

// Counts indices rather than colours, so two palette entries with the same colour count twice. The
// array is cleared even if the picture can't be read.
int KBLNumColorUsed(HIMAGE image, int counts[256]) {
    if (!counts) return 0;
    std::fill_n(counts, 256, 0);
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading || reading.pixels().bitsPerPixel > 8) return 0;
        const PixelMemory& pixels = reading.pixels();
        std::vector<uint8_t> row(size_t(pixels.width));
        for (int y = 0; y < pixels.height; ++y) {
            unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
            for (const uint8_t index : row)
                ++counts[index];
        }
        // If only the indices 0 and 5 occur, 254 counts are 0 and the result is 2.
        return 256 - int(std::count(counts, counts + 256, 0));
    });
}

COLORREF KBLSuckColor(HIMAGE image, int x1, int y1, int x2, int y2) {
    COLORREF color = CLR_INVALID;
    errorOf([&] {
        const ReadLock reading(image);
        if (!reading) return;
        const PixelMemory& pixels = reading.pixels();
        if (x1 > x2) std::swap(x1, x2);
        if (y1 > y2) std::swap(y1, y2);
        const auto inside = [](int at, int size) { return at >= 0 && at < size; };
        // At least one x and one y must be inside the picture. This also means that the limited
        // rectangle contains a pixel, so count can't be 0 below.
        if (!(inside(x1, pixels.width) || inside(x2, pixels.width)) ||
            !(inside(y1, pixels.height) || inside(y2, pixels.height)))
            return;
        x1 = std::max(x1, 0), x2 = std::min(x2, pixels.width - 1);
        y1 = std::max(y1, 0), y2 = std::min(y2, pixels.height - 1);
        // 32 bits would overflow after about 16.8 million white pixels.
        uint64_t sums[3] = {};
        std::vector<uint8_t> row(size_t(pixels.width) * 3);
        for (int y = y1; y <= y2; ++y) {
            trueColorRow(pixels, pixels.row(y), row.data());
            for (int x = x1; x <= x2; ++x)
                for (int i = 0; i < 3; ++i)
                    sums[i] += row[size_t(3 * x + i)];
        }
        const uint64_t count = uint64_t(x2 - x1 + 1) * uint64_t(y2 - y1 + 1);
        // The sums are in the order blue, green, red. The division rounds down, so levels 10 and
        // 11 average to 10.
        color = RGB(int(sums[2] / count), int(sums[1] / count), int(sums[0] / count));
    });
    return color;
}

int KBLSuckColorIndex(HIMAGE image, int x, int y) {
    int index = -1;
    errorOf([&] {
        const ReadLock reading(image);
        if (!reading || reading.pixels().bitsPerPixel > 8) return;
        const PixelMemory& pixels = reading.pixels();
        if (x < 0 || y < 0 || x >= pixels.width || y >= pixels.height) return;
        // Unpacking stops at x, so the last element is the wanted index.
        std::vector<uint8_t> row(size_t(x) + 1);
        unpackIndices(pixels.row(y), pixels.bitsPerPixel, x + 1, row.data());
        index = row.back();
    });
    return index;
}

int KBLWidthFrameScreen(HIMAGE image) { return frameSide(image, &AnimFrameExtra::screenWidth, &PixelMemory::width); }
int KBLHeightFrameScreen(HIMAGE image) { return frameSide(image, &AnimFrameExtra::screenHeight, &PixelMemory::height); }
int KBLWidthFrameScreenReal(HIMAGE image) { return frameSide(image, &AnimFrameExtra::screenWidth, nullptr); }
int KBLHeightFrameScreenReal(HIMAGE image) { return frameSide(image, &AnimFrameExtra::screenHeight, nullptr); }
