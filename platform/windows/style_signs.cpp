// Icons and pictures of the style, cached for each colour.
#include <map>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"
#include "platform/windows/style_pictures.h"

HMODULE platformResources() {
    static HMODULE module = LoadResourceLibrary("Platform");
    return module;
}

namespace {
// Each pair of sign and colour is loaded once, and the result is kept, even a null handle. Callers
// share the bitmap and must not delete it.
HBITMAP signBitmap(UINT sign, COLORREF color) {
    static std::map<std::pair<UINT, COLORREF>, HBITMAP> kept;
    auto [place, missing] = kept.try_emplace({sign, color});
    if (missing) place->second = LoadBitmapInColor(platformResources(), sign, color);
    return place->second;
}

// Draws three marks side by side: off, on, and on but disabled. With a size of 16 the bitmap is 48
// by 16 and the marks start at x = 0, 16 and 32. Nothing is cached here, so each call makes a new
// bitmap.
HBITMAP tabChecks() {
    const int size = px(look::tabCheck), count = 3;
    Pixels pixels = createPixels({count * size, size, 32, true});
    if (!pixels) return nullptr;
    HBITMAP bitmap = bitmapFromPixels(pixels);
    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP old = SelectObject(dc, bitmap);
    FillSolidRect(dc, {0, 0, count * size, size}, themeColor(Color::Face));
    for (int i = 0; i < count; ++i) {
        LookState state;
        state.disabled = i == 2;
        Style::checkMark(dc, i * size, 0, i == 0 ? MarkState::Off : MarkState::On, state, size);
    }
    // The bitmap is returned, so it has to leave the context before the context is deleted.
    SelectObject(dc, old);
    DeleteDC(dc);
    return bitmap;
}
} // namespace

HBITMAP drawnPicture(std::string_view name) { return name == "tab-checks" ? tabChecks() : nullptr; }

void Style::icon(HDC dc, int x, int y, UINT sign, COLORREF color) {
    HBITMAP bitmap = signBitmap(sign, color);
    auto info = GetBitmapInfo(bitmap);
    if (!info) return;
    HDC memory = CreateCompatibleDC(dc);
    HBITMAP old = SelectObject(memory, bitmap);
    AlphaBlend(dc, x, y, info->bmWidth, info->bmHeight, memory, 0, 0, info->bmWidth, info->bmHeight, 255);
    SelectObject(memory, old);
    DeleteDC(memory);
}

SIZE Style::iconSize(UINT sign) {
    // The size is read from the cached bitmap, so asking for it already loads the icon in the
    // colour Color::Icon.
    auto info = GetBitmapInfo(signBitmap(sign, themeColor(Color::Icon)));
    return info ? SIZE{info->bmWidth, info->bmHeight} : SIZE{};
}
