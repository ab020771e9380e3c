/*
 * Converts the pixels of one image header to the depth and palette of another. KblQuantize checks
 * the sizes and hands over to a Quantizer, whose run method picks a path by the wanted depth and
 * the kinds of both headers. HeaderRows reads and writes single rows, which pass through two
 * shared row buffers. Reducing colours reads the source twice: first to count visible colours for
 * the palette, then to map each pixel to an entry. KblMakeTrueColor works on image handles instead
 * and goes its own way.
 */
#include <algorithm>

#include "imaging/core/errors.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/best_palette.h"
#include "imaging/effects/colors/bilevel_dither.h"
#include "imaging/effects/colors/grey_level.h"
#include "imaging/effects/colors/header_rows.h"
#include "imaging/effects/colors/index_dither.h"

namespace {
using Progress = void (*)(int, int, unsigned long);

RGBQUAD quadOf(const KblPaletteColor& color) { return {color.blue, color.green, color.red, 0}; }

// What the caller wants. depth is a code rather than a plain number of bits: 15 and 16 round the
// levels of a colour target, and 35 asks for grey. A paletteSize of 0 means as many entries as
// fit. progress may be null.
struct Conversion {
    unsigned depth;
    size_t paletteSize;
    int dither;
    bool paletteOnly;
    Progress progress;
    unsigned long user;
};

// Made for a single conversion. It refers to both headers, which must outlive it, and changes the
// target's palette fields directly. The buffers hold one row: three bytes per pixel in colors, one
// in samples.
class Quantizer {
public:
    Quantizer(tagKblImageHeader& source, tagKblImageHeader& target, const Conversion& conversion)
        : source(source)
        , target(target)
        , from(source)
        , to(target)
        , how(conversion)
        , colors(size_t(source.width) * 3)
        , samples(size_t(source.width)) {}

    // Returns false for combinations that have no path, for example a grey source with depth 8 or
    // a two-colour source with depth 16. Here toIndices covers each known target kind except
    // colours and bits, so grey targets are included.
    bool run() {
        const HeaderKind given = from.kind(), wanted = to.kind();
        if (given == HeaderKind::unknown || wanted == HeaderKind::unknown) return false;
        const bool fromBits = given == HeaderKind::bits, fromColors = given == HeaderKind::colors;
        const bool toColors = wanted == HeaderKind::colors, toIndices = !toColors && wanted != HeaderKind::bits;
        switch (how.depth) {
        case 1: return wanted == HeaderKind::bits && (fromBits ? copySamples() : toBits());
        case 4:
        case 8:
            if (!toIndices || given == HeaderKind::grey) return false;
            return fromBits ? matchTwoColors() : reduceColors();
        case 15: return toColors && fromColors && copyColors(0xF8, 0xF8);
        // Green keeps six bits and the others five: a level of 0x7F becomes 0x7C in green and 0x78
        // in red or blue. With 15, all three keep five.
        case 16: return toColors && fromColors && copyColors(0xF8, 0xFC);
        case 24: return toColors && copyColors(0xFF, 0xFF);
        case 35: // grey levels
            if (!toIndices) return false;
            return fromBits ? matchTwoColors() : given == HeaderKind::grey ? copySamples() : toGrey();
        default: return false;
        }
    }

private:
    void tell(int done, int total) const {
        if (how.progress) how.progress(done, total, how.user);
    }

    bool copyColors(uint8_t levels, uint8_t greenLevels) {
        std::vector<uint8_t> hidden(samples.size());
        for (int y = 0; y < source.height; ++y) {
            from.colors(y, colors.data());
            // The bytes are in the order blue, green, red, so a remainder of 1 is green. For 24
            // bits nothing is masked and the loop ends at once.
            for (size_t i = 0; levels != 0xFF && i < colors.size(); ++i)
                colors[i] &= i % 3 == 1 ? greenLevels : levels;
            to.putColors(y, colors.data());
            // addHidden adds its marks to those in the row, so the marks of the previous row must
            // go first.
            std::fill(hidden.begin(), hidden.end(), uint8_t(0));
            from.addHidden(y, hidden.data());
            to.putHidden(y, hidden.data());
        }
        return true;
    }

    // Serves sources and targets of the same kind, bits or grey. The samples stay as they are, so
    // palette and transparent index have to come along to keep their meaning.
    bool copySamples() {
        for (int y = 0; y < source.height; ++y) {
            from.samples(y, samples.data());
            to.putSamples(y, samples.data());
        }
        target.palette = source.palette;
        target.paletteCount = source.paletteCount;
        target.paletteKind = source.paletteKind;
        target.transparentIndex = source.transparentIndex;
        target.writesPalette = true;
        return true;
    }

