/*
 * Lets the user choose the file, size, colours and compression of an exported picture on the pages
 * of one dialog. The choices are kept in `options`, and the show functions set the controls from
 * there, because one choice can change or rule out others. Handlers therefore change `options`
 * first and then call the show functions for what may have changed. Clicks without a handler of
 * their own end in takeOptions, which reads the remaining buttons together. The caller gets the
 * choices from result().
 */
#include "file_dialogs/export_bmp_dialog.h"

#include <algorithm>

#include <fmt/format.h>

#include "FileDlg5Res_export_ids.h"
#include "file_dialogs/byte_sizes.h"
#include "file_dialogs/choices.h"
#include "file_dialogs/depth_text.h"
#include "file_dialogs/state.h"
#include "imaging/core/formats.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/file_dialog.h"
#include "platform/shell/size_text.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

namespace {
// The last entry of each table matters, because showChoice selects it when no button has the
// value: 300 dpi selects OwnResolution, and an unlisted width selects OwnSize.
constexpr Choice depths[] = {{ids::Depth24, 24}, {ids::Depth8, 8}, {ids::Depth4, 4}, {ids::Depth1, 1}};
constexpr Choice ditherings[] = {{ids::DitherPattern, 1}, {ids::DitherSpread, 2}, {ids::DitherNone, 0}};
constexpr Choice palettes[] = {{ids::PaletteFitted, 1}, {ids::PaletteStandard, 0}};
constexpr Choice methods[] = {{ids::MethodRunLengths, RunLengths},
                              {ids::MethodPacked, PackedCompression},
                              {ids::MethodFax, FaxCompression},
                              {ids::MethodJpeg, JpegCompression},
                              {ids::MethodNone, NoCompression}};
// These are bits that are added to the one chosen method in `compress`, so each has its own check
// instead of being a choice.
constexpr Choice switches[] = {{ids::ForPrinting, CmykColors}, {ids::Interlaced, InterlacedPicture}};
constexpr Choice resolutions[] = {{ids::Resolution75, 75}, {ids::Resolution150, 150}, {ids::OwnResolution, 0}};
constexpr int ownSize = 0;
constexpr Choice widths[] = {{ids::Size640, 640}, {ids::Size800, 800}, {ids::OwnSize, ownSize}};
// The preset sizes have sides of 4:3, such as 640 x 480 and 800 x 600.
constexpr int heightFor(int width) { return width * 3 / 4; }

// The buttons SizeInPixels and SizeByResolution are in neither of the next two lists. They must
// stay enabled so that the user can switch between the groups.
constexpr int sizeControls[] = {ids::Size640,      ids::Size800,     ids::OwnSize,       ids::WidthLabel,
                                ids::PictureWidth, ids::HeightLabel, ids::PictureHeight, ids::KeepProportions};
constexpr int resolutionControls[] = {ids::Resolution75, ids::Resolution150, ids::OwnResolution, ids::ResolutionLabel,
                                      ids::Resolution};
constexpr int ditheringControls[] = {ids::DitheringLabel, ids::DitherNone,    ids::DitherPattern,  ids::DitherSpread,
                                     ids::PaletteLabel,   ids::PaletteFitted, ids::PaletteStandard};

void enable(HWND dialog, std::span<const int> controls, bool on) {
    for (const int id : controls)
        EnableWindow(GetDlgItem(dialog, id), on);
}
} // namespace

// The path given by the caller counts as agreed. OnOK asks about replacing a file only if the path
// has changed since.
CExportBmpDialog::CExportBmpDialog(HWND owner, const tagBMPEXPORTOPTIONS& record, std::string title)
    : PagedDialog(ids::PictureExport, owner, ownTexts())
    , options(record)
    , title(std::move(title))
    , agreed(record.path) {}

