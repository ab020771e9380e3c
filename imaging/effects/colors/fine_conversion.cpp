/*
 * Fills an existing image of 8 bits from a source of the same size, with a palette made from the
 * colours of its visible pixels. The colours are counted first, then the palette is built around
 * the presets and the transparent entry, and only then are pixels mapped, since the counts and the
 * presets determine the indices. Hidden pixels are left out of the count and marked for the
 * mapping. Two smaller functions make a grey copy of a picture and draw a palette as a strip.
 */
#include <algorithm>
#include <optional>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/best_palette.h"
#include "imaging/effects/colors/grey_level.h"
#include "imaging/effects/colors/index_dither.h"
#include "imaging/effects/image_access.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/point_filters.h"
#include "imaging/effects/transparency.h"

namespace {
// For transparency by index, the blue member holds the index. Only the first entry counts, and -1
// means that there is none.
int transparentIndex(const KblImageRecord& image) {
    return image.transparencyCount > 0 ? std::clamp(image.transparency[0].blue, 0, 255) : -1;
}

bool sameSize(const PixelMemory& a, const PixelMemory& b) { return a.width == b.width && a.height == b.height; }

// The transparent pixels of the source, determined by a mask whose set bits are opaque, or by the transparent index of
// the source.
class Hidden {
public:
    // The mask only matters for 24 bits, as a source with 8 bits uses its own transparent index.
    // The members refer to pixels of the locks, so both locks have to outlive this object.
    Hidden(const ReadLock& source, const ReadLock& mask)
        : source(source.pixels())
        , mask(mask && this->source.bitsPerPixel == 24 ? &mask.pixels() : nullptr)
        , index(this->source.bitsPerPixel == 8 ? transparentIndex(*source) : -1) {}

    // Has to be asked before row(), which would otherwise read pixels of 24 bits as indices.
    bool possible() const { return mask || source.bitsPerPixel == 8; }
    void row(int y, std::vector<uint8_t>& out) const {
        unpackIndices(mask ? mask->row(y) : source.row(y), mask ? 1 : 8, source.width, out.data());
        // Writes 1 for hidden pixels. An index of -1 equals no byte, so nothing is hidden then.
        for (uint8_t& one : out)
            one = mask ? !one : one == index;
    }

private:
    const PixelMemory& source;
    const PixelMemory* mask;
    const int index;
};

struct FinePalette {
    std::vector<RGBQUAD> colors;
    int transparent;
};

// If the transparent entry isn't among the presets, it is placed behind the colours.
FinePalette paletteFor(const ColorCounts& counts, const PixelMemory& target, size_t size, size_t presets, int record,
                       bool needsTransparent) {
    PaletteWish wish{.size = size};
    // Keeps the transparent colour that the target already has, or takes pure red.
    const RGBQUAD transparentColor = record >= 0 ? target.colors[size_t(record)] : RGBQUAD{0, 0, 255, 0};
    const bool amongPresets = needsTransparent && record >= 0 && size_t(record) < presets;
    if (amongPresets) {
        wish.transparent = record;
        wish.transparentColor = transparentColor;
    } else if (needsTransparent) {
        // Keeps one place free for the entry that is inserted below. With a size of 16, at most 15
        // presets remain and the palette is made for 15 colours.
        --wish.size;
        presets = std::min(presets, wish.size);
    }
    wish.presets.assign(target.colors.begin(), target.colors.begin() + ptrdiff_t(presets));
    FinePalette result{bestPalette(counts, wish), wish.transparent};
    if (needsTransparent && !amongPresets) {
        // Keeps the old index where possible. An index of 200 with 15 colours is moved to 15,
        // since an entry can't be inserted beyond the end.
        const size_t place = record >= 0 ? std::min(size_t(record), result.colors.size()) : result.colors.size();
        result.colors.insert(result.colors.begin() + ptrdiff_t(place), transparentColor);
        result.transparent = int(place);
    }
    return result;
}

bool goTogether(const PixelMemory& target, const ReadLock& source, const ReadLock& mask) {
    const PixelMemory& from = source.pixels();
    return (from.bitsPerPixel == 24 || from.bitsPerPixel == 8) && target.bitsPerPixel == 8 && sameSize(from, target) &&
           (!mask || (mask.pixels().bitsPerPixel == 1 && sameSize(from, mask.pixels())));
}

// Returns nothing if all pixels are transparent.
std::optional<ColorCounts> countColors(const PixelMemory& source, const Hidden& hidden) {
    // The marks start as 0 and stay so if nothing can be hidden, so all pixels are counted then.
    std::vector<uint8_t> colors(size_t(source.width) * 3), marks(size_t(source.width));
    ColorCounts counts;
    bool any = false;
    for (int y = 0; y < source.height; ++y) {
        trueColorRow(source, source.row(y), colors.data());
        if (hidden.possible()) hidden.row(y, marks);
        for (size_t x = 0; x < marks.size(); ++x) {
            if (marks[x]) continue;
            counts.add(colors.data() + 3 * x);
            any = true;
        }
    }
    if (!any) return std::nullopt;
    return counts;
}

// Starts at the bottom row, which is the first one in memory.
void mapPixels(const PixelMemory& source, const Hidden& hidden, const FinePalette& palette, int dither,
               PixelMemory& target) {
    const Spreading kinds[] = {Spreading::none, Spreading::ordered, Spreading::floydSteinberg, Spreading::burkes};
    // The dithering fetches its rows itself and counts them from the bottom, so its row 0 is the
    // last one of the source. The loop below has to go the same way, or marks and pixels wouldn't
    // match.
    IndexDither pass(source.width, source.height, palette.colors, palette.transparent,
                     dither >= 1 && dither <= 3 ? kinds[dither] : Spreading::none,
                     [&](int y, uint8_t* out) { trueColorRow(source, source.row(source.height - 1 - y), out); });
    std::vector<uint8_t> marks(size_t(source.width));
    for (int y = source.height - 1; y >= 0; --y) {
        if (hidden.possible()) hidden.row(y, marks);
        pass.next(hidden.possible() ? marks.data() : nullptr, target.row(y));
    }
}
} // namespace

