/*
 * Lets the user choose format, colours and options, and turns them into a picture change and a
 * record for the writer. LoadSettings fills `settings` from the values given, stored or forced,
 * and showAll brings them to the controls. The lists depend on each other from the format down to
 * the depth, then to dithering, palette and options panel, so each is refilled after the one above
 * it. Every refill may correct the setting to something the list contains. The preview runs in the
 * background on copies, so later changes of the page don't reach a running request.
 */
#include "photo_browser/filters/format_page.h"

#include "KPX5Res_convert_ids.h"
#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/filters/filtered_pages.h"
#include "photo_browser/filters/format_lists.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/base/file.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/scale.h"
#include "platform/shell/size_text.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
constexpr int pageMargin = 8; // of the dialog with the options

std::vector<CodeEntry> depthsOf(int format) {
    struct Depth {
        PictureAbilities::Colors colors;
        CodeEntry entry;
    };
    // The order is that of the list and matters for the choice as well: if neither the wanted
    // depth nor 8 is possible, the first one left is taken. For JPEG that is 24.
    constexpr Depth depths[] = {{PictureAbilities::twoColors, {TwoColours, 1}},
                                {PictureAbilities::trueColors, {TrueColours, 24}},
                                {PictureAbilities::greys, {GreyColours, greyDepth}},
                                {PictureAbilities::palettes, {ManyColours, 8}},
                                {PictureAbilities::sixteenColors, {SixteenColours, 4}}};
    const uint32_t held = abilitiesOf(format).colors;
    std::vector<CodeEntry> entries;
    for (const Depth& depth : depths)
        if (held & depth.colors) entries.push_back(depth.entry);
    return entries;
}

std::vector<CodeEntry> ditheringsOf(int depth) {
    // There is nothing to dither at these depths. The empty result makes FillCodes disable the
    // list.
    if (depth == 24 || depth == greyDepth) return {};
    std::vector<CodeEntry> entries{{DitherFloydSteinberg, 2}, {DitherBurkes, 3}, {DitherNothing, 0}};
    if (depth == 1)
        entries.insert(entries.end(),
                       {{DitherPatternA, 5}, {DitherPatternB, 6}, {DitherPatternC, 7}, {DitherPatternD, 8}});
    return entries;
}

std::vector<CodeEntry> palettesOf(int depth) {
    if (depth != 4 && depth != 8) return {};
    return {{BestPalette, 0}, {UsualPalette, 1}};
}

std::string sizeText(int64_t bytes) {
    // A size of 0 means that it isn't known, and gives an empty text.
    if (bytes <= 0) return {};
    return formatText(GetAppText(SizeTwice), {FormatFileSize(bytes), FormatByteCountGrouped(uint64_t(bytes))});
}

struct SavedPicture {
    OwnedImage image;
    int fileSize = 0;
};

// Returns the picture as it would be read from the file, if the format loses quality.
SavedPicture savedAndRead(OwnedImage image, const tagKxlFormatInfo& record) {
    constexpr int jpegInTiff = 32;
    // For TIFF only JPEG compression loses quality. With the others the picture that was made
    // already looks like the saved one.
    const bool loses = record.format == jpegFormat || (record.format == tiffFormat && record.options == jpegInTiff);
    SavedPicture saved{std::move(image)};
    if (!saved.image) return saved;
    // If nothing is read back, the picture from before saving stays and is shown instead.
    if (OwnedImage read(KblGetFormatPreview(saved.image.get(), &record, &saved.fileSize, loses)); read)
        saved.image = std::move(read);
    return saved;
}
} // namespace

CFormatPage::CFormatPage()
    : CFilterPage(FormatPage) {
    SetText("Dialogs\\Convert\\Format");
}

// ---- controls -------------------------------------------------------------------------------------------------------

bool CFormatPage::OnInitDialog() {
    // showAll looks for the format in this list, so it has to be filled by then.
    fillFormats();
    CFilterPage::OnInitDialog();
    showAll();
    return true;
}

void CFormatPage::showAll() {
    const HWND formats = GetDlgItem(*this, SaveFormatList);
    for (int i = 0; i < int(SendMessage(formats, CB_GETCOUNT)); ++i)
        if (SendMessage(formats, CB_GETITEMDATA, WPARAM(i)) == settings.format)
            SendMessage(formats, CB_SETCURSEL, WPARAM(i));
    // If the format isn't in the list, the current selection stays and becomes the setting.
    settings.format = ChosenCode(formats, settings.format);
    EnableWindow(formats, canChooseFormat);
    options.reset();
    fillDepths();
    // Comes last, so that the panel just created by fillDepths is loaded too.
    UpdateData(Exchange::Load);
}