tagBMPEXPORTOPTIONS CExportBmpDialog::result() const {
    tagBMPEXPORTOPTIONS chosen = options.record;
    // The page shown last is stored, so that a dialog opened with this record starts with it.
    chosen.posTab = page;
    return chosen;
}

const MessageMap& CExportBmpDialog::GetMessageMap() const {
    using Dialog = CExportBmpDialog;
    // Built once and shared by all dialogs of this class. Buttons for dithering, palette, method
    // and the other checks are left out on purpose: OnCommand passes them to takeOptions.
    static const MessageMap map{
        PagedDialog::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::PictureFormat, &Dialog::OnFormat),
        command(ids::Browse, &Dialog::OnBrowse),
        command(ids::SizeInPixels, &Dialog::OnSizeMode),
        command(ids::SizeByResolution, &Dialog::OnSizeMode),
        command(ids::Size640, &Dialog::OnSizePreset),
        command(ids::Size800, &Dialog::OnSizePreset),
        command(ids::OwnSize, &Dialog::OnOwnSize),
        command(ids::Resolution75, &Dialog::OnSizePreset),
        command(ids::Resolution150, &Dialog::OnSizePreset),
        command(ids::OwnResolution, &Dialog::OnOwnSize),
        notice(EN_CHANGE, ids::PictureWidth, &Dialog::OnNumber),
        notice(EN_CHANGE, ids::PictureHeight, &Dialog::OnNumber),
        notice(EN_CHANGE, ids::Resolution, &Dialog::OnNumber),
        notice(EN_CHANGE, ids::Quality, &Dialog::OnNumber),
        command(ids::KeepProportions, &Dialog::OnProportions),
        command(ids::Depth24, &Dialog::OnDepth),
        command(ids::Depth8, &Dialog::OnDepth),
        command(ids::Depth4, &Dialog::OnDepth),
        command(ids::Depth1, &Dialog::OnDepth),
    };
    return map;
}

Answer CExportBmpDialog::OnCommand(UINT id, int code, HWND control) {
    // The base class goes first, so a click that has an entry in the map never gets to
    // takeOptions.
    const Answer handled = PagedDialog::OnCommand(id, code, control);
    if (handled || code != BN_CLICKED) return handled;
    takeOptions();
    return 0;
}

// ---- opening --------------------------------------------------------------------------------------------------------

void CExportBmpDialog::PrepareTemplate(DialogTemplate& description) {
    // Without a title, the one in the template stays.
    if (!title.empty()) description.title = title;
}

bool CExportBmpDialog::OnInitDialog() {
    const tagBMPEXPORTOPTIONS& record = options.record;
    std::vector<UINT> pages = {ids::FilePage, ids::SizePage, ids::ColorsPage, ids::CompressionPage};
    // The page for drawings exists only if the lowest bit of `options` is set.
    if (record.options & 1) pages.push_back(ids::DrawingPage);
    // The list and the number fields must be filled and attached before takeFile selects a format
    // and showSizes writes the numbers.
    addFormats();
    addNumbers();
    ground.Attach(GetDlgItem(*this, ids::GroundColor));
    ground.SetColor(record.bkgndcolor);

    // These are set only here, at the start. Checks that a change of format or depth can affect
    // are set by show() instead.
    const Choice checks[] = {{ids::SizeInPixels, record.isSizeXY},
                             {ids::SizeByResolution, record.isSizeDPI},
                             {ids::KeepProportions, record.isProportion},
                             {ids::SmoothEdges, record.antialiasing},
                             {ids::HasGroundColor, record.isbkgndcolor}};
    for (const Choice& check : checks)
        CheckDlgButton(*this, check.id, check.value);
    showChoice(*this, ditherings, record.dithering);
    showChoice(*this, palettes, record.ditherPalette);
    takeFile(record.path, record.format);
    showSizes();
    showPresets();
    show();
    // Until now, OnNumber has ignored the changes caused by filling the fields.
    ready = true;
    return addPages(ids::PictureTabs, pages, record.posTab);
}

