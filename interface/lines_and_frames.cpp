/*
 * Draws lines, outlines, gradients and frames for owner-drawn controls, and shortens text to a
 * width. The frames and highlights take their base colours from GetSysColor(), vary them with
 * AdjustColor() and pass them on to the simpler functions. Horizontal and diagonal gradients are
 * prepared in a ColorRow, a bitmap one pixel high, and copied with BitBlt; vertical ones are
 * filled pixel by pixel. between() supplies the colours for all three. The functions keep no state
 * between calls.
 */
#include "interface/lines_and_frames.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"
#include "platform/windows/theme.h"

namespace {
// Mixes the colours; part: 0 to 1.
COLORREF between(COLORREF from, COLORREF to, double part) {
    part = std::clamp(part, 0.0, 1.0);
    // The difference is calculated as int, so it may be negative when a channel falls. Half way
    // from 0 to 255 is 127.5, which is rounded to 128.
    const auto channel = [&](int a, int b) { return int(std::lround(a + (b - a) * part)); };
    return RGB(channel(GetRValue(from), GetRValue(to)), channel(GetGValue(from), GetGValue(to)),
               channel(GetBValue(from), GetBValue(to)));
}

// A row of pixels with a gradient, to be copied at once.
class ColorRow {
public:
    template <typename ColorAt>
    ColorRow(HDC like, int length, ColorAt colorAt)
        : dc(like) {
        // The bitmap is at least one pixel wide, even if the length is 0 and the loop writes
        // nothing.
        const Pixels pixels = createPixels({std::max(length, 1), 1, 32, true});
        // Without pixels no bitmap is selected, and the row has no gradient to copy.
        if (!pixels) return;
        for (int i = 0; i < length; ++i) {
            const COLORREF color = colorAt(i);
            uint8_t* pixel = pixels->row(0) + 4 * i;
            // 32-bit pixels are stored as blue, green, red, alpha, the reverse of the order in
            // RGB().
            pixel[0] = GetBValue(color);
            pixel[1] = GetGValue(color);
            pixel[2] = GetRValue(color);
            pixel[3] = 255;
        }
        bitmap = bitmapFromPixels(pixels);
        SelectObject(dc, bitmap);
    }
    operator HDC() const { return dc; }

private:
    // Must stay before `dc`: members are destroyed in reverse order, so the context goes first and
    // the bitmap is no longer selected when it is deleted.
    CBitmap bitmap;
    CMemoryDC dc;
};

void drawOutlined(HDC dc, HPEN pen, HBRUSH brush, auto draw) {
    const Selected line(dc, pen);
    const Selected inside(dc, brush);
    draw();
}
} // namespace

LookState lookOf(const DRAWITEMSTRUCT& item) {
    // The bits are independent of each other; an item can be focused, hot and pressed at the same
    // time.
    LookState look;
    look.pressed = item.itemState & ODS_SELECTED;
    look.hot = item.itemState & ODS_HOTLIGHT;
    look.focused = item.itemState & ODS_FOCUS;
    look.disabled = item.itemState & ODS_DISABLED;
    return look;
}

COLORREF AdjustColor(COLORREF color, int delta) {
    // Each channel is limited on its own, so a large delta can change the hue and can't be undone
    // by the opposite one: (200, 100, 0) plus 150 gives (255, 250, 150).
    const auto channel = [delta](int value) { return std::clamp(value + delta, 0, 255); };
    return RGB(channel(GetRValue(color)), channel(GetGValue(color)), channel(GetBValue(color)));
}

void DrawTextEllipsis(HDC dc, std::string& text, int width) {
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    // A text exactly as wide as `width` counts as too wide, here and in the loop.
    if (size.cx < width) return;
    for (std::string_view rest = text; !rest.empty();) {
        // Shortening comes before measuring, so each round makes progress, and the last one tries
        // the dots alone: "abc" becomes "ab...", "a..." and "...". `rest` points into `text`,
        // which therefore must not change before the loop is left.
        rest = rest.substr(0, previousBorder(rest, rest.size()));
        const std::string shorter = std::string(rest) + "...";
        GetTextExtentPoint(dc, shorter, &size);
        if (size.cx >= width) continue;
        text = shorter;
        return;
    }
    text.clear();
}

void DrawLine(HDC dc, int x1, int y1, int x2, int y2, int penStyle, int width, COLORREF color) {
    // Declared before `line`, so that the pen is destroyed only after `line` is gone. The other
    // functions keep the same order.
    const CPen pen = CreatePen(penStyle, width, color);
    const Selected line(dc, pen);
    MoveToEx(dc, x1, y1);
    LineTo(dc, x2, y2);
}

void DrawSolidLine(HDC dc, int x1, int y1, int x2, int y2, COLORREF color) {
    DrawLine(dc, x1, y1, x2, y2, PS_SOLID, 1, color);
}