void CFormatPage::fillFormats() {
    const HWND list = GetDlgItem(*this, SaveFormatList);
    KblFormatRecord format;
    for (int i = 0; i < KBLCountExportFormats(); ++i) {
        if (!KBLEnumerateExportFormats(i, &format)) continue;
        const LRESULT index = SendMessage(list, CB_ADDSTRING, 0, LPARAM(format.name));
        SendMessage(list, CB_SETITEMDATA, WPARAM(index), format.id);
    }
    SendMessage(list, CB_SETCURSEL, 0);
}

void CFormatPage::fillDepths() {
    // From 24 to GIF, for example, the wanted depth is missing and the 8 given here is taken.
    settings.depth = FillCodes(GetDlgItem(*this, DepthList), depthsOf(settings.format), settings.depth, 8);
    fillDithering();
    showOptions();
}

void CFormatPage::fillDithering() {
    // At 24 bits the list is empty and FillCodes returns the old value, so the choice is back when
    // the user returns to fewer colours.
    settings.dithering = FillCodes(GetDlgItem(*this, DitheringList), ditheringsOf(settings.depth), settings.dithering);
    settings.palette = FillCodes(GetDlgItem(*this, PaletteList), palettesOf(settings.depth), settings.palette);
}

void CFormatPage::showOptions() {
    const UINT wanted = CFormatOptionsPanel::TemplateOf(settings.format);
    const HWND frame = GetDlgItem(*this, OptionsPlace);
    ShowWindow(frame, SW_HIDE);
    // GIF and PNG share a template, so the panel stays when switching between them.
    if (options && options->GetTemplate() == wanted) return options->FollowDepth();
    options.reset();
    if (!wanted) return;
    // The panel keeps a reference to `settings` and a callback into this page. It can't outlive
    // either, since `options` is declared after `settings` and is destroyed before it.
    options = std::make_unique<CFormatOptionsPanel>(wanted, settings, [this] { Refresh(); });
    options->Create(*this);
    RECT place = GetWindowRect(frame);
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    const int margin = px(pageMargin);
    // The template has a margin of its own, so the panel grows by it on each side to align the
    // controls with the frame. With a margin of 8, a frame 100 wide gives a panel of 116 that
    // starts 8 further left.
    SetWindowPos(*options, frame, place.left - margin, place.top - margin, place.width() + 2 * margin,
                 place.height() + 2 * margin, SWP_NOACTIVATE);
    ShowWindow(*options, SW_SHOWNA);
}

void CFormatPage::DoDataExchange(CDataExchange& data) {
    DDX_Check(data, DropData, settings.dropsData);
    if (options) options->UpdateData(data.direction);
    // When loading, the lists below need nothing, as FillCodes has selected their entries. The
    // format isn't saved here, because OnCommand still needs the old one.
    if (!data.saves()) return;
    settings.depth = ChosenCode(GetDlgItem(*this, DepthList), settings.depth);
    settings.dithering = ChosenCode(GetDlgItem(*this, DitheringList), settings.dithering);
    settings.palette = ChosenCode(GetDlgItem(*this, PaletteList), settings.palette);
}

Answer CFormatPage::OnCommand(UINT id, int code, HWND control) {
    if (code != CBN_SELCHANGE && (id != DropData || code != BN_CLICKED))
        return CFilterPage::OnCommand(id, code, control);
    // Saves the other controls while settings.format is still the format before this change.
    UpdateData(Exchange::Save);
    if (id == SaveFormatList) {
        // The 256 colours of a format that can't hold more were hardly chosen by the user.
        const bool heldMore = abilitiesOf(settings.format).colors & PictureAbilities::trueColors;
        // From GIF to PNG, 8 becomes 24. From PNG to GIF it stays 8, because PNG could have held
        // more.
        if (!heldMore && settings.depth == 8) settings.depth = 24;
        settings.format = ChosenCode(control, settings.format);
        fillDepths();
    } else if (id == DepthList) {
        // The depth decides which ditherings and palettes exist, and which TIFF compressions the
        // panel offers.
        fillDithering();
        showOptions();
    }
    Refresh();
    return 0;
}

// ---- values ---------------------------------------------------------------------------------------------------------

void CFormatPage::ForceSettings(int format, int depth, int dithering, int palette) {
    forced = {format, depth, dithering, palette};
}