void CExportBmpDialog::addFormats() {
    formats.Attach(GetDlgItem(*this, ids::PictureFormat));
    KblFormatRecord format;
    // The format's id is kept with the entry, since OnFormat and takeFile identify formats by it
    // and not by their position in the list.
    for (int i = 0; KBLEnumerateExportFormats(i, &format); ++i)
        formats.AddString(fmt::format("{} (*{})", format.name, format.extension), format.id);
}

void CExportBmpDialog::addNumbers() {
    const struct {
        CNumberEdit& field;
        int id, least, most;
        const char* format;
    } numbers[] = {
        {width, ids::PictureWidth, BitmapExport::smallestSide, BitmapExport::largestSide, "%.0f"},
        {height, ids::PictureHeight, BitmapExport::smallestSide, BitmapExport::largestSide, "%.0f"},
        {resolution, ids::Resolution, BitmapExport::lowestResolution, BitmapExport::highestResolution, "%.0f dpi"},
        {quality, ids::Quality, BitmapExport::lowestQuality, BitmapExport::highestQuality, "%.0f"},
    };
    for (const auto& [field, id, least, most, format] : numbers) {
        field.Attach(GetDlgItem(*this, id));
        field.SetRange(float(least), float(most), 1);
        field.SetFormat(format);
    }
    // The other three fields get their values from showSizes, which doesn't know the quality.
    quality.SetValue(float(options.record.jpegQuality));
}

// ---- the user's choices ---------------------------------------------------------------------------------------------

void CExportBmpDialog::OnFormat() {
    const int format = int(formats.GetItemData(formats.GetCurSel()));
    KblFormatRecord record;
    if (!KBLGetFormatName(format, &record)) return;
    options.setFormat(format);
    // `agreed` keeps the old path. If drawing.bmp becomes drawing.png, OnOK will therefore ask
    // before it replaces an existing drawing.png.
    takeFile(path::withExtension(options.record.path, record.extension), format);
    show();
}

void CExportBmpDialog::OnBrowse() {
    std::string path = options.record.path, folder;
    // The file dialog counts types from 1, the list from 0.
    int type = formats.GetCurSel() + 1;
    const std::string caption = LoadString(ownTexts(), ids::SaveExportAs);
    if (GetFileSave(nullptr, path, nullptr, *this, OfferBitmapFormats, caption.c_str(), folder, &type, nullptr, nullptr,
                    nullptr, nullptr) != IDOK)
        return;
    // A path chosen in the file dialog needs no second question in OnOK.
    agreed = path;
    const int format = KBLGetFormatFileNDA(path.c_str());
    takeFile(path, format);
    if (format == options.record.format) return;
    // Taken from the list and not from `format`: if the file's format can't be written, takeFile
    // has left the selection alone, and the options get the format that the list still shows.
    options.setFormat(int(formats.GetItemData(formats.GetCurSel())));
    show();
}

// The format may have changed the extension, so that another file would be replaced.
void CExportBmpDialog::OnOK() {
    // If the user refuses, the base class isn't called and the dialog stays open.
    if (options.record.path == agreed || MayReplaceFile(*this, options.record.path)) PagedDialog::OnOK();
}

// If the format can't be written, the selected format doesn't change.
void CExportBmpDialog::takeFile(const std::string& path, int format) {
    options.record.path = path;
    SetDlgItemText(*this, ids::PicturePath, displayText(path));
    SetDlgItemText(*this, ids::PictureName, displayText(path::fileName(path)));
    // Only the selection changes here. Storing the format in the options is up to the caller,
    // because setFormat may change other options too.
    for (int i = 0; i < formats.GetCount(); ++i)
        if (formats.GetItemData(i) == format) formats.SetCurSel(i);
}

