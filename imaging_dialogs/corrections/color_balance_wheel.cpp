/*
 * Draws the colour wheel and turns positions of the mouse into hue and saturation. Points become a
 * Place relative to the centre, from which both the colours of the disc and the choice are
 * derived. SetColor(), dragging and the colour picker all end in change(), which alone replaces
 * `chosen`, refreshes the three fields and requests a repaint. Sizes are converted by px() where
 * they are used.
 */
#include "imaging_dialogs/corrections/color_balance_wheel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <fmt/format.h>

#include "platform/base/numbers.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/screen_colors.h"
#include "platform/windows/theme.h"

namespace {
constexpr int middle = 75, innerRadius = 1, outerRadius = 70, markRadius = 5; // in pixels at 96 dpi
constexpr RECT firstShare{5, 152, 49, 174};
constexpr int sharePitch = 48, shareMargin = 4;

// A position relative to the centre; positive values are to the right and below.
struct Place {
    double x, y;
    double distance() const { return std::hypot(x, y); }
    double hue() const { // 0 at the top, then clockwise
        // asin() covers only the upper half, so the lower half is mirrored: right gives 0.25,
        // below 0.5, and left -0.25, which becomes 0.75. The centre has no hue, as x / 0 is
        // undefined; callers exclude it.
        const double turn = std::asin(std::clamp(x / distance(), -1.0, 1.0)) / (2 * std::numbers::pi);
        const double hue = y > 0 ? 1.5 - turn : turn;
        return hue - std::floor(hue);
    }
};

Place placeOf(POINT point) { return {double(point.x - px(middle)), double(point.y - px(middle))}; }

COLORREF blend(COLORREF a, COLORREF b, double part) {
    // `part` is the share of the first colour: 1 gives `a`, 0 gives `b`.
    const auto mix = [&](int one, int other) { return int(part * one + (1 - part) * other); };
    return RGB(mix(GetRValue(a), GetRValue(b)), mix(GetGValue(a), GetGValue(b)), mix(GetBValue(a), GetBValue(b)));
}

// The disc looks as if it were lit from the upper left, with thin edges at the rim and around the centre.
COLORREF discColor(const Place& place) {
    const int distance = roundHalfAway(place.distance()), rim = px(outerRadius), hole = px(innerRadius);
    // `lit` is 1 at the upper left (hue 0.875) and falls evenly to 0 at the lower right (hue
    // 0.375).
    const double hue = place.hue(), turned = hue + 0.125, lit = std::abs(2 * (turned - std::floor(turned)) - 1);
    const auto edge = [&](int light, int dark) { return blend(GetSysColor(light), GetSysColor(dark), lit); };
    const auto full = [&] { return HslToColour({hue, 1, 0.5}); };
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    // At 96 dpi, the rings are: up to 1, 2, then the plain disc from 3 to 67, 68, and from 69 on.
    // The rim swaps light and dark compared with the hole.
    if (distance <= hole) return blend(edge(COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW), face, 0.75);
    if (distance == hole + 1) return blend(edge(COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW), full(), 0.5);
    if (distance >= rim - 1) return blend(edge(COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT), face, 0.75);
    if (distance == rim - 2) return blend(edge(COLOR_3DDKSHADOW, COLOR_BTNHIGHLIGHT), full(), 0.5);
    return HslToColour({hue, 1, 0.75});
}
} // namespace

const MessageMap& CColorBalanceWheel::GetMessageMap() const {
    static const MessageMap map{
        DrawnControl::GetMessageMap(),
        on<WM_MBUTTONDOWN>(&CColorBalanceWheel::OnMButtonDown),
        on<WM_MBUTTONUP>(&CColorBalanceWheel::OnMButtonUp),
    };
    return map;
}