    // Overwrites the shared colors buffer. For a grey source, one of the three bytes is taken
    // directly, which avoids weighting a level that is grey already.
    void greyRow(int y, std::vector<uint8_t>& out) {
        from.colors(y, colors.data());
        for (size_t x = 0; x < out.size(); ++x)
            out[x] = from.kind() == HeaderKind::grey ? colors[3 * x] : greyLevel(colors.data() + 3 * x);
    }

    bool toGrey() {
        for (int y = 0; y < source.height; ++y) {
            greyRow(y, samples);
            to.putSamples(y, samples.data());
        }
        to.becomeGrey();
        return true;
    }

    // The dithering needs the row below the current one, so reading runs one row ahead. After the
    // swap, the row read in advance becomes the current one and is not read again. The last row
    // passes null for its successor.
    bool toBits() {
        tell(1, 2);
        BilevelDither dither(source.width, how.dither);
        std::vector<uint8_t> following(samples.size()), bits(samples.size());
        greyRow(0, samples);
        for (int y = 0; y < source.height; ++y) {
            const bool last = y + 1 == source.height;
            if (!last) greyRow(y + 1, following);
            dither.next(samples.data(), last ? nullptr : following.data(), bits.data());
            to.putSamples(y, bits.data());
            samples.swap(following);
        }
        tell(2, 2);
        return true;
    }

    // Returns the nearest entry for a colour, or adds a new one while there is room.
    uint8_t entryFor(const KblPaletteColor& wanted) {
        const int color[] = {wanted.blue, wanted.green, wanted.red};
        int best = -1, bestDistance = 0;
        for (int i = 0; i < target.paletteCount; ++i) {
            const KblPaletteColor& entry = target.palette[size_t(i)];
            const int levels[] = {entry.blue, entry.green, entry.red};
            const int distance = colorDistance(color, levels);
            // The transparent entry is never chosen. Of equally near entries the first one stays,
            // because a later one must be strictly nearer.
            if (i == target.transparentIndex || (best >= 0 && distance >= bestDistance)) continue;
            best = i;
            bestDistance = distance;
        }
        // An exact match is reused even if there is room. With an empty palette, black gets entry
        // 0, and white, which differs from it, gets entry 1.
        if ((best < 0 || bestDistance > 0) && size_t(target.paletteCount) < limit()) {
            best = target.paletteCount++;
            target.palette[size_t(best)] = wanted;
        }
        return uint8_t(std::max(best, 0));
    }

    // Finds two target entries, one for each sample value, and then only translates samples.
    // Without two colours in the source palette, 0 counts as black and 1 as white. The braces
    // evaluate in order, so colour 0 is placed first.
    bool matchTwoColors() {
        const bool own = source.palette.size() >= 2;
        const uint8_t entries[] = {entryFor(own ? source.palette[0] : KblPaletteColor{}),
                                   entryFor(own ? source.palette[1] : KblPaletteColor{255, 255, 255})};
        for (int y = 0; y < source.height; ++y) {
            from.samples(y, samples.data());
            for (uint8_t& sample : samples)
                sample = entries[sample];
            to.putSamples(y, samples.data());
        }
        target.writesPalette = true;
        return true;
    }

    // For depth 4, a wish for 20 colours is cut to 16; for depth 8 it stays 20, provided that the
    // target's palette has that many places.
    size_t limit() const {
        const size_t most = std::min<size_t>(target.palette.size(), how.depth == 4 ? 16 : 256);
        return how.paletteSize ? std::min(how.paletteSize, most) : most;
    }

    // A pixel is hidden if either the source or the target's mask hides it, hence both are added
    // to the same row.
    void hiddenRow(int y, std::vector<uint8_t>& hidden) const {
        std::fill(hidden.begin(), hidden.end(), uint8_t(0));
        from.addHidden(y, hidden.data());
        if (target.mask) to.addHidden(y, hidden.data());
    }

    // Describes the palette to build: its size, the preset colours to keep and the transparent
    // entry. Must run before the target's palette is overwritten, because it reads the presets
    // there. reduceColors ensures a size of at least 2, so size - 1 cannot wrap around.
    PaletteWish wish(bool hides) const {
        PaletteWish result{.size = limit(), .transparent = target.transparentIndex, .transparentColor = {0, 0, 255, 0}};
        size_t presets = std::min(size_t(std::max(target.paletteCount, 0)), result.size);
        if (result.transparent >= int(result.size)) result.transparent = int(result.size) - 1;
        if (result.transparent >= 0) {
            result.transparentColor = quadOf(target.palette[size_t(result.transparent)]);
        } else if (hides) {
            // The transparent entry follows the presets, and a full palette gives up its last
            // preset for it. With size 16, 4 presets lead to index 4 and 16 presets to index 15.
            presets = std::min(presets, result.size - 1);
            result.transparent = int(presets);
            if (source.transparentIndex >= 0 && size_t(source.transparentIndex) < source.palette.size())
                result.transparentColor = quadOf(source.palette[size_t(source.transparentIndex)]);
        }
        std::transform(target.palette.begin(), target.palette.begin() + ptrdiff_t(presets),
                       std::back_inserter(result.presets), quadOf);
        return result;
    }