void CExportBmpDialog::OnSizeMode(UINT id) {
    tagBMPEXPORTOPTIONS& record = options.record;
    // Exactly one of the two modes is on after a click, whatever the record contained before.
    record.isSizeXY = id == ids::SizeInPixels;
    record.isSizeDPI = !record.isSizeXY;
    CheckDlgButton(*this, ids::SizeInPixels, record.isSizeXY);
    CheckDlgButton(*this, ids::SizeByResolution, record.isSizeDPI);
    showPresets();
    enableControls();
}

void CExportBmpDialog::OnSizePreset(UINT id) {
    const Choice* dpi = std::ranges::find(resolutions, int(id), &Choice::id);
    if (dpi != std::end(resolutions)) {
        options.setResolution(dpi->value);
    } else {
        // The search can't fail as long as the message map sends only buttons from `resolutions`
        // and `widths` to this handler. A new preset needs an entry in one of these tables.
        const int pixels = std::ranges::find(widths, int(id), &Choice::id)->value;
        // The height is stored first, so that setWidth has the last word on the values that depend
        // on the width. For Size800 it starts from 600.
        options.record.sizeY = heightFor(pixels);
        options.setWidth(pixels);
    }
    showSizes();
}

void CExportBmpDialog::OnNumber(UINT id) {
    using Record = tagBMPEXPORTOPTIONS;
    // Connects each field with its value in the record and with the function that sets it, so that
    // all four share the same steps.
    const struct {
        int id;
        CNumberEdit& field;
        int32_t Record::*value;
        void (BitmapExport::*set)(int);
    } numbers[] = {{ids::PictureWidth, width, &Record::sizeX, &BitmapExport::setWidth},
                   {ids::PictureHeight, height, &Record::sizeY, &BitmapExport::setHeight},
                   {ids::Resolution, resolution, &Record::sizeDPI, &BitmapExport::setResolution},
                   {ids::Quality, quality, &Record::jpegQuality, &BitmapExport::setQuality}};
    for (const auto& [own, field, value, set] : numbers) {
        // NoReason means that the program itself has set the number. Without this test, the calls
        // of SetValue in showSizes would come back here.
        if (own != int(id) || !ready || field.GetReason() == NoReason) continue;
        // Setting a value also changes the others. So it is set only if the rounded number has really changed.
        if (const int wanted = int(field.GetValue()); wanted != options.record.*value) (options.*set)(wanted);
        // The field in which the user is typing isn't rewritten, as that would disturb an
        // unfinished number. After any other kind of change it also shows the stored value.
        showSizes(field.GetReason() == TypingReason ? &field : nullptr);
        showPresets();
    }
}

void CExportBmpDialog::OnProportions() {
    options.record.isProportion = IsDlgButtonChecked(*this, ids::KeepProportions) != 0;
    // The width stays the same. Setting it again applies the new state of the check to the height.
    options.setWidth(options.record.sizeX);
    showSizes();
    showPresets();
}

void CExportBmpDialog::OnDepth() {
    // Goes through setDepth instead of changing bpp directly, and show() then displays whatever
    // else has changed with it.
    options.setDepth(chosenValue(*this, depths, options.record.bpp));
    show();
}

void CExportBmpDialog::takeOptions() {
    tagBMPEXPORTOPTIONS& record = options.record;
    // The references lead into the record, so the loop stores each state directly.
    const std::pair<int, int32_t&> checks[] = {{ids::Greys, record.grayScale},
                                               {ids::SmoothEdges, record.antialiasing},
                                               {ids::TransparentGround, record.transparent},
                                               {ids::HasGroundColor, record.isbkgndcolor}};
    for (const auto& [id, value] : checks)
        value = IsDlgButtonChecked(*this, id) != 0;
    record.dithering = chosenValue(*this, ditherings, 0);
    record.ditherPalette = chosenValue(*this, palettes, 0);
    // The method replaces the old value, including its switches. Only the switches that are
    // checked now are added again, so clearing a check removes its bit.
    record.compress = chosenValue(*this, methods, NoCompression);
    for (const Choice& each : switches)
        if (IsDlgButtonChecked(*this, each.id)) record.compress |= each.value;
    record.bkgndcolor = ground.GetColor();
    // Needed because these choices affect other controls: Greys, for instance, disables those for
    // dithering.
    show();
}

