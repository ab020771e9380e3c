/*
 * Paints a button as a sample of its colour, which setColor stores before it requests a repaint.
 */
#include "tools/KVect5/style/swatch_button.h"

#include "interface/lines_and_frames.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"

const MessageMap& SwatchButton::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&SwatchButton::OnDrawItem),
    };
    return map;
}

void SwatchButton::setColor(std::optional<COLORREF> newColor) {
    if (shown == newColor) return;
    shown = newColor;
    InvalidateRect(*this);
}

void SwatchButton::OnDrawItem(const DRAWITEMSTRUCT& item) {
    const RECT& rect = item.rcItem;
    const int gap = px(4);
    FillSolidRect(item.hDC, rect, GetSysColor(COLOR_BTNFACE));
    // The swatch comes last and is smaller by the gap on each side, so the border of the button
    // stays visible.
    Style::button(item.hDC, rect, lookOf(item));
    drawSwatch(item.hDC, grown(rect, -gap), shown);
}

void drawSwatch(HDC dc, const RECT& place, std::optional<COLORREF> color) {
    FillSolidRect(dc, place, color.value_or(GetSysColor(COLOR_WINDOW)));
    // The line aims one step past the upper right pixel: for a square of 10 at the origin it runs
    // from (0, 9) to (10, -1).
    if (!color)
        DrawLine(dc, place.left, place.bottom - 1, place.right, place.top - 1, PS_SOLID, px(1),
                 themeColor(Color::Error));
}
