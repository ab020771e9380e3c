#include <algorithm>

#include "imaging/effects/transparency.h"
#include "photo_browser/publishing/script/pictures.h"
#include "platform/graphics/gdi.h"

namespace {
constexpr COLORREF black = 0, white = 0xFFFFFF;

// A memory context with a font, and the picture that it draws into.
class Pad {
public:
    explicit Pad(const LOGFONT& description)
        : dc(CreateCompatibleDC(nullptr))
        , font(CreateFontIndirect(description))
        , oldFont(SelectObject(dc, font)) {
        SetBkMode(dc, TRANSPARENT);
    }
    ~Pad() {
        if (oldBitmap) SelectObject(dc, oldBitmap);
        SelectObject(dc, oldFont);
        DeleteObject(font);
        DeleteDC(dc);
    }
    Pad(const Pad&) = delete;
    void drawInto(HIMAGE image) { oldBitmap = SelectObject(dc, KBLGetBitmap(image)); }

    const HDC dc;

private:
    const HFONT font, oldFont;
    HBITMAP oldBitmap = nullptr;
};

void drawOutlined(Pad& pad, const std::string& text, RECT place, UINT format, const TextLook& look) {
    if (look.outline > 0 && BeginPath(pad.dc)) {
        RECT lines = place;
        DrawText(pad.dc, text, &lines, format);
        EndPath(pad.dc);
        const HPEN pen = CreatePen(PS_SOLID, 2 * look.outline, look.outlineColor), before = SelectObject(pad.dc, pen);
        StrokePath(pad.dc);
        SelectObject(pad.dc, before);
        DeleteObject(pen);
    }
    SetTextColor(pad.dc, look.color);
    DrawText(pad.dc, text, &place, format);
}

// White letters on black as a plane.
OwnedImage planeOf(HIMAGE letters) {
    const int width = KBLWidth(letters), height = KBLHeight(letters);
    OwnedImage plane = filledPlane(width, height, 0);
    if (!plane) return plane;
    const uint8_t* from = KBLGetBits(letters);
    uint8_t* to = KBLGetBits(plane.get());
    for (int y = 0; y < height; ++y, from += KBLGetScanBytes(letters), to += KBLGetScanBytes(plane.get()))
        for (int x = 0; x < width; ++x)
            to[x] = from[3 * x];
    return plane;
}
} // namespace

OwnedImage RenderTextImage(const std::string& text, int width, const TextLook& look) {
    const int outline = std::max(0, look.outline), wrapping = width - 2 * outline;
    if (wrapping < 1) return {};
    const UINT format = DT_WORDBREAK | DT_NOPREFIX | (look.flags & GFX_TEXT_CENTER ? DT_CENTER : DT_LEFT) |
                        (look.flags & GFX_TEXT_RIGHT ? DT_RIGHT : DT_LEFT);
    Pad pad(look.font);
    RECT measured{0, 0, wrapping, 0};
    DrawText(pad.dc, text, &measured, format | DT_CALCRECT);
    const int height = std::max(1, measured.bottom);
    OwnedImage image = filledImage(width, height + 2 * outline, look.background);
    if (!image) return {};
    pad.drawInto(image.get());
    drawOutlined(pad, text, {outline, outline, outline + wrapping, outline + height}, format, look);
    return image;
}

OwnedImage captionImage(const std::string& text, int width, const TextLook& look) {
    OwnedImage image = RenderTextImage(text, width, look);
    if (!image || !(look.flags & GFX_TEXT_TRANSPARENT)) return image;
    TextLook letters = look;
    letters.background = black;
    letters.color = letters.outlineColor = white;
    KBLSetImageTransparentEx(image.get(), planeOf(RenderTextImage(text, width, letters).get()).release());
    return image;
}
