/*
 * Lets the user choose a colour by numbers, by hexadecimal text, on a plane of saturation and
 * value, on a strip of hues or from a palette. Each way of input ends in show(), which stores the
 * colour, derives hue, saturation and value from it, fills in the fields and has the pictures
 * redrawn. The fields report those changes like typed ones, so a flag keeps their handlers from
 * answering. The hue is kept apart from the colour, since greys have none.
 */
#include "platform/classes/color_dialog.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "Platform_common_dialogs_ids.h"
#include "platform/base/numbers.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/up_down.h"
#include "platform/windows/style.h"

namespace ids = Platform_ids;

namespace {

struct Hsv {
    double hue, saturation, value;
};

// Hue runs from 0 to 6 with red at 0, green at 2 and blue at 4. RGB(255, 128, 0) gives hue 0.502,
// saturation 1 and value 1.
Hsv hsvOf(COLORREF color) {
    double red = GetRValue(color) / 255.0, green = GetGValue(color) / 255.0, blue = GetBValue(color) / 255.0;
    double most = std::max({red, green, blue}), range = most - std::min({red, green, blue});
    // Greys have no hue, which -1 tells the caller. Returning here also avoids dividing by zero,
    // for black in the saturation too.
    if (range == 0) return {-1, 0, most};
    double hue = most == red     ? (green - blue) / range
                 : most == green ? 2 + (blue - red) / range
                                 : 4 + (red - green) / range;
    // The hue is negative if red is the strongest and blue exceeds green: RGB(255, 0, 255) gives
    // -1, which becomes 5.
    return {hue < 0 ? hue + 6 : hue, range / most, most};
}

// Each channel lies between the value and value * (1 - saturation), depending on its distance from
// the hue. For hue 0.502 with saturation and value 1, the parts taken away are 0, 0.498 and 1,
// which gives RGB(255, 128, 0). Because of fmod, hue 6 is the same red as hue 0.
COLORREF colorOf(const Hsv& hsv) {
    auto channel = [&](double offset) {
        double place = std::fmod(offset + hsv.hue, 6.0);
        double part = std::clamp(std::min(place, 4 - place), 0.0, 1.0);
        return BYTE(roundHalfAway(255 * (hsv.value - hsv.value * hsv.saturation * part)));
    };
    return RGB(channel(5), channel(3), channel(1));
}

// Calculates the colour of each pixel and draws all of them with one call.
void drawPixels(HDC dc, const RECT& area, auto colorAt) {
    // The negative height puts the top row first in memory, in the order in which the loop fills
    // the pixels.
    BITMAPINFO info{{.biWidth = area.width(), .biHeight = -area.height(), .biBitCount = 32}, {}};
    std::vector<uint32_t> pixels(size_t(area.width()) * size_t(area.height()));
    for (int y = 0, i = 0; y < area.height(); ++y)
        for (int x = 0; x < area.width(); ++x, ++i) {
            COLORREF color = colorAt(x, y);
            // A COLORREF has red in its lowest byte, but a 32-bit bitmap has blue there, so the
            // channels change places.
            pixels[size_t(i)] = uint32_t(GetRValue(color) << 16 | GetGValue(color) << 8 | GetBValue(color));
        }
    SetDIBitsToDevice(dc, area.left, area.top, area.width(), area.height(), 0, 0, 0, area.height(), pixels.data(),
                      info);
}

void drawMark(HDC dc, const RECT& mark) { // white and black, to be visible on every colour
    Style::frame(dc, mark, RGB(0, 0, 0));
    RECT inner = grown(mark, -1);
    Style::frame(dc, inner, RGB(255, 255, 255));
}

constexpr int ownColumns = 8;
// The palette has two rows of eight. In an area of 160 by 40, index 10 is in column 2 of row 1, at
// {40, 20, 60, 40}.
RECT ownPlace(const RECT& area, size_t index) {
    int width = area.width() / ownColumns, height = area.height() / 2;
    int x = int(index) % ownColumns * width, y = int(index) / ownColumns * height;
    return {x, y, x + width, y + height};
}

// The order must be that of the channel arrays in show() and OnNumber(), which use the same index.
constexpr int channelFields[] = {ids::RedField, ids::GreenField, ids::BlueField};

} // namespace