void CFormatPage::LoadSettings() {
    // Given settings are taken as they are: neither forced values nor the rules for one file apply
    // to them.
    if (start) {
        settings = *start;
        return;
    }
    settings.Load(text);
    // Copied before anything is replaced, because SaveSettings writes these values back for one
    // file.
    loaded = settings;
    if (isForOneFile) {
        settings.dropsData = false;
        settings.quality = KblGetDefaultJpegQuality();
    }
    const auto force = [](int wish, int& value) {
        if (wish > 0) value = wish;
    };
    force(forced.format, settings.format);
    force(forced.dithering, settings.dithering);
    force(forced.palette, settings.palette);
    // Also applies the forced depth. That is done there because ResetDefaults needs it again.
    suitPicture();
}

bool CFormatPage::keepsCompression() const {
    // JPEG is left out because it loses quality, and an `options` of 0 because then no compression
    // is known.
    return settings.format == tiffFormat && own.format == tiffFormat && own.options && own.options != own.plain &&
           own.options != own.jpeg;
}

void CFormatPage::suitPicture() {
    if (forced.depth > 0) settings.depth = forced.depth;
    if (!keepsCompression()) return;
    settings.tiffCompression = own.options;
    settings.interlaced = own.flags & own.interlaced;
}

void CFormatPage::SaveSettings() {
    if (*this) UpdateData(Exchange::Save);
    // For one file the stored values are the base, and only those copied below are replaced.
    FormatSettings kept = isForOneFile ? loaded : settings;
    if (isForOneFile) { // only the way to pack the data is for other files, too
        kept.progressive = settings.progressive;
        kept.optimized = settings.optimized;
        kept.sampling = settings.sampling;
        // Otherwise these two may come from the file itself and would replace the user's own
        // choice.
        if (!keepsCompression()) {
            kept.interlaced = settings.interlaced;
            kept.tiffCompression = settings.tiffCompression;
        }
    }
    kept.Save(text);
}

void CFormatPage::ResetDefaults() {
    const int format = settings.format;
    settings = {};
    // A format that the user can't change isn't his to reset, so it survives.
    if (!canChooseFormat) settings.format = format;
    suitPicture();
    showAll();
    Refresh();
}

void CFormatPage::EnableFormatChoice(bool on) {
    // Remembered as well, since showAll applies it when the window is created later.
    canChooseFormat = on;
    if (*this) EnableWindow(GetDlgItem(*this, SaveFormatList), on);
}

tagKxlFormatInfo CFormatPage::GetExportSettings() {
    // Without a window there are no controls to read, and the settings are used as loaded.
    if (*this) UpdateData(Exchange::Save);
    return settings.GetRecord();
}

std::string CFormatPage::GetFormatExtension() const {
    std::string extension;
    GetExportFormatExtension(extension, settings.format);
    return extension;
}

// ---- pictures -------------------------------------------------------------------------------------------------------

PictureChange CFormatPage::MakePictureChange() {
    if (*this) UpdateData(Exchange::Save);
    // Captures a copy, because the change may run in the background while the user goes on
    // choosing.
    return [settings = settings](HIMAGE picture) { return settings.WithColors(picture); };
}

bool CFormatPage::Apply(HIMAGE source, HIMAGE* target, float) {
    const CWaitCursor wait;
    const CameraData data = settings.dropsData ? CameraData::Drop : CameraData::Keep;
    *target = FilteredPages(MakePictureChange(), data, source).release();
    return true;
}

void CFormatPage::UpdatePreview(bool force) {
    // Without automatic preview only a forced update gets through.
    if (preview && (autoPreview || force)) ShowPreview(MakePictureChange());
}

void CFormatPage::ShowPreview(PictureChange change) {
    const HIMAGE source = preview ? preview->GetSourceImage() : 0;
    if (!source) return request.drop();
    // The task gets its own copy of the picture and a finished record. GetExportSettings reads
    // controls, so it is called here and not within the task.
    request.ask(
        [picture = OwnedImage(KBLCreateImageFrom(source, true)), change = std::move(change),
         record = GetExportSettings()](const std::stop_token&) { return savedAndRead(change(picture.get()), record); },
        [this](Result<SavedPicture> saved) {
            // After a failure the last preview and its sizes stay.
            if (!saved || !saved->image) return;
            preview->SetResult(saved->image.release());
            ShowSizes(saved->fileSize);
        });
}

void CFormatPage::ShowSizes(int64_t newSize) {
    const Result<FileInfo> info = fileInfo(file);
    // A missing file counts as size 0, which leaves its text empty.
    if (preview) preview->SetInfoTexts(sizeText(info ? int64_t(info->size) : 0), sizeText(newSize));
}
