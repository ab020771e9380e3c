/*
 * Lets the user choose how pages are exported as PDF and turns the answers into a PdfSettings. The
 * constructor reads the last choices and the four texts from the settings, OnInitDialog fills the
 * lists, and OnOK writes everything back. A Choices object holds what the controls show, mostly
 * list positions, and GetSettings translates these with the tables of values. The order of the
 * list items, the tables and the defaults in Choices must therefore agree.
 */
#include "photo_browser/page_dialogs/pdf_settings_dialog.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_page_dialogs_ids.h"
#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/page_dialogs/kept_choices.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;
using Choices = CPdfSettingsDialog::Choices;
using Packing = PdfOptions::Packing;

namespace {
constexpr const char* section = "Dialogs\\PDFConfig";
// Each row ties a settings key to a control, the function that exchanges its value and the field
// that holds it. Reading, exchanging and writing share this table, so a new option needs a row
// here, a field in Choices and a line in GetSettings.
constexpr KeptChoice<Choices> kept[] = {
    {"TextExportMethod", PdfTextsAsTexts, DDX_Radio, &Choices::texts},
    {"VectorTranspDPI", PdfTransparency, DDX_CBIndex, &Choices::transparency},
    {"BMPCompress24b", PdfPhotographs, DDX_CBIndex, &Choices::photographs},
    {"CompressionLevelJPG", PdfQuality, DDX_Number, &Choices::jpegQuality},
    {"BMPCompressOther", PdfOtherPictures, DDX_CBIndex, &Choices::otherPictures},
    {"ResampleDPI", PdfResolution, DDX_CBIndex, &Choices::resolution},
    {"ResampleMethod", PdfMethod, DDX_CBIndex, &Choices::method},
    {"SmoothBitmapsInReader", PdfSmoothPictures, DDX_Check, &Choices::isSmooth},
    {"CompressionLevelZIP", PdfLevel, DDX_CBIndex, &Choices::level},
    {"CompressPageData", PdfPackPages, DDX_Check, &Choices::packsPages},
    {"CompressFonts", PdfPackFonts, DDX_Check, &Choices::packsFonts},
};

// The values of the list items.
constexpr int mixedResolutions[] = {96, 150, 300, 600}, pictureResolutions[] = {0, 96, 150, 300, 600};
// Positions match the items that OnInitDialog adds: position 1 of PdfLevel stands for level 6. The
// settings hold the position, so an entry inserted in the middle would change the meaning of
// stored choices.
constexpr int methods[] = {0, 1, 2, 3}, levels[] = {1, 6, 9};
constexpr Packing photographPackings[] = {Packing::jpeg, Packing::deflate, Packing::none};
constexpr Packing otherPackings[] = {Packing::deflate, Packing::none};
} // namespace

CPdfSettingsDialog::CPdfSettingsDialog(HWND owner)
    : CDialog(PdfDialog, owner)
    , title(SettingsReadString(section, "Title"))
    , subject(SettingsReadString(section, "Subject"))
    , keywords(SettingsReadString(section, "Keywords"))
    , author(SettingsReadString(section, "Author")) {
    ReadChoices(section, kept, choices);
}

const MessageMap& CPdfSettingsDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), command(PdfDefaults, &CPdfSettingsDialog::OnDefaults)};
    return map;
}

bool CPdfSettingsDialog::OnInitDialog() {
    const auto fill = [this](int list, std::initializer_list<std::string> items) { AddItems(*this, list, items); };
    fill(PdfPhotographs, {"JPEG", "ZIP", GetAppText(NotPacked)});
    fill(PdfOtherPictures, {"ZIP", GetAppText(NotPacked)});
    fill(PdfLevel, {GetAppText(PackFast), GetAppText(PackNormal), GetAppText(PackSmall)});
    fill(PdfMethod,
         {GetAppText(ResizeFastest), GetAppText(ResizeFast), GetAppText(ResizeGood), GetAppText(ResizeBest)});
    const auto resolution = [](int dots) { return formatText(GetAppText(PageDotsPerInch), {dots}); };
    for (const int dots : mixedResolutions)
        fill(PdfTransparency, {resolution(dots)});
    // 150 and 300 get a description in place of the number, and 0 stands for the full resolution.
    // One item is added for each value, which keeps positions and values in step.
    for (const int dots : pictureResolutions)
        fill(PdfResolution, {dots == 0     ? GetAppText(FullResolution)
                             : dots == 150 ? GetAppText(ForScreens)
                             : dots == 300 ? GetAppText(ForPaper)
                                           : resolution(dots)});
    quality.Attach(GetDlgItem(*this, PdfQuality));
    quality.SetRange(5, 100, 1);
    quality.SetFormat("%3.0f%%");
    // The lists are filled before the base runs, because a combo box can't select a position that
    // has no item yet.
    return CDialog::OnInitDialog();
}

void CPdfSettingsDialog::DoDataExchange(CDataExchange& data) {
    DDX_Text(data, PdfTitle, title);
    DDX_Text(data, PdfSubject, subject);
    DDX_Text(data, PdfKeywords, keywords);
    DDX_Text(data, PdfAuthor, author);
    ExchangeChoices(data, kept, choices);
}

void CPdfSettingsDialog::OnDefaults() {
    UpdateData(Exchange::Save); // keeps the texts
    // The member initializers of Choices are the defaults: the JPEG quality returns to 80, for
    // example.
    choices = {};
    UpdateData(Exchange::Load);
}

void CPdfSettingsDialog::OnOK() {
    // A failed exchange leaves the dialog open and the settings untouched.
    if (!UpdateData(Exchange::Save)) return;
    SettingsWriteString(section, "Title", title);
    SettingsWriteString(section, "Subject", subject);
    SettingsWriteString(section, "Keywords", keywords);
    SettingsWriteString(section, "Author", author);
    WriteChoices(section, kept, choices);
    EndDialog(*this, IDOK);
}

PdfSettings CPdfSettingsDialog::GetSettings() const {
    PdfSettings settings;
    settings.title = title;
    settings.subject = subject;
    settings.keywords = keywords;
    settings.author = author;
    settings.creator = GetAppText(ProgramName);
    settings.textAsCurves = choices.texts == 1;
    settings.resolution = ValueOfItem(mixedResolutions, choices.transparency, 96);
    settings.photographs = ValueOfItem(photographPackings, choices.photographs, Packing::jpeg);
    // This is the percentage itself, not a position, so it needs no table.
    settings.jpegQuality = choices.jpegQuality;
    settings.otherPictures = ValueOfItem(otherPackings, choices.otherPictures, Packing::deflate);
    settings.pictureResolution = ValueOfItem(pictureResolutions, choices.resolution, 150);
    settings.resampling = ValueOfItem(methods, choices.method, 2);
    settings.smoothPictures = choices.isSmooth;
    settings.deflateLevel = ValueOfItem(levels, choices.level, 7);
    settings.packPages = choices.packsPages;
    settings.packFonts = choices.packsFonts;
    return settings;
}