    // If all pixels are hidden there is nothing to choose colours from, and the target stays
    // unchanged with the result false. With paletteOnly, the palette is stored but no pixel is
    // written.
    bool reduceColors() {
        if (limit() < 2) return false;
        tell(1, 20);
        const bool hides = from.mayHide() || target.mask;
        std::vector<uint8_t> hidden(samples.size());
        ColorCounts counts;
        bool any = false;
        for (int y = 0; y < source.height; ++y) {
            from.colors(y, colors.data());
            if (hides) hiddenRow(y, hidden);
            // Hidden pixels do not count, so their colours take no entries from the visible ones.
            // Without hiding, the row stays zero and each pixel counts.
            for (size_t x = 0; x < hidden.size(); ++x)
                if (!hidden[x]) {
                    counts.add(colors.data() + 3 * x);
                    any = true;
                }
        }
        tell(4, 20);
        const PaletteWish wanted = wish(hides);
        const std::vector<RGBQUAD> palette = any ? bestPalette(counts, wanted) : std::vector<RGBQUAD>();
        tell(10, 20);
        if (any && !how.paletteOnly) mapPixels(palette, wanted.transparent, hides);
        for (size_t i = 0; i < palette.size(); ++i)
            target.palette[i] = {palette[i].rgbRed, palette[i].rgbGreen, palette[i].rgbBlue};
        if (any) {
            target.paletteCount = int(palette.size());
            target.transparentIndex = wanted.transparent;
            target.paletteKind = tagKblImageHeader::colors;
            target.writesPalette = true;
        }
        tell(20, 20);
        return any;
    }

    // The ditherer fetches source rows itself through the callback, while next delivers the
    // finished rows in order. Dither numbers without a method here mean plain mapping.
    void mapPixels(const std::vector<RGBQUAD>& palette, int transparent, bool hides) {
        const Spreading kind = how.dither == 2   ? Spreading::floydSteinberg
                               : how.dither == 3 ? Spreading::burkes
                               : how.dither == 5 ? Spreading::ordered
                                                 : Spreading::none;
        IndexDither dither(source.width, source.height, palette, transparent, kind,
                           [&](int y, uint8_t* out) { from.colors(y, out); });
        std::vector<uint8_t> hidden(samples.size());
        for (int y = 0; y < source.height; ++y) {
            if (hides) hiddenRow(y, hidden);
            dither.next(hides ? hidden.data() : nullptr, samples.data());
            to.putSamples(y, samples.data());
            // Reports only when another ninth of the rows is complete. With 100 rows, y = 11 is
            // the first: 12 * 9 / 100 is 1 and 11 * 9 / 100 is 0, so it tells 11 of 20. The last
            // row tells 19.
            if ((y + 1) * 9LL / source.height != y * 9LL / source.height)
                tell(int(10 + (y + 1) * 9LL / source.height), 20);
        }
    }

    tagKblImageHeader &source, &target;
    const HeaderRows from;
    HeaderRows to;
    const Conversion how;
    std::vector<uint8_t> colors, samples;
};
} // namespace

int KblQuantize(tagKblImageHeader* source, tagKblImageHeader* target, unsigned depth, unsigned paletteSize,
                unsigned char dither, unsigned char options, void (*progress)(int, int, unsigned long),
                unsigned long user) {
    return kxlExported([&] {
        // Rows are copied one to one without scaling, so both headers must have the same size.
        if (!source || !target || source->width != target->width || source->height != target->height) return 0;
        return int(Quantizer(*source, *target, {depth, paletteSize, dither, (options & 1) != 0, progress, user}).run());
    });
}

HIMAGE KblMakeTrueColor(HIMAGE image) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(image);
        if (!reading) return 0;
        // A picture that already has 24 bits shares its pixels with the result instead of being
        // converted. The handle returned belongs to the caller.
        OwnedImage result =
            createImage(reading.pixels().bitsPerPixel == 24 ? sharedPixels(reading) : trueColor(reading.pixels()));
        KblTransferFormatData(image, result.get());
        KblTransferExifData(image, result.get());
        return result.release();
    });
}
