/*
 * Draws the bar with its line and three labelled marks, and turns mouse positions into a value
 * from 0 to 1. The base class calls StartDrag at a press and Drag for positions during a drag;
 * both end in SetValue, which limits the value and requests repainting. Drawing and hit testing
 * share barRect and rowOf, so the marks react where they are shown.
 */
#include "imaging_dialogs/corrections/luminance_bar.h"

#include <algorithm>

#include "KXL5Res_corrections_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "interface/lines_and_frames.h"
#include "platform/base/numbers.h"
#include "platform/graphics/saved_state.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr RECT bar{0, 10, 60, 180}; // in pixels at 96 dpi
constexpr int markGap = 5, markSize = 10, textGap = 5;

struct Mark {
    double value;
    UINT text;
};
constexpr Mark marks[] = {{0.5, ids::SameBrightness}, {0, ids::HalfBrightness}, {1, ids::DoubleBrightness}};

RECT barRect() { return {px(bar.left), px(bar.top), px(bar.right), px(bar.bottom)}; }
// The value grows upwards while rows grow downwards. At 96 dpi, 0.5 gives 170 * 0.5 + 10 = row 95.
int rowOf(double value) { return cutHalf(barRect().height() * (1 - value) + px(bar.top)); }
} // namespace

void CLuminanceBar::SetValue(double next) {
    value = std::clamp(next, 0.0, 1.0);
    // The value can be set before the control has a window.
    if (*this) InvalidateRect(*this, nullptr, false);
}

void CLuminanceBar::Draw(HDC dc, const RECT& area) {
    const RECT rect = barRect();
    for (int y = rect.top; y < rect.bottom; ++y) {
        // The grey falls from 255 in the top row to 127 in the last one.
        const int level = int(255 - 128.0 * (y - rect.top) / rect.height());
        FillSolidRect(dc, {rect.left, y, rect.right, y + 1}, RGB(level, level, level));
    }
    Style::edge(dc, rect, false);
    // The line is two pixels wide and must stay within the bar.
    const int line = std::clamp<int>(rowOf(value), rect.top + 1, rect.bottom - 1);
    FillSolidRect(dc, {rect.left, line - 1, rect.right, line + 1}, RGB(0, 0, 0));

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, themeColor(Color::TextQuiet));
    for (const Mark& mark : marks) {
        const int tip = rect.right + px(markGap), back = tip + px(markSize), half = px(markSize) / 2,
                  y = rowOf(mark.value);
        const POINT triangle[] = {{tip, y}, {back, y - half}, {back, y + half}};
        DrawPolygon(dc, triangle, PS_SOLID, 1, themeColor(Color::TextQuiet), GetSysColor(COLOR_BTNFACE));
        RECT text{back + px(textGap), y - px(markSize), area.right, y + px(markSize)};
        DrawText(dc, ownText(mark.text), &text, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
    }
}

bool CLuminanceBar::StartDrag(POINT point) {
    const RECT rect = barRect();
    if (rect.contains(point)) return true;
    const int half = px(markSize) / 2, from = rect.right + px(markGap), to = from + px(markSize);
    for (const Mark& mark : marks) {
        const int y = rowOf(mark.value);
        if (point.x < from || point.x > to || point.y < y - half || point.y > y + half) continue;
        // Takes the exact value of the mark. No drag follows, but the base class still notifies
        // the dialog when the button is released.
        SetValue(mark.value);
        break;
    }
    return false;
}

void CLuminanceBar::Drag(POINT point) {
    const RECT rect = barRect();
    // Measures from the middle of the pixel row. Positions beyond the ends are allowed during a
    // drag, and SetValue limits them.
    SetValue(1 - (point.y + 0.5 - rect.top) / rect.height());
}
