/*
 * Marks pixels in 1-bit masks by colour or flood fill, and combines masks. Filling by colour goes
 * row by row, expanding each packed mask row to a byte per pixel and packing it again, whereas
 * KBLCreateMaskCombineEx joins two masks as packed bytes. It and the flood fill return new images,
 * while KBLCreateMaskCombine only shares an existing one.
 */
#include "imaging/effects/mask_tools.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/true_color.h"

namespace {
bool fits(const PixelMemory& mask, const PixelMemory& picture) {
    return mask.bitsPerPixel == 1 && mask.width == picture.width && mask.height == picture.height;
}

// The colours within a separate tolerance for each channel.
class ColorRange {
public:
    ColorRange(COLORREF color, COLORREF tolerance) {
        // In the channel order of the pixels, so that an index means the same channel in holds().
        const BYTE middle[] = {GetBValue(color), GetGValue(color), GetRValue(color)};
        const BYTE reach[] = {GetBValue(tolerance), GetGValue(tolerance), GetRValue(tolerance)};
        for (int i = 0; i < 3; ++i) {
            // The limits are ints because they may leave the range of a byte: 10 with a tolerance
            // of 20 gives -10 to 30, where a byte would wrap around to 246.
            low[i] = middle[i] - reach[i];
            high[i] = middle[i] + reach[i];
        }
    }
    bool holds(const uint8_t* pixel) const {
        bool inside = true;
        for (int i = 0; i < 3; ++i)
            inside &= pixel[i] >= low[i] && pixel[i] <= high[i];
        return inside;
    }

private:
    int low[3], high[3];
};
} // namespace

int KBLMaskFillByColor(HIMAGE image, HIMAGE mask, COLORREF color, COLORREF tolerance, int set) {
    return kxlExported([&] {
        const ReadLock reading(image);
        const WriteLock writing(mask);
        if (!reading || !writing || !fits(*writing->pixels, reading.pixels())) return 0;
        const PixelMemory& source = reading.pixels();
        PixelMemory& bits = writing.pixels();
        const ColorRange range(color, tolerance);
        std::vector<uint8_t> colors(size_t(source.width) * 3), marks(size_t(source.width));
        for (int y = 0; y < source.height; ++y) {
            trueColorRow(source, source.row(y), colors.data());
            // The present bits are read first, as pixels outside the colour range have to keep
            // theirs.
            unpackIndices(bits.row(y), 1, source.width, marks.data());
            for (size_t x = 0; x < marks.size(); ++x)
                if (range.holds(colors.data() + 3 * x)) marks[x] = set != 0;
            packIndices(marks.data(), 1, source.width, bits.row(y));
        }
        return 1;
    });
}

HIMAGE KBLCreateMaskCombine(HIMAGE first, HIMAGE second, HIMAGE third) {
    return kxlExported([&] { return shareImage(first ? first : second ? second : third).release(); });
}

HIMAGE KBLCreateTranspCombine(HIMAGE first, HIMAGE second, HIMAGE third) {
    return KBLCreateMaskCombine(first, second, third);
}

HIMAGE KBLCreateMaskCombineEx(HIMAGE first, HIMAGE second) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock a(first), b(second);
        // fits() checks the depth of its first argument only, so that of `a` is tested separately.
        if (!a || !b || a.pixels().bitsPerPixel != 1 || !fits(b.pixels(), a.pixels())) return 0;
        const Pixels result = newPixels(a.pixels().width, a.pixels().height, 1);
        // Joins eight pixels with each byte. One byte count serves all three buffers because the
        // masks were found equal in size and depth.
        std::transform(a.pixels().bits, a.pixels().bits + result->byteCount(), b.pixels().bits, result->bits,
                       std::bit_or<>());
        return createImage(result).release();
    });
}

HIMAGE KBLFloodFillMask(HIMAGE image, const KblTransparencyEntry* entry) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading || !entry) return 0;
        Pixels region = filledRegion(reading.pixels(), *entry);
        // filledRegion may return nothing, and then no image is created.
        return region ? createImage(std::move(region)).release() : HIMAGE(0);
    });
}