CColorDialog::CColorDialog(COLORREF color, HWND owner)
    : CDialog(ids::ColorDialog, owner, platformResources())
    , color(color)
    , before(color) {
    customColors.fill(RGB(255, 255, 255));
}

const MessageMap& CColorDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(EN_CHANGE, ids::RedField, &CColorDialog::OnNumber),
        notice(EN_CHANGE, ids::GreenField, &CColorDialog::OnNumber),
        notice(EN_CHANGE, ids::BlueField, &CColorDialog::OnNumber),
        notice(EN_CHANGE, ids::WebField, &CColorDialog::OnWeb),
        command(ids::KeepColor, &CColorDialog::OnKeep),
    };
    return map;
}

bool CColorDialog::OnInitDialog() {
    plane.draw = [this](HDC dc, const RECT& area) { drawPlane(dc, area); };
    plane.pick = [this](POINT point) { pickOnPlane(point); };
    hues.draw = [this](HDC dc, const RECT& area) { drawHues(dc, area); };
    hues.pick = [this](POINT point) { pickHue(point); };
    // The upper half shows the current colour and the lower half the initial one, for comparison.
    sample.draw = [this](HDC dc, const RECT& area) {
        FillSolidRect(dc, {0, 0, area.right, area.bottom / 2}, color);
        FillSolidRect(dc, {0, area.bottom / 2, area.right, area.bottom}, before);
    };
    own.draw = [this](HDC dc, const RECT& area) { drawOwn(dc, area); };
    own.pick = [this](POINT point) { pickOwn(point); };
    plane.Attach(GetDlgItem(*this, ids::ColorPlane));
    hues.Attach(GetDlgItem(*this, ids::HueStrip));
    sample.Attach(GetDlgItem(*this, ids::ColorSample));
    own.Attach(GetDlgItem(*this, ids::OwnColors));
    for (int spin : {ids::RedSpin, ids::GreenSpin, ids::BlueSpin})
        SendDlgItemMessage(*this, spin, UDM_SETRANGE32, 0, 255);
    show(color);
    return CDialog::OnInitDialog();
}

void CColorDialog::show(COLORREF changed, HWND source) {
    color = changed;
    Hsv now = hsvOf(color);
    // Without this condition, a pick on the white or black edge of the plane would lose the hue,
    // and the plane would change its colour under the pointer.
    if (now.hue >= 0) hue = now.hue;
    saturation = now.saturation;
    value = now.value;

    // Setting a field's text causes EN_CHANGE. If OnNumber ran after the first field was set, it
    // would mix the new red with the old green and blue.
    showing = true;
    const int channels[] = {GetRValue(color), GetGValue(color), GetBValue(color)};
    for (int i = 0; i < 3; ++i)
        if (GetDlgItem(*this, channelFields[i]) != source) SetDlgItemInt(*this, channelFields[i], channels[i]);
    if (GetDlgItem(*this, ids::WebField) != source)
        SetDlgItemText(*this, ids::WebField, fmt::format("{:02X}{:02X}{:02X}", channels[0], channels[1], channels[2]));
    showing = false;
    for (HWND each : {HWND(plane), HWND(hues), HWND(sample)})
        InvalidateRect(each);
}

// ---- typed values -----------------------------------------------------------------------------------------------

void CColorDialog::OnNumber() {
    if (showing) return;
    int channels[3];
    for (int i = 0; i < 3; ++i)
        channels[i] = std::clamp(GetDlgItemInt(*this, channelFields[i]), 0, 255);
    // The field with the focus keeps its text, so that the caret doesn't jump while the user
    // types. 300 stays there although 255 is used.
    show(RGB(channels[0], channels[1], channels[2]), GetFocus());
}