void DrawRectOutline(HDC dc, int left, int top, int right, int bottom, int penStyle, int width, COLORREF color) {
    const CPen pen = CreatePen(penStyle, width, color);
    // The null brush leaves the inside of the rectangle as it is.
    drawOutlined(dc, pen, GetStockBrush(StockBrush::Null), [&] { Rectangle(dc, left, top, right, bottom); });
}

void FillSolidRect(HDC dc, int left, int top, int right, int bottom, COLORREF color) {
    FillSolidRect(dc, RECT{left, top, right, bottom}, color);
}

void DrawPolygon(HDC dc, std::span<const POINT> points, int penStyle, int width, COLORREF pen, COLORREF fill) {
    const CPen line = CreatePen(penStyle, width, pen);
    const CBrush inside = CreateSolidBrush(fill);
    drawOutlined(dc, line, inside, [&] { Polygon(dc, points); });
}

void DrawGradientLineH(HDC dc, int fromX, int toX, int y, COLORREF from, COLORREF to) {
    const int length = toX - fromX;
    if (length <= 0) return;
    // Dividing by the length means that the last pixel stops just short of `to`: 4 pixels get the
    // parts 0, 0.25, 0.5 and 0.75.
    const ColorRow row(dc, length, [&](int i) { return between(from, to, double(i) / length); });
    BitBlt(dc, fromX, y, length, 1, row, 0, 0, SRCCOPY);
}

void DrawGradientLineV(HDC dc, int fromY, int toY, int x, COLORREF from, COLORREF to) {
    // If toY isn't greater than fromY, the loop doesn't run, and nothing is divided by zero.
    for (int y = fromY; y < toY; ++y)
        FillSolidRect(dc, RECT{x, y, x + 1, y + 1}, between(from, to, double(y - fromY) / (toY - fromY)));
}

void FillDiagonalGradient(HDC dc, int left, int top, int right, int bottom, COLORREF from, COLORREF to) {
    const int width = right - left, height = bottom - top;
    if (width <= 0 || height <= 0) return;
    // The colour is constant along lines from the lower left to the upper right, so each row is the previous one moved
    // by a pixel.
    const double diagonal = std::hypot(width, height);
    // The pixel at (x, y) has the colour number x + y, whose distance from the corner along the 45
    // degree direction is (x + y) / sqrt(2). In a square of 100 the far corner gets the part 0.99,
    // but in an area of 100 x 10 only 0.76.
    const ColorRow row(dc, width + height, [&](int i) { return between(from, to, i / std::sqrt(2.0) / diagonal); });
    for (int y = 0; y < height; ++y)
        BitBlt(dc, left, top + y, width, 1, row, y, 0, SRCCOPY);
}

void Draw3DGradientBorder(HDC dc, int left, int top, int right, int bottom, COLORREF light, COLORREF dark) {
    // The brightest edge colour of the skin instead of white, which would be too bright on a dark skin.
    const COLORREF bright = GetSysColor(COLOR_BTNHILIGHT);
    DrawGradientLineH(dc, left, right, top, light, bright);
    DrawGradientLineV(dc, top, bottom, left, light, bright);
    // The lower and right lines come last and so decide the colour of the corners they share with
    // the other two.
    DrawGradientLineH(dc, left, right, bottom - 1, bright, dark);
    DrawGradientLineV(dc, top, bottom, right - 1, bright, dark);
}

void FillSelectionHighlight(HDC dc, int x, int y, int width, int height) {
    const COLORREF color = GetSysColor(COLOR_HIGHLIGHT);
    FillDiagonalGradient(dc, x, y, x + width, y + height, color, AdjustColor(color, 150));
}

void FillButtonGradient(HDC dc, int x, int y, int width, int height) {
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    FillDiagonalGradient(dc, x, y, x + width, y + height, AdjustColor(face, -45), AdjustColor(face, 35));
}

void DrawSunkenFrame(HDC dc, int x, int y, int width, int height) {
    if (width <= 0 || height <= 0) return;
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    DrawRectOutline(dc, x, y, x + width, y + height, PS_SOLID, 1, AdjustColor(face, -70));
    // One pixel further inside than the outline. What lies within this second border isn't
    // painted.
    Draw3DGradientBorder(dc, x + 1, y + 1, x + width - 1, y + height - 1, AdjustColor(face, 15),
                         AdjustColor(face, -35));
}

void DrawFlatFrame(HDC dc, int x, int y, int width, int height) {
    if (width <= 0 || height <= 0) return;
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    DrawRectOutline(dc, x, y, x + width, y + height, PS_SOLID, 1, AdjustColor(face, -70));
    FillSolidRect(dc, RECT{x + 1, y + 1, x + width - 1, y + height - 1}, face);
}
