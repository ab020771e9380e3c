/*
 * Creates color palettes, selects them into a context and finds the entry closest to a color.
 * Palettes are shared objects behind handles, like pens and brushes.
 */
#include "platform/graphics/context.h"

HPALETTE CreatePalette(std::span<const PALETTEENTRY> entries) {
    if (entries.empty() || entries.size() > 256) return nullptr;
    return palettes().add(std::make_shared<const Palette>(Palette{{entries.begin(), entries.end()}}));
}

UINT GetNearestPaletteIndex(HPALETTE handle, COLORREF color) {
    auto palette = palettes().find(handle);
    // Index 0 is a valid answer, so failure needs a value that no palette of at most 256 entries
    // can give.
    if (!palette) return CLR_INVALID;
    std::vector<RGBQUAD> colors;
    // The order of entries is kept, so the index found in `colors` is also the index in the
    // palette.
    for (const PALETTEENTRY& entry : palette->entries)
        colors.push_back({entry.peBlue, entry.peGreen, entry.peRed});
    return UINT(nearestColor(colors, GetRValue(color), GetGValue(color), GetBValue(color)));
}

HPALETTE SelectPalette(HDC dc, HPALETTE handle, bool) {
    static const PALETTEENTRY basic[] = {{0, 0, 0}, {255, 255, 255}};
    static const HPALETTE initial = CreatePalette(basic); // returned as the previously selected one by the first call
    auto context = contexts().find(dc);
    auto palette = palettes().find(handle);
    if (!context || !palette) return nullptr;
    HPALETTE old = context->state.palette.handle;
    context->state.palette = {handle, std::move(palette)};
    return old ? old : initial;
}

UINT RealizePalette(HDC) { return 0; }
