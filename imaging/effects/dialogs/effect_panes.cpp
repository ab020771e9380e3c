/*
 * Draws the two custom controls of the effect dialogs, a picture and a colour sample, inside a
 * sunken frame. Changes only invalidate a pane; the work is done at the next WM_PAINT, where
 * EffectPane calls `make` if its picture is out of date. Clicks are reported relative to the
 * picture, together with its shown size.
 */
#include "imaging/effects/dialogs/effect_panes.h"

#include <algorithm>

#include "imaging/effects/painting.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

void registerEffectPanes() {
    const auto add = [](const char* name, StockCursor cursor) {
        // Each dialog calls this, so a class that already exists is left alone.
        if (!GetClassInfo(name, nullptr))
            RegisterClass({CS_HREDRAW | CS_VREDRAW, CWnd::Procedure, LoadCursor(cursor), nullptr, name});
    };
    add("KBLPREVIEW", StockCursor::Cross);
    add("KBLCOLORPREVIEW", StockCursor::Arrow);
}

namespace {
// Draws a sunken frame, dark at the top and left, light at the bottom and right. Returns the area inside.
RECT drawFrame(HDC dc, const RECT& area) {
    const int line = px(1);
    const COLORREF dark = GetSysColor(COLOR_BTNSHADOW), light = GetSysColor(COLOR_BTNHILIGHT);
    FillSolidRect(dc, {area.left, area.top, area.right, area.top + line}, dark);
    FillSolidRect(dc, {area.left, area.top, area.left + line, area.bottom}, dark);
    FillSolidRect(dc, {area.left, area.bottom - line, area.right, area.bottom}, light);
    FillSolidRect(dc, {area.right - line, area.top, area.right, area.bottom}, light);
    // A negative amount shrinks the area by the width of the line on each side.
    return grown(area, -line);
}
} // namespace

// ---- a picture ------------------------------------------------------------------------------------------------------

const MessageMap& EffectPane::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&EffectPane::OnPaint),
        on<WM_LBUTTONDOWN>(&EffectPane::OnLButtonDown),
    };
    return map;
}

// Several calls before the next painting lead to a single call of `make`.
void EffectPane::Change() {
    stale = true;
    InvalidateRect(*this);
}

SIZE EffectPane::Room() const {
    RECT client;
    GetClientRect(*this, &client);
    // Subtracts the frame on both sides, as drawFrame does. At least 1 is returned, so that a tiny
    // pane doesn't ask for an empty picture.
    return {std::max<LONG>(client.right - 2 * px(1), 1), std::max<LONG>(client.bottom - 2 * px(1), 1)};
}

RECT EffectPane::pictureRect() const {
    const int width = KBLWidth(image.get()), height = KBLHeight(image.get());
    const SIZE room = Room();
    // Centres the picture: with a line of 1, room for 193 rows and a height of 155, top is 1 + 38
    // / 2 = 20.
    const int left = px(1) + (room.cx - width) / 2, top = px(1) + (room.cy - height) / 2;
    return {left, top, left + width, top + height};
}

void EffectPane::OnPaint() {
    const CPaintDC dc(*this);
    if (std::exchange(stale, false) && make) image = make();
    RECT client;
    GetClientRect(*this, &client);
    const RECT inside = drawFrame(dc, client);
    if (image) {
        const RECT at = pictureRect();
        paintImage(dc, image.get(), at, inside);
        // Keeps the fill below from painting over the picture, which would flicker.
        ExcludeClipRect(dc, at.left, at.top, at.right, at.bottom);
    }
    FillSolidRect(dc, inside, GetSysColor(COLOR_BTNFACE));
}

void EffectPane::OnLButtonDown(UINT, POINT point) {
    if (!image || !clicked) return;
    const RECT at = pictureRect();
    // Clicks beside the picture count as its nearest pixel. With left 10 and right 210, x = 5
    // gives 0 and x = 250 gives 199.
    clicked({std::clamp(point.x, at.left, at.right - 1) - at.left, std::clamp(point.y, at.top, at.bottom - 1) - at.top},
            {at.width(), at.height()});
}

// ---- a colour -------------------------------------------------------------------------------------------------------

const MessageMap& EffectColorPane::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&EffectColorPane::OnPaint)};
    return map;
}

void EffectColorPane::SetColor(COLORREF newColor) {
    color = newColor;
    InvalidateRect(*this);
}

void EffectColorPane::OnPaint() {
    const CPaintDC dc(*this);
    RECT client;
    GetClientRect(*this, &client);
    const RECT inside = drawFrame(dc, client);
    if (!ramp) {
        FillSolidRect(dc, inside, color);
        return;
    }
    // A COLORREF holds red in the lowest byte, then green and blue.
    const int red = int(color & 255), green = int(color >> 8 & 255), blue = int(color >> 16 & 255);
    const int least = std::min({red, green, blue}), width = inside.width();
    for (int x = 0; x < width; ++x) {
        const int level = x * 256 / width;
        // Keeps the differences between the channels while the level rises. For 200, 100, 50, the
        // left end is 150, 50, 0, and level 128 gives 255 (limited from 278), 178, 128.
        const auto shade = [&](int channel) { return std::min(channel - least + level, 255); };
        FillSolidRect(dc, {inside.left + x, inside.top, inside.left + x + 1, inside.bottom},
                      RGB(shade(red), shade(green), shade(blue)));
    }
}
