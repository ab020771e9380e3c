#include "platform/classes/font_dialog.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "Platform_common_dialogs_ids.h"
#include "platform/classes/color_dialog.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace ids = Platform_ids;

namespace {
constexpr int usualSizes[] = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};
constexpr int pointsPerInch = 72, boldFrom = 600, bold = 700, regular = 400;

int dotsPerInch() { return GetDeviceCaps(CClientDC(nullptr), LOGPIXELSY); }

int pointsOf(const LOGFONT& font) {
    int height = std::abs(int(font.lfHeight));
    if (font.lfHeight > 0) { // a positive height is that of the cell; it is converted to that of the em
        CClientDC dc(nullptr);
        CFont whole = CreateFontIndirect(font);
        Selected selected(dc, whole);
        TEXTMETRIC metrics;
        if (GetTextMetrics(dc, &metrics)) height -= int(metrics.tmInternalLeading);
    }
    return int(std::lround(double(height) * pointsPerInch / dotsPerInch()));
}
} // namespace

CFontDialog::CFontDialog(const LOGFONT& font, COLORREF color, HWND owner)
    : CDialog(ids::FontDialog, owner, platformResources())
    , font(font)
    , color(color) {}

const MessageMap& CFontDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(LBN_SELCHANGE, ids::FontFamily, &CFontDialog::OnChoice),
        notice(LBN_SELCHANGE, ids::FontStyle, &CFontDialog::OnChoice),
        notice(LBN_SELCHANGE, ids::FontSize, &CFontDialog::OnChoice),
        command(ids::FontUnderline, &CFontDialog::OnChoice),
        command(ids::FontStrikeOut, &CFontDialog::OnChoice),
        command(ids::ChooseFontColor, &CFontDialog::OnColor),
    };
    return map;
}

bool CFontDialog::OnInitDialog() {
    families.Attach(GetDlgItem(*this, ids::FontFamily));
    styles.Attach(GetDlgItem(*this, ids::FontStyle));
    sizes.Attach(GetDlgItem(*this, ids::FontSize));
    sample.draw = [this](HDC dc, const RECT& area) { drawSample(dc, area); };
    sample.Attach(GetDlgItem(*this, ids::FontSample));
    colorSample.draw = [this](HDC dc, const RECT& area) { FillSolidRect(dc, area, color); };
    colorSample.Attach(GetDlgItem(*this, ids::FontColor));

    EnumFontFamilies(CClientDC(nullptr), {}, [&](const FontFamily& family) {
        families.AddString(family.font.lfFaceName);
        return true;
    });
    families.SetCurSel(families.FindStringExact(font.lfFaceName));
    for (int text : {ids::FontRegular, ids::FontItalic, ids::FontBold, ids::FontBoldItalic})
        styles.AddString(LoadString(platformResources(), UINT(text)));
    styles.SetCurSel((font.lfWeight >= boldFrom ? 2 : 0) + font.lfItalic);
    std::vector<int> points(std::begin(usualSizes), std::end(usualSizes));
    int now = std::max(pointsOf(font), 1);
    if (!std::ranges::binary_search(points, now)) points.insert(std::ranges::upper_bound(points, now), now);
    for (int each : points)
        sizes.AddString(std::to_string(each), each);
    sizes.SetCurSel(int(std::ranges::find(points, now) - points.begin()));
    CheckDlgButton(*this, ids::FontUnderline, font.lfUnderline);
    CheckDlgButton(*this, ids::FontStrikeOut, font.lfStrikeOut);
    return CDialog::OnInitDialog();
}

void CFontDialog::OnChoice() {
    if (int family = families.GetCurSel(); family >= 0) font.lfFaceName = families.GetText(family);
    if (int style = styles.GetCurSel(); style >= 0) {
        font.lfWeight = style >= 2 ? bold : regular;
        font.lfItalic = style % 2;
    }
    if (int size = sizes.GetCurSel(); size >= 0)
        font.lfHeight = -int(std::lround(double(sizes.GetItemData(size)) * dotsPerInch() / pointsPerInch));
    font.lfUnderline = IsDlgButtonChecked(*this, ids::FontUnderline);
    font.lfStrikeOut = IsDlgButtonChecked(*this, ids::FontStrikeOut);
    InvalidateRect(sample);
}

void CFontDialog::OnColor() {
    CColorDialog dialog(color, *this);
    if (dialog.DoModal() != IDOK) return;
    color = dialog.color;
    InvalidateRect(sample);
    InvalidateRect(colorSample);
}

void CFontDialog::drawSample(HDC dc, const RECT& area) const {
    // Texts are usually printed, so the sample has a white background. Light colours are shown on black.
    const bool isLight = 3 * GetRValue(color) + 6 * GetGValue(color) + GetBValue(color) > 7 * 255;
    FillSolidRect(dc, area, isLight ? RGB(0, 0, 0) : RGB(255, 255, 255));
    CFont shown = CreateFontIndirect(font);
    Selected selected(dc, shown);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, color);
    RECT place = area;
    DrawText(dc, LoadString(platformResources(), ids::FontSampleText), &place,
             DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
