/*
 * Shows the controls for one format and writes each change straight into the settings of the page
 * that created the panel. One class serves three templates, and `shown` decides which controls are
 * filled and exchanged. A change by the user is saved first, then the controls that depend on it
 * are enabled or disabled, and at last the page is told through `changed`. When the depth changes,
 * the page calls FollowDepth, which may also replace the TIFF compression.
 */
#include "photo_browser/filters/format_options_panel.h"

#include "KPX5Res_convert_ids.h"
#include "photo_browser/filters/format_lists.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/edit.h"

using namespace KPX5Res_ids;

namespace {
using Info = tagKxlFormatInfo;
// The codes equal the positions in the list, which DoDataExchange relies on when it exchanges the
// sampling as an index.
const std::vector<CodeEntry> details{{DetailUsual, 0}, {DetailHalfAcross, 1}, {DetailHalfDown, 2}, {DetailFull, 3}};
} // namespace

UINT CFormatOptionsPanel::TemplateOf(int format) {
    switch (format) {
    case gifFormat:
    case pngFormat: return InterlaceOptions;
    case tiffFormat: return TiffOptions;
    case jpegFormat: return JpegOptions;
    }
    return 0;
}

CFormatOptionsPanel::CFormatOptionsPanel(UINT templateId, FormatSettings& settings, std::function<void()> changed)
    : CDialog(templateId)
    , shown(templateId)
    , settings(settings)
    , changed(std::move(changed)) {}

bool CFormatOptionsPanel::has(int control) const { return GetDlgItem(*this, control) != nullptr; }

bool CFormatOptionsPanel::OnInitDialog() {
    if (const int slider = shown == JpegOptions ? JpegFileQuality : shown == TiffOptions ? TiffQuality : 0)
        quality.Attach(slider, *this, 1, 100, 1, float(settings.quality), "%3.0f", ExtSliderEdit);
    if (shown == JpegOptions) FillCodes(GetDlgItem(*this, JpegSampling), details, settings.sampling);
    CDialog::OnInitDialog();
    FollowDepth();
    // From here on OnCommand treats notifications as changes by the user. Until now they came from
    // filling the controls and would have saved half-filled ones.
    showing = false;
    return true;
}

void CFormatOptionsPanel::fillCompressions() {
    std::vector<CodeEntry> entries{
        {TiffPlain, Info::plain}, {TiffPackBits, Info::packBits}, {TiffLzw, Info::lzw}, {TiffDeflate, Info::deflate}};
    // Group 4 is a fax compression that knows only black and white.
    if (settings.depth == 1) entries.push_back({TiffGroup4, Info::group4});
    if (settings.depth == 24 || settings.depth == greyDepth) entries.push_back({TiffJpeg, Info::jpeg});
    // A compression that the new depth rules out is replaced by LZW. Group 4, for example, becomes
    // LZW when the depth goes from 1 to 24.
    settings.tiffCompression =
        FillCodes(GetDlgItem(*this, TiffCompression), entries, settings.tiffCompression, Info::lzw);
}

void CFormatOptionsPanel::FollowDepth() {
    if (shown == TiffOptions) fillCompressions();
    enableControls();
}

void CFormatOptionsPanel::enableControls() {
    const auto enable = [this](int control, bool on) {
        // The calls below name controls of several templates, and those that this one lacks are
        // skipped.
        if (has(control)) EnableWindow(GetDlgItem(*this, control), on);
    };
    const int compression = settings.tiffCompression;
    if (shown == TiffOptions) quality.EnableIfWindow(compression == Info::jpeg);
    enable(TiffForPhotographs, compression == Info::lzw);
    enable(TiffPrintColours, settings.depth == 24);
    enable(JpegSampling, settings.depth != greyDepth);
    enable(JpegOptimised, !settings.progressive); // progressive files are always optimised
}

void CFormatOptionsPanel::DoDataExchange(CDataExchange& data) {
    switch (shown) {
    case InterlaceOptions: DDX_Check(data, Interlaced, settings.interlaced); break;
    case JpegOptions:
        DDX_ExtSlider(data, quality, settings.quality);
        DDX_CBIndex(data, JpegSampling, settings.sampling);
        DDX_Check(data, JpegProgressive, settings.progressive);
        DDX_Check(data, JpegOptimised, settings.optimized);
        break;
    case TiffOptions:
        DDX_ExtSlider(data, quality, settings.quality);
        // This shares `interlaced` with the check box for GIF and PNG, so the choice carries over
        // when the format changes.
        DDX_Check(data, TiffForPhotographs, settings.interlaced);
        DDX_Check(data, TiffPrintColours, settings.printColors);
        // Only for saving: when loading, fillCompressions has already selected the entry.
        if (data.saves())
            settings.tiffCompression = ChosenCode(GetDlgItem(*this, TiffCompression), settings.tiffCompression);
        break;
    }
}

Answer CFormatOptionsPanel::OnCommand(UINT id, int code, HWND control) {
    const bool isChange = code == BN_CLICKED || code == CBN_SELCHANGE || code == EN_CHANGE;
    // Commands from menus and accelerators have no control window. They go to the base class, like
    // the notifications during setup.
    if (showing || !control || !isChange) return CDialog::OnCommand(id, code, control);
    // Ticked before UpdateData, so that both settings are saved together. enableControls then
    // locks the box.
    if (id == JpegProgressive && IsDlgButtonChecked(*this, id)) CheckDlgButton(*this, JpegOptimised, 1);
    UpdateData(Exchange::Save);
    enableControls();
    changed();
    return 0;
}
