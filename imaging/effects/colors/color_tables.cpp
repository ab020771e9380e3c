/*
 * Exports fixed palettes and functions that read or change the colour table of an image. Access to
 * an image goes through two helpers: changeColors() holds a write lock while its callback runs,
 * withColors() a read lock. Both skip the callback if the table is empty, so callbacks can rely on
 * at least one colour. Colours arrive as COLORREF or PALETTEENTRY, with red first, and are stored
 * as RGBQUAD, with blue first.
 */
#include <algorithm>
#include <array>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/palettes.h"
#include "imaging/effects/colors/color_match.h"
#include "imaging/effects/colors/palette_tools.h"

namespace {
template <size_t count>
std::array<PALETTEENTRY, count> entriesOf(const std::array<RGBQUAD, count>& colors) {
    std::array<PALETTEENTRY, count> entries;
    std::transform(colors.begin(), colors.end(), entries.begin(), [](const RGBQUAD& color) {
        return PALETTEENTRY{color.rgbRed, color.rgbGreen, color.rgbBlue, 0};
    });
    return entries;
}

// Ignores the highest byte of the COLORREF. 0x00FF8000 has blue 255, green 128 and red 0.
RGBQUAD quadOf(COLORREF color) { return {GetBValue(color), GetGValue(color), GetRValue(color), 0}; }

// Modifies the palette of an image; returns 0 if it has none.
template <typename Change>
int changeColors(HIMAGE image, Change change) {
    return kxlExported([&] {
        const WriteLock writing(image);
        return writing && !writing->pixels->colors.empty() ? int(change(writing.pixels().colors)) : 0;
    });
}

// Reads from the palette of an image; returns `other` if it has none.
template <typename Value, typename Look>
Value withColors(HIMAGE image, Value other, Look look) {
    // `other` remains the result unless the callback has returned a value.
    Value value = other;
    errorOf([&] {
        const ReadLock reading(image);
        if (reading && !reading.pixels().colors.empty()) value = look(reading.pixels().colors);
    });
    return value;
}
} // namespace

const PALETTEENTRY* KBLGetHardPalette() {
    return kxlExported([&] {
        // Converted at the first call and kept until the program ends, so callers may hold on to
        // the pointer and must not free it.
        static const auto entries = entriesOf(hardPalette());
        return entries.data();
    });
}
const PALETTEENTRY* KBLGetWindows16Palette() {
    return kxlExported([&] {
        static const auto entries = entriesOf(standardPalette());
        return entries.data();
    });
}
const PALETTEENTRY* KBLGetFinePalette() {
    return kxlExported([&] {
        static const auto entries = entriesOf(finePalette());
        return entries.data();
    });
}
HPALETTE KBLGetHPalette() {
    // All callers share this handle. Deleting it would break later calls, which return the same
    // one.
    static const HPALETTE palette = CreatePalette({KBLGetHardPalette(), 256});
    return palette;
}

int KBLSet256PaletteToDC(HDC dc, int background) {
    // Palettes matter only for devices with 256 colours; for others, such as 32 bits in one plane,
    // nothing is selected.
    if (GetDeviceCaps(dc, BITSPIXEL) * GetDeviceCaps(dc, PLANES) != 8) return 0;
    // The palette has to be selected before it can be realized. It stays selected, and the former
    // one is not returned to the caller.
    SelectPalette(dc, KBLGetHPalette(), background != 0);
    return int(RealizePalette(dc));
}

int KBLFillDIBColorTable(HIMAGE image) {
    // The lock is held just until the return, and the result is 0 for each image.
    const ReadLock takesThemOver(image);
    return 0;
}

int KBLSetNewPalette(HIMAGE image, const PALETTEENTRY* entries, int count) {
    return changeColors(image, [&](std::vector<RGBQUAD>& colors) {
        // Surplus entries are ignored, and colours beyond `count` stay as they are. A null pointer
        // changes nothing and gives 0.
        for (int i = 0; entries && i < std::min(count, int(colors.size())); ++i)
            colors[size_t(i)] = {entries[i].peBlue, entries[i].peGreen, entries[i].peRed, 0};
        return entries != nullptr;
    });
}

int KBLSetColorToPalette(HIMAGE image, int index, COLORREF color) {
    return changeColors(image, [&](std::vector<RGBQUAD>& colors) {
        if (index < 0 || size_t(index) >= colors.size()) return false;
        colors[size_t(index)] = quadOf(color);
        return true;
    });
}

COLORREF KBLGetColorFromPalette(HIMAGE image, int index) {
    return withColors(image, CLR_INVALID, [&](const std::vector<RGBQUAD>& colors) {
        // CLR_INVALID can't be mistaken for a colour, since RGB() leaves the highest byte 0.
        if (index < 0 || size_t(index) >= colors.size()) return CLR_INVALID;
        const RGBQUAD& color = colors[size_t(index)];
        return RGB(color.rgbRed, color.rgbGreen, color.rgbBlue);
    });
}

int KBLGetColorIndexFromPalette(HIMAGE image, COLORREF color) {
    return withColors(image, -1, [&](const std::vector<RGBQUAD>& colors) {
        // If the colour occurs more than once, the lowest index is returned. The reserved byte is
        // not compared.
        const auto found = std::find_if(colors.begin(), colors.end(),
                                        [&](const RGBQUAD& one) { return packed(one) == packed(quadOf(color)); });
        return found == colors.end() ? -1 : int(found - colors.begin());
    });
}

int KBLGetNearestColorIndex(HIMAGE image, COLORREF color) {
    return withColors(image, 0, [&](const std::vector<RGBQUAD>& colors) {
        const uint32_t wanted = packed(quadOf(color));
        auto found = colors.end();
        // The first mask has all bits, so an equal colour wins. Red levels 100 and 101 match in
        // the second test, when the lowest red bit is gone. The last mask is 0 and fits the first
        // entry, so `found` is valid afterwards.
        matchCoarser([&](uint32_t mask) {
            found = std::find_if(colors.begin(), colors.end(),
                                 [&](const RGBQUAD& one) { return (packed(one) & mask) == (wanted & mask); });
            return found != colors.end();
        });
        return int(found - colors.begin());
    });
}

int KBLSetNewColorPaletteFrom(HIMAGE target, HIMAGE source) {
    // The source stays locked for reading while the target is changed. If the source has 16
    // colours and the target 256, the other 240 are kept.
    return withColors(source, 0, [&](const std::vector<RGBQUAD>& from) {
        return changeColors(target, [&](std::vector<RGBQUAD>& colors) {
            std::copy_n(from.begin(), std::min(from.size(), colors.size()), colors.begin());
            return true;
        });
    });
}
