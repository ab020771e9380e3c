// The fonts of the desktop, as a provider of the font manager.
#include <algorithm>
#include <vector>

#include "common/drawing/fonts.h"
#include "drawing/objects/font_provider.h"
#include "drawing/services/class_table.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/objects/component.h"
#include "platform/windows/theme.h"

namespace {
// A small T, the symbol for scalable fonts. All fonts are scalable.
HBITMAP typeSymbol() {
    struct Symbol {
        COLORREF color = 0;
        CBitmap picture;
    };
    static auto& symbol = *new Symbol;
    const COLORREF color = GetSysColor(COLOR_GRAYTEXT); // depends on the skin
    if (symbol.picture && symbol.color == color) return symbol.picture;
    const int size = px(9), stem = px(1), top = 2 * stem;
    CMemoryDC dc(nullptr, {size, size});
    FillSolidRect(dc, {0, 0, size, size}, RGB(255, 255, 255)); // white is the transparent colour
    FillSolidRect(dc, {stem, top, size - stem, top + stem}, color);
    FillSolidRect(dc, {size / 2, top, size / 2 + stem, size}, color);
    symbol = {color, std::move(dc.bitmap)};
    return symbol.picture;
}

// Created on first use: enumerating fonts is slow, and most users of the library don't need them.
const std::vector<LOGFONT>& desktopFonts() {
    static const std::vector<LOGFONT> all = [] {
        std::vector<LOGFONT> found;
        const HDC dc = CreateCompatibleDC(nullptr);
        EnumFontFamilies(dc, {}, [&](const FontFamily& family) {
            found.push_back(family.font);
            return true;
        });
        DeleteDC(dc);
        std::ranges::sort(found, {}, &LOGFONT::lfFaceName);
        return found;
    }();
    return all;
}

class CSystemFonts final : public Component<IVnxFontProvider> {
public:
    HRESULT Attach(IVnxFontManager*) override { return S_OK; }
    int GetFontCount() override { return int(desktopFonts().size()); }
    HRESULT GetFontName(int index, std::string* name) override {
        *name = desktopFonts()[size_t(index)].lfFaceName;
        return S_OK;
    }
    HRESULT GetTypeSymbol(int, HBITMAP* symbol) override {
        *symbol = typeSymbol();
        return *symbol ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT FillLogFont(int index, float size, int charSet, LOGFONT* font) override {
        *font = desktopFonts()[size_t(index)];
        font->lfHeight = -px(int(size));
        font->lfCharSet = BYTE(charSet);
        return S_OK;
    }
};

const LibraryClasses classes{{CLSID_VnxSystemFontProvider, makeComponent<CSystemFonts>}};
} // namespace
