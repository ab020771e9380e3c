/*
 * Runs two modal dialogs that copy their public fields into controls at the start and back on OK,
 * so the caller sets the fields before DoModal and reads them after it. The first dialog embeds a
 * whole format page and hands it the values through StartWith. The second maps the bits of `flags`
 * to buttons with the table `choices`, in both directions.
 */
#include "photo_browser/filters/format_dialogs.h"

#include "KPX5Res_convert_ids.h"

using namespace KPX5Res_ids;

// ---- the whole page -------------------------------------------------------------------------------------------------

CFormatSettingsDialog::CFormatSettingsDialog(HWND owner, const tagKxlFormatInfo& record)
    : CDialog(FormatSettingsDialog, owner)
    , record(record) {}

bool CFormatSettingsDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    FormatSettings start{.depth = depth, .palette = palette, .dithering = dithering};
    start.TakeRecord(record);
    // Must precede Create(), as the page would otherwise start with the stored settings.
    page.StartWith(start);
    const HWND frame = GetDlgItem(*this, FormatPlace);
    page.Create(*this);
    RECT place = GetWindowRect(frame);
    // The rectangle is in screen coordinates, but a child window is placed in those of its parent.
    // The 2 stands for its two corners.
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    SetWindowPos(page, frame, place.left, place.top, place.width(), place.height(), SWP_NOACTIVATE);
    ShowWindow(frame, SW_HIDE);
    ShowWindow(page, SW_SHOWNA);
    return true;
}

void CFormatSettingsDialog::OnOK() {
    // This call comes first because it also saves the controls into the settings that are read
    // next.
    record = page.GetExportSettings();
    const FormatSettings& settings = page.GetSettings();
    depth = settings.depth;
    palette = settings.palette;
    dithering = settings.dithering;
    CDialog::OnOK();
}

// ---- options --------------------------------------------------------------------------------------------------------

namespace {
constexpr unsigned jpegFlag = 16;
constexpr struct {
    int control;
    unsigned flag;
} choices[] = {{SavePlain, 1},       {SavePacked, 2},          {SaveLzw, 4},          {SaveFax, 8},
               {SaveJpeg, jpegFlag}, {SavePrintColours, 0x40}, {SaveInterlaced, 0x80}};
} // namespace

CFormatOptionsDialog::CFormatOptionsDialog(HWND owner, unsigned offered, unsigned flags, int quality)
    : CDialog(FormatOptionsDialog, owner)
    , flags(flags)
    , quality(quality)
    , offered(offered) {}

bool CFormatOptionsDialog::OnInitDialog() {
    field.Attach(GetDlgItem(*this, SaveQuality));
    field.SetRange(10, 100, 1);
    field.SetFormat("%3.0f");
    field.SetValue(float(quality));
    for (const auto& choice : choices) {
        // Offered 0x5F, for example, leaves every button enabled but the one for 0x80.
        EnableWindow(GetDlgItem(*this, choice.control), (offered & choice.flag) != 0);
        CheckDlgButton(*this, choice.control, (flags & choice.flag) != 0);
    }
    EnableWindow(field, (offered & jpegFlag) != 0);
    return CDialog::OnInitDialog();
}

void CFormatOptionsDialog::OnOK() {
    // Built anew from the buttons, so bits without a button in the table are lost.
    flags = 0;
    for (const auto& choice : choices)
        if (IsDlgButtonChecked(*this, choice.control)) flags |= choice.flag;
    // Without JPEG the quality given by the caller stays as it was.
    if (flags & jpegFlag) quality = int(field.GetValue());
    CDialog::OnOK();
}
