/*
 * Converts the colours of one image into a target image that the caller has created.
 * KblConvertColors checks the request, describes source, target and the optional mask by headers,
 * puts prescribed colours into the target header and leaves the conversion to KblQuantize.
 */
#include <algorithm>
#include <memory>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/effects/image_header.h"

namespace {
constexpr unsigned blackAndWhite = 1, greys = 35, trueColors = 24;

using Header = std::unique_ptr<tagKblImageHeader, void (*)(tagKblImageHeader*)>;

Header headerOf(HIMAGE image) {
    Header header(KblCreateImageHeader(image), KblDeleteImageHeader);
    if (!header) throw KxlError::badArgument;
    return header;
}

// Used for the types 4 and 8, which can't do without the structure. Only the low byte of the
// method counts, as KblQuantize receives no more than that: 0x104 is refused like 4.
void checkFewColors(const tagKblConvertColorsStruct* wish) {
    constexpr uint32_t onlyForTwoColors[] = {4, 6, 7, 8};
    if (!wish || wish->colors < 2 || wish->colors > 256 || wish->paletteCount > 256 ||
        std::ranges::count(onlyForTwoColors, wish->method & 0xFF))
        throw KxlError::badArgument;
}

// A palette from the caller wins over the built-in colours. An empty result, as for type 8 without
// a palette, prescribes nothing.
std::vector<KblPaletteColor> fixedColors(unsigned type, const tagKblConvertColorsStruct* wish) {
    std::vector<KblPaletteColor> colors;
    if (wish && wish->palette) {
        // The count is limited here because KblConvertColors checks it only for the types 4 and 8.
        for (const PALETTEENTRY& entry : std::span(wish->palette, std::min(wish->paletteCount, 256u)))
            colors.push_back({entry.peRed, entry.peGreen, entry.peBlue});
    }
    if (!colors.empty()) return colors;
    if (type == blackAndWhite) return {{0, 0, 0}, {255, 255, 255}};
    for (int i = 0; type == greys && i < 256; ++i)
        colors.push_back({BYTE(i), BYTE(i), BYTE(i)});
    return colors;
}
} // namespace

int KblConvertColors(HIMAGE source, HIMAGE target, HIMAGE mask, unsigned type, unsigned option,
                     const tagKblConvertColorsStruct* colors, void (*progress)(int, int, unsigned long),
                     unsigned long userData) {
    return kxlExported([&] {
        constexpr unsigned types[] = {blackAndWhite, 4, 8, trueColors, greys};
        if (!source || !target || !std::ranges::count(types, type)) throw KxlError::badArgument;
        if (type == 4 || type == 8) checkFewColors(colors);
        OwnedImage plain; // a copy in 24 bits, for sources of 16 or 32 bits
        if (const ReadLock reading(source); reading && reading.pixels().bitsPerPixel > 8)
            plain = OwnedImage(reading.pixels().bitsPerPixel == 24 ? HIMAGE(0) : KblMakeTrueColor(source));
        // The headers are declared after the 24-bit copy, so they are destroyed before the image
        // that they describe.
        const Header from = headerOf(plain ? plain.get() : source), to = headerOf(target);
        if (mask) {
            from->mask.reset(KblCreateImageHeader(mask));
            if (from->mask && from->mask->bitsPerSample == 1) from->mask->planes[0].kind = KblPlane::transparentBits;
        }
        const std::vector<KblPaletteColor> fixed = fixedColors(type, colors);
        // The smaller of both sizes keeps the copy below within the header's palette.
        to->paletteCount = int(std::min(fixed.size(), to->palette.size()));
        std::copy_n(fixed.begin(), to->paletteCount, to->palette.begin());
        if (!KblQuantize(from.get(), to.get(), type, colors ? colors->colors : 0, uint8_t(colors ? colors->method : 0),
                         uint8_t(option), progress, userData))
            throw KxlError::failed;
        return 1;
    });
}
