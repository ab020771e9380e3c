// Small texts beside a page. Selects the font, the colour and the direction during its lifetime.
#pragma once

#include <string_view>

#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

class MarginText {
public:
    MarginText(HDC dc, int em, COLORREF color, int angle = 0) // angle in tenths of a degree
        : dc(dc)
        , font(make(em, angle))
        , oldFont(SelectObject(dc, font))
        , oldMode(SetBkMode(dc, TRANSPARENT))
        , oldColor(SetTextColor(dc, color)) {}
    ~MarginText() {
        SetTextColor(dc, oldColor);
        SetBkMode(dc, oldMode);
        SelectObject(dc, oldFont);
        DeleteObject(font);
    }
    MarginText(const MarginText&) = delete;
    MarginText& operator=(const MarginText&) = delete;

    // y is the baseline.
    void write(int x, int y, UINT align, std::string_view text) const {
        const UINT old = SetTextAlign(dc, TA_BASELINE | align);
        TextOut(dc, x, y, text);
        SetTextAlign(dc, old);
    }

private:
    static HFONT make(int em, int angle) {
        LOGFONT look;
        look.lfHeight = -em;
        look.lfEscapement = look.lfOrientation = angle;
        look.lfFaceName = "Arial";
        return CreateFontIndirect(look);
    }

    const HDC dc;
    const HFONT font, oldFont;
    const int oldMode;
    const COLORREF oldColor;
};