void CColorBalanceWheel::OnAttach() {
    int id = 1;
    for (CEdit& share : shares) {
        // At 96 dpi, the fields begin at 5, 53 and 101, below the square of 150 pixels that Draw()
        // fills.
        const int left = firstShare.left + sharePitch * (id - 1);
        share.Create(*this, id++, {px(left), px(firstShare.top), px(left + firstShare.width()), px(firstShare.bottom)},
                     WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP | ES_RIGHT | ES_READONLY);
        SendMessage(share, EM_SETMARGINS, 0, MAKELPARAM(px(shareMargin), px(shareMargin)));
    }
    // Fills the new fields; a colour set before they existed was only stored.
    change(chosen);
}

void CColorBalanceWheel::SetColor(COLORREF color) {
    const Hsl hsl = RgbToHsl(color);
    change({hsl.hue, hsl.saturation, chosen.lightness});
}

void CColorBalanceWheel::change(const Hsl& next) {
    chosen = next;
    const COLORREF color = HslToColour(chosen);
    const int channels[] = {GetRValue(color), GetGValue(color), GetBValue(color)};
    // Channel 0 is shown as 74.9, 128 as 100.0 and 255 as 124.9.
    for (int i = 0; i < 3; ++i)
        if (shares[i]) SetWindowText(shares[i], fmt::format("{:.1f}", FactorOf(channels[i]) * 100));
    if (*this) InvalidateRect(*this, nullptr, false);
}

void CColorBalanceWheel::Draw(HDC dc, const RECT&) {
    const int side = 2 * px(middle);
    std::vector<uint32_t> pixels(size_t(side) * size_t(side));
    for (int y = 0, i = 0; y < side; ++y)
        for (int x = 0; x < side; ++x, ++i) {
            const Place place = placeOf({x, y});
            const double distance = place.distance();
            const bool isDisc = distance >= px(innerRadius) && distance < px(outerRadius);
            const COLORREF color = isDisc ? discColor(place) : GetSysColor(COLOR_BTNFACE);
            // The bitmap wants blue in the lowest byte, whereas a COLORREF has red there.
            pixels[size_t(i)] = uint32_t(GetRValue(color) << 16 | GetGValue(color) << 8 | GetBValue(color));
        }
    // The negative height puts the first row at the top, as the loop above fills it.
    const BITMAPINFO info{{.biWidth = side, .biHeight = -side, .biBitCount = 32}, {}};
    SetDIBitsToDevice(dc, 0, 0, side, side, 0, 0, 0, side, pixels.data(), info);

    // The reverse of Place::hue(): hue 0 gives half a turn, whose cosine of -1 puts the marker at
    // the top.
    const double angle = (0.5 - chosen.hue) * 2 * std::numbers::pi, distance = chosen.saturation * px(outerRadius);
    const int x = roundHalfAway(px(middle) + distance * std::sin(angle)),
              y = roundHalfAway(px(middle) + distance * std::cos(angle)), radius = px(markRadius);
    const CPen black = CreatePen(PS_SOLID, px(2), RGB(0, 0, 0));
    const Selected pen(dc, black);
    const Selected brush(dc, GetStockBrush(StockBrush::Null));
    // Ellipse() excludes the right and lower border, hence the 1 that keeps the marker centred.
    Ellipse(dc, x - radius, y - radius, x + radius + 1, y + radius + 1);
}

// Also true in the centre, where the marker is initially.
bool CColorBalanceWheel::StartDrag(POINT point) { return placeOf(point).distance() < px(outerRadius); }

void CColorBalanceWheel::Drag(POINT point) {
    const Place place = placeOf(point);
    const double distance = place.distance();
    // The centre has no hue, so the previous one is kept. Beyond the rim, the saturation stays at
    // 1 while the hue still follows the mouse.
    change({distance > 0 ? place.hue() : chosen.hue, std::min(distance / px(outerRadius), 1.0), chosen.lightness});
}

void CColorBalanceWheel::OnMButtonUp(UINT, POINT point) {
    // The capture taken at the press brings the release here even over other windows. Without it,
    // there is no pick to finish.
    if (GetCapture() != *this) return;
    ReleaseCapture();
    ClientToScreen(*this, &point);
    change(RgbToHsl(GetScreenColor(point)));
    TellEnd();
}
