/*
 * Creates a font when find() first meets a look, measures it in document units and reuses it for
 * equal looks. All fonts share one memory context, so what dcFor() returns fits its font only
 * until the next call. The destructor frees everything.
 */
#include "drawing/objects/text_fonts.h"

#include <algorithm>
#include <tuple>

#include "drawing/objects/text_services.h"

int TextFonts::Font::kerning(char32_t first, char32_t second) const {
    // The binary search needs `pairs` sorted by first, then second character; a pair that isn't
    // listed gives 0.
    const auto pair =
        std::ranges::lower_bound(pairs, std::tuple(uint32_t(first), uint32_t(second)), {},
                                 [](const KERNINGPAIR& each) { return std::tuple(each.wFirst, each.wSecond); });
    return pair != pairs.end() && pair->wFirst == first && pair->wSecond == second ? pair->iKernAmount : 0;
}

TextFonts::TextFonts()
    : dc(CreateCompatibleDC(nullptr)) {
    if (!dc) throw std::bad_alloc();
}

TextFonts::~TextFonts() {
    // The context goes first, since GDI can't delete a font that is still selected into one.
    DeleteDC(dc);
    for (const Font& font : fonts)
        DeleteObject(font.handle);
}

const TextFonts::Font& TextFonts::find(const TextLook& look) {
    const auto known = std::ranges::find(fonts, look, &Font::look);
    if (known != fonts.end()) return *known;
    constexpr double unitsPerPoint = 25400.0 / 72;
    Font& font = fonts.emplace_back();
    font.look = look;
    font.em = look.size * unitsPerPoint;
    font.handle = CreateFontIndirect(logFontOf(look.face, look.flags, look.charSet, font.em));
    TEXTMETRIC metrics;
    // dcFor() also leaves the font selected for GetKerningPairs() below.
    GetTextMetrics(dcFor(font), &metrics);
    font.ascent = metrics.tmAscent;
    font.height = metrics.tmHeight;
    font.leading = metrics.tmExternalLeading;
    font.pairs = GetKerningPairs(dc);
    return font;
}

HDC TextFonts::dcFor(const Font& font) {
    SelectObject(dc, font.handle);
    return dc;
}