void CColorDialog::OnWeb() {
    std::string text = GetDlgItemText(*this, ids::WebField);
    std::erase(text, ' ');
    if (!showing && text.starts_with('#')) text.erase(0, 1);
    // Unfinished input leaves the colour as it is until there are exactly six digits. The check
    // also ensures that stoul can't throw.
    if (showing || text.size() != 6 || text.find_first_not_of("0123456789abcdefABCDEF") != text.npos) return;
    unsigned number = unsigned(std::stoul(text, nullptr, 16));
    show(RGB(number >> 16, number >> 8 & 255, number & 255), GetDlgItem(*this, ids::WebField));
}

void CColorDialog::OnKeep() {
    customColors[chosen] = color;
    // The next colour goes to the following place, and after the last one to the first again.
    chosen = (chosen + 1) % customColors.size();
    InvalidateRect(own);
}

// ---- the pointer ------------------------------------------------------------------------------------------------

void CColorDialog::pickOnPlane(POINT point) {
    RECT area = GetClientRect(plane);
    // Dividing by the width less one lets the last pixel reach exactly 1, so that full saturation
    // can be picked. The maximum prevents a division by zero.
    double x = double(point.x) / std::max<LONG>(area.right - 1, 1),
           y = double(point.y) / std::max<LONG>(area.bottom - 1, 1);
    show(colorOf({hue, x, 1 - y}));
}

void CColorDialog::pickHue(POINT point) {
    RECT area = GetClientRect(hues);
    // The hue is set before show() is called, because a grey colour wouldn't bring it back: the
    // strip then moves its mark though the colour stays the same.
    hue = 6.0 * point.y / std::max<LONG>(area.bottom, 1);
    show(colorOf({hue, saturation, value}));
}

void CColorDialog::pickOwn(POINT point) {
    RECT area = GetClientRect(own);
    for (size_t i = 0; i < customColors.size(); ++i)
        if (RECT place = ownPlace(area, i);
            point.x >= place.left && point.x < place.right && point.y >= place.top && point.y < place.bottom) {
            chosen = i;
            show(customColors[i]);
        }
    InvalidateRect(own);
}

// ---- drawing ----------------------------------------------------------------------------------------------------

void CColorDialog::drawPlane(HDC dc, const RECT& area) const {
    double right = std::max<LONG>(area.right - 1, 1), bottom = std::max<LONG>(area.bottom - 1, 1);
    drawPixels(dc, area, [&](int x, int y) { return colorOf({hue, x / right, 1 - y / bottom}); });
    int x = cut(saturation * right), y = cut((1 - value) * bottom), size = px(5);
    // Right and bottom are exclusive, so one is added to have the chosen pixel in the centre.
    drawMark(dc, {x - size, y - size, x + size + 1, y + size + 1});
}

void CColorDialog::drawHues(HDC dc, const RECT& area) const {
    // Full saturation and value keep the strip the same for each chosen colour. An empty area has
    // no pixels, so nothing is divided by zero.
    drawPixels(dc, area, [&](int, int y) { return colorOf({6.0 * y / area.bottom, 1, 1}); });
    int y = cut(hue / 6 * area.bottom);
    drawMark(dc, {area.left, y - px(3), area.right, y + px(3)});
}

void CColorDialog::drawOwn(HDC dc, const RECT& area) const {
    FillSolidRect(dc, area, themeColor(Color::Face));
    for (size_t i = 0; i < customColors.size(); ++i) {
        RECT place = ownPlace(area, i), inner = grown(place, -1);
        FillSolidRect(dc, inner, customColors[i]);
        Style::frame(dc, inner, themeColor(Color::FieldBorder));
        if (i == chosen) drawMark(dc, inner);
    }
}