int KBLFineColorConvert(HIMAGE target, HIMAGE source, HIMAGE mask, int paletteSize, int dither, int presetCount,
                        void (*progress)(int, int), int options) {
    return kxlExported([&] {
        const WriteLock writing(target);
        const ReadLock reading(source), selection(mask);
        // A null mask is allowed, but one that can't be locked makes the call fail.
        if (!writing || !reading || (mask && !selection) || !goTogether(*writing->pixels, reading, selection)) return 0;
        const auto tell = [&](int done) {
            if (progress) progress(done, 20);
        };
        tell(1);
        const Hidden hidden(reading, selection);
        const std::optional<ColorCounts> counts = countColors(reading.pixels(), hidden);
        // Nothing has been written to the target yet, so a source without visible pixels leaves it
        // as it was.
        if (!counts) return 0;
        tell(4);
        // At least two colours, so that one remains when a place is set aside for the transparent
        // entry.
        const size_t size = size_t(std::clamp(paletteSize, 2, 256));
        const size_t presets = size_t(std::clamp(presetCount, 0, int(size)));
        // Read before the palette is built, because the target's own transparent entry decides
        // where the new one goes.
        const int record = transparentIndex(*writing);
        PixelMemory& pixels = writing.pixels();
        const FinePalette palette =
            paletteFor(*counts, pixels, size, presets, record, hidden.possible() || record >= 0);
        tell(10);
        // Bit 0 of the options changes only the palette and the transparency and leaves the pixels
        // alone.
        if (!(options & 1)) mapPixels(reading.pixels(), hidden, palette, dither, pixels);
        // Entries behind the new colours keep their old values.
        std::copy(palette.colors.begin(), palette.colors.end(), pixels.colors.begin());
        if (palette.transparent >= 0) {
            const KblTransparencyEntry entry{
                .blue = palette.transparent, .kind = KblTransparencyEntry::index, .seedX = 0, .seedY = 0};
            KBLSetImageTransparent(target, &entry, 1);
        }
        tell(20);
        return 1;
    });
}

int KBLRGB2GrayScaleRGB(HIMAGE target, HIMAGE source) {
    return kxlExported([&] {
        const TargetImage to(target);
        const SourceImage from(source);
        // Other depths or different sizes give 0 and leave the target unchanged.
        if (from.depth() != 24 || to.depth() != 24 || from.view().w != to.view().w || from.view().h != to.view().h)
            return 0;
        mapPixels(from.view(), to.view(),
                  [](const uint8_t* pixel, uint8_t* grey) { grey[0] = grey[1] = grey[2] = greyLevel(pixel); });
        return 1;
    });
}

HIMAGE KBLGetPaletteAsImage(const void* palette) {
    return kxlExported([&]() -> HIMAGE {
        if (!palette) return 0;
        // Each of the 256 entries is three columns wide, which makes 768. The palette therefore
        // has to provide 1024 bytes.
        const Pixels strip = newPixels(768, 48, 24);
        for (int y = 0; y < 48; ++y)
            for (int x = 0; x < 768; ++x) {
                // Columns 0 to 2 show entry 0, and column 767 shows entry 255 at byte 1020.
                const uint8_t* entry = static_cast<const uint8_t*>(palette) + 4 * (x / 3);
                // The entries store their colours in the opposite order to pixels, so three bytes
                // are reversed. The fourth isn't used.
                std::reverse_copy(entry, entry + 3, strip->row(y) + 3 * x);
            }
        return createImage(strip).release();
    });
}