// ---- showing --------------------------------------------------------------------------------------------------------

void CExportBmpDialog::show() {
    const tagBMPEXPORTOPTIONS& record = options.record;
    showChoice(*this, depths, record.bpp);
    // The buttons stand for the method alone, so `compress` with its switches wouldn't match any
    // of them once a switch is on.
    showChoice(*this, methods, options.method());
    for (const Choice& each : switches)
        CheckDlgButton(*this, each.id, (record.compress & each.value) != 0);
    CheckDlgButton(*this, ids::Greys, record.grayScale);
    CheckDlgButton(*this, ids::TransparentGround, record.transparent);
    enableControls();
    showFacts();
}

void CExportBmpDialog::showSizes(const CNumberEdit* typedIn) {
    const std::pair<CNumberEdit&, int> numbers[] = {
        {width, options.record.sizeX}, {height, options.record.sizeY}, {resolution, options.record.sizeDPI}};
    // Fields are compared by address. With null, none is left out and all three are written.
    for (const auto& [field, value] : numbers)
        if (&field != typedIn) field.SetValue(float(value));
    showFacts();
}

void CExportBmpDialog::showPresets() {
    const tagBMPEXPORTOPTIONS& record = options.record;
    showChoice(*this, resolutions, record.sizeDPI);
    // Both sides must fit a preset. 640 x 480 selects Size640, but 640 x 400 gives ownSize. 1024 x
    // 768 has the right proportions, but no button has 1024, so OwnSize is selected as the last
    // entry.
    showChoice(*this, widths, record.sizeY == heightFor(record.sizeX) ? record.sizeX : ownSize);
}

void CExportBmpDialog::showFacts() {
    const tagBMPEXPORTOPTIONS& record = options.record;
    // The same number is shown twice, exactly with grouped digits and shortened with a unit.
    const auto memory = uint64_t(options.memory());
    SetDlgItemText(*this, ids::PictureFacts,
                   fmt::format("{} x {} x {} ({})", record.sizeX, record.sizeY, record.bpp, depthText(record.bpp)));
    SetDlgItemText(*this, ids::PictureMemory,
                   fmt::format("{} ({})", FormatByteCountGrouped(memory), FormatByteSizeShort(memory)));
}

void CExportBmpDialog::enableControls() {
    const tagBMPEXPORTOPTIONS& record = options.record;
    enable(*this, sizeControls, record.isSizeXY);
    enable(*this, resolutionControls, record.isSizeDPI);
    for (const Choice& each : depths)
        EnableWindow(GetDlgItem(*this, each.id), options.offersDepth(each.value));
    // Methods and switches are values of the same kind to offers(), so one loop serves both
    // tables.
    for (const std::span<const Choice> choices : {std::span<const Choice>(methods), std::span<const Choice>(switches)})
        for (const Choice& each : choices)
            EnableWindow(GetDlgItem(*this, each.id), options.offers(each.value));
    const int qualityControls[] = {ids::QualityLabel, ids::Quality};
    enable(*this, qualityControls, options.offers(JpegCompression));
    EnableWindow(GetDlgItem(*this, ids::Greys), record.bpp == 8);
    // Dithering and palette matter only when colours are reduced. At 8 bits, checking Greys
    // disables them, and clearing it enables them again; at 24 bits they are always disabled.
    enable(*this, ditheringControls, record.bpp != 24 && !record.grayScale);
    EnableWindow(GetDlgItem(*this, ids::TransparentGround), options.offersTransparency());
    EnableWindow(ground, record.isbkgndcolor);
}
