/*
 * Asks how the pages of a document are to be printed and returns the answer as a PrintRequest. Ask
 * runs the dialog; after OK it stores the lasting choices and the marks and builds the request.
 * While the dialog is open, the state of some controls decides which others are enabled, and the
 * sheet flags follow the grid measured for the chosen printer. OnOK checks answers that depend on
 * each other and, if it refuses, shows the page concerned before anything is stored.
 */
#include "photo_browser/page_dialogs/print_wizard_dialog.h"

#include <algorithm>

#include "KPX5Res_page_dialogs_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/page_dialogs/document_marks.h"
#include "photo_browser/page_dialogs/kept_choices.h"
#include "photo_browser/page_dialogs/print_cells_dialog.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;
using Choices = CPrintWizardDialog::Choices;

namespace {
constexpr const char* section = "Dialogs\\Print";
// The values number the tabs in the order of the titles below, so both must change together.
enum Page : int { printerPage, sizePage, sheetsPage, colorsPage };
constexpr UINT titles[] = {PrinterTab, SizeTab, SheetsTab, ColorsTab};

// The pages, the scale, the place on the sheet and the separations are chosen for a single print. Otherwise the next
// document would be printed only in part, or in a size that nobody sees at the start.
constexpr const char* notKept = nullptr;
// The inks are kept although SeparateInks is not, so turning on the separation brings back the
// last set of inks.
constexpr KeptChoice<Choices> kept[] = {
    {notKept, AllPages, DDX_Radio, &Choices::pages},
    {notKept, PrintScale, DDX_Number, &Choices::scale},
    {notKept, FitToSheet, DDX_Check, &Choices::fits},
    {notKept, CenterOnSheet, DDX_Check, &Choices::isCentered},
    {"textAsCurves", PrintCurves, DDX_Check, &Choices::hasCurves, 0, 1},
    {"DPIType", PrintResolution, DDX_CBIndex, &Choices::resolution, 0, 4},
    {"ImageReduceDPI", PrintedPictures, DDX_CBIndex, &Choices::pictureResolution, 0, 4},
    {"corners", CornerMarks, DDX_Radio, &Choices::cutMarks, 0, 1},
    {notKept, SeparateInks, DDX_Check, &Choices::isSeparated},
    {"sep_C", CyanPlate, DDX_Check, &Choices::cyan, 0, 1},
    {"sep_M", MagentaPlate, DDX_Check, &Choices::magenta, 0, 1},
    {"sep_Y", YellowPlate, DDX_Check, &Choices::yellow, 0, 1},
    {"sep_K", BlackPlate, DDX_Check, &Choices::black, 0, 1},
};

// The values of the list items.
constexpr int qualities[] = {DrawDevice::onlyOutlines, DrawDevice::draft, DrawDevice::coarse, DrawDevice::normal,
                             DrawDevice::normal};
constexpr int bestQuality = 4; // the only item that lets the user choose a resolution
// Two lists share these values, so position 1 means 300 in both. 0 stands for the printer's own
// resolution in one list and for the full resolution of pictures in the other.
constexpr int resolutions[] = {200, 300, 400, 600, 0}, usualResolution = 300;

struct Ink {
    int control;
    int32_t plate;
    int Choices::*isChosen;
};
constexpr Ink inks[] = {{CyanPlate, ColorPlate::cyan, &Choices::cyan},
                        {MagentaPlate, ColorPlate::magenta, &Choices::magenta},
                        {YellowPlate, ColorPlate::yellow, &Choices::yellow},
                        {BlackPlate, ColorPlate::black, &Choices::black}};
constexpr struct {
    int control;
    uint32_t mark;
} markBoxes[] = {{RegistrationMarks, registrationMarks},
                 {CropMarks, cropMarks},
                 {PageNameMark, pageInformation},
                 {DateMark, dateAndTime},
                 {ColorBarMarks, colorBars}};
} // namespace

CPrintWizardDialog::CPrintWizardDialog(CPrintInfo& info, IVnxDocument& document, HWND owner)
    : PagedDialog(info, PrintPagesDialog, owner)
    , document(document)
    , currentPage(info.firstPage)
    , marks(document)
    , quality(bestQuality) {
    ReadChoices(section, kept, choices);
}

const MessageMap& CPrintWizardDialog::GetMessageMap() const {
    static const MessageMap map{PagedDialog::GetMessageMap(),
                                command(ChooseSheets, &CPrintWizardDialog::OnChooseSheets),
                                command(SeparateInks, &CPrintWizardDialog::OnSeparate)};
    return map;
}

// Each click may change which controls make sense.
Answer CPrintWizardDialog::OnCommand(UINT id, int code, HWND control) {
    // The base handles the command first, so that showState sees its effects, such as the inks
    // checked by OnSeparate. The command may also close the dialog, hence the test of the window.
    // Menus and accelerators send no control handle, and their codes could be mistaken for the two
    // below.
    const Answer answer = PagedDialog::OnCommand(id, code, control);
    if (*this && control && (code == BN_CLICKED || code == CBN_SELCHANGE)) showState();
    return answer;
}

bool CPrintWizardDialog::hasSelection() const {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* content = nullptr;
    // S_FALSE is a success code too, so GetInfo is compared with S_OK itself: nothing else counts
    // as a selection.
    return SUCCEEDED(document.GetSelection(selection.out())) && selection->GetInfo(&content) == S_OK;
}

bool CPrintWizardDialog::OnInitDialog() {
    const auto fill = [this](int list, std::initializer_list<std::string> items) { AddItems(*this, list, items); };
    fill(PrintQuality, {GetAppText(QualityOutlines), GetAppText(QualityDraft), GetAppText(QualityCoarse),
                        GetAppText(QualityNormal), GetAppText(QualityBest)});
    for (const int dots : resolutions) {
        const std::string text = formatText(GetAppText(PageDotsPerInch), {dots});
        fill(PrintResolution, {dots ? text : GetAppText(PrinterResolution)});
        fill(PrintedPictures, {dots ? formatText(GetAppText(AtMost), {text}) : GetAppText(FullResolution)});
    }
    const auto setUp = [this](CNumberEdit& field, int id, int most, const char* format) {
        field.Attach(GetDlgItem(*this, id));
        field.SetRange(1, float(most), 1);
        field.SetFormat(format);
    };
    setUp(scale, PrintScale, 999, "%3.0f%%");
    setUp(copies, PrintCopies, 999, "%3.0f");
    setUp(first, FirstPage, info.maxPage, "%3.0f");
    setUp(last, LastPage, info.maxPage, "%3.0f");
    sample.Attach(GetDlgItem(*this, MarksSample));
    // The lists must have their items by now, as a combo box can't select a missing one. The
    // copies and the page range are set by hand afterwards, since DoDataExchange leaves them out
    // here.
    PagedDialog::OnInitDialog();
    copies.SetValue(float(info.printer.copies));
    first.SetValue(float(currentPage));
    last.SetValue(float(currentPage));
    addPages(PrintTabs, titles, printerPage);
    showState();
    SendMessage(copies, EM_SETSEL, 0, -1);
    SetFocus(copies);
    // Tells Windows that the focus is already set; otherwise it would move to the default control.
    return false;
}

void CPrintWizardDialog::DoDataExchange(CDataExchange& data) {
    ExchangeChoices(data, kept, choices);
    DDX_CBIndex(data, PrintQuality, quality);
    DDX_Check(data, SpreadPage, isSpread);
    DDX_Check(data, PageEdge, marks.hasEdge);
    DDX_Check(data, PrinterMarks, marks.hasMarks);
    for (const auto& [control, mark] : markBoxes) {
        // Works in both directions: on loading, the box gets the bit, which is then written back
        // unchanged; on saving, the box sets or clears its own bit and leaves the others alone.
        bool isOn = marks.marks & mark;
        DDX_Check(data, control, isOn);
        marks.marks = isOn ? marks.marks | mark : marks.marks & ~mark;
    }
}

void CPrintWizardDialog::showState() {
    const auto isOn = [this](int box) { return IsDlgButtonChecked(*this, box) != 0; };
    const auto enable = [this](bool on, std::initializer_list<int> controls) {
        for (const int control : controls)
            EnableWindow(GetDlgItem(*this, control), on);
    };
    enable(hasSelection(), {SelectedObjects});
    enable(isOn(PageRange), {FirstPage, LastPage, RangeTo});
    enable(!isOn(FitToSheet), {PrintScale, PrintScaleLabel, CenterOnSheet});
    // CB_GETCURSEL gives -1 if nothing is selected, which disables the resolution as well.
    enable(SendDlgItemMessage(*this, PrintQuality, CB_GETCURSEL) == bestQuality,
           {PrintResolution, PrintResolutionLabel});
    enable(isOn(SpreadPage), {SheetsLabel, SheetCount, ChooseSheets, CutMarksLabel, CornerMarks, CrossMarks});
    enable(isOn(SeparateInks), {CyanPlate, MagentaPlate, YellowPlate, BlackPlate});
    for (const auto& [control, mark] : markBoxes)
        enable(isOn(PrinterMarks), {control});
    sample.Show(isOn(CrossMarks) ? PrintRequest::CutMarks::crosses : PrintRequest::CutMarks::corners);
}

// Selects all inks if none is selected.
void CPrintWizardDialog::OnSeparate() {
    // Runs when the box is clicked either way. Inks checked while the separation is turned off
    // don't affect the print, as request adds plates only if isSeparated is set.
    if (!hasInk())
        for (const Ink& ink : inks)
            CheckDlgButton(*this, ink.control, BST_CHECKED);
}

bool CPrintWizardDialog::hasInk() const {
    return std::ranges::any_of(inks, [this](const Ink& ink) { return IsDlgButtonChecked(*this, ink.control); });
}

// ---- sheets ---------------------------------------------------------------------------------------------------------

void CPrintWizardDialog::OnPageShown() {
    if (page == sheetsPage) measureSheets();
}

// The grid depends on the printer and its paper.
bool CPrintWizardDialog::measureSheets() {
    const CPrinterDC printer(GetChosenPrinter());
    SheetGrid now;
    if (!printer || FAILED(document.GetSheetGrid(printer, &now))) now = {};
    const bool isSame = now.columns == grid.columns && now.rows == grid.rows;
    // Must be counted before the flags are replaced. At the first measurement both numbers are 0,
    // which passes as all sheets chosen, so no loss is reported.
    const bool hadAll = chosenCount() == sheets.size();
    grid = now;
    // Flags for a grid of other dimensions mean nothing, so all sheets are chosen again. If three
    // of 2 by 2 sheets were chosen and the grid becomes 3 by 2, there are six flags, all set, and
    // the result is false. An equal grid keeps its flags even if the size of the paper differs.
    if (!isSame) sheets.assign(size_t(grid.columns * grid.rows), true);
    SetDlgItemInt(*this, SheetCount, int(chosenCount()));
    return isSame || hadAll;
}

size_t CPrintWizardDialog::chosenCount() const { return size_t(std::ranges::count(sheets, true)); }

void CPrintWizardDialog::OnChooseSheets() {
    const ModalScope modal(*this);
    CPrintCellsDialog dialog(*this, document, currentPage, grid, sheets);
    if (dialog.DoModal() != IDOK) return;
    sheets = dialog.GetChosen();
    SetDlgItemInt(*this, SheetCount, int(chosenCount()));
}

// ---- the answer -----------------------------------------------------------------------------------------------------

void CPrintWizardDialog::OnOK() {
    const auto refuse = [this](Page where, UINT why) {
        showPage(where);
        AppMessageBoxId(*this, why);
    };
    if (IsDlgButtonChecked(*this, SpreadPage)) {
        // The printer or its paper may have changed since the sheets page was shown, or that page
        // was never opened. A refusal keeps the new grid, so the next OK passes this check unless
        // the grid changes again.
        if (!measureSheets()) return refuse(sheetsPage, SheetsHaveChanged);
        if (chosenCount() == 0) return refuse(sheetsPage, NoSheetChosen);
    }
    if (IsDlgButtonChecked(*this, SeparateInks) && !hasInk()) return refuse(colorsPage, NoInkChosen);
    if (IsDlgButtonChecked(*this, PageRange) && first.GetValue() > last.GetValue())
        return refuse(printerPage, PagesTurnedRound);
    PagedDialog::OnOK();
}

std::optional<PrintRequest> CPrintWizardDialog::Ask() {
    if (DoModal() != IDOK) return {};
    // FitToSheet disables the scale and the centering but leaves what they held. Without these
    // fixed values, request would pass on a scale of, say, 150 along with fitToSheet.
    if (choices.fits) {
        choices.scale = 100;
        choices.isCentered = 1;
    }
    WriteChoices(section, kept, choices);
    SettingsWriteInt(section, "copies", info.printer.copies);
    marks.Write();
    return request();
}

PrintRequest CPrintWizardDialog::request() const {
    PrintRequest wanted;
    wanted.firstPage = info.firstPage;
    wanted.lastPage = info.lastPage;
    wanted.onlySelected = choices.pages == Choices::selected;
    wanted.scale = choices.scale;
    wanted.fitToSheet = choices.fits;
    wanted.centered = choices.isCentered;
    wanted.spread = isSpread;
    wanted.cutMarks = PrintRequest::CutMarks(choices.cutMarks);
    // Sheets are listed only for a partial choice; nothing is added if all are to be printed.
    // Positions count from 1, column first: with three columns, the flag at index 4 becomes column
    // 2, row 2.
    if (isSpread && chosenCount() < sheets.size())
        for (int i = 0; i < int(sheets.size()); ++i)
            if (sheets[size_t(i)]) wanted.sheets.push_back({i % grid.columns + 1, i / grid.columns + 1});
    if (choices.isSeparated)
        for (const auto& [control, plate, isChosen] : inks)
            if (choices.*isChosen) wanted.plates.push_back(plate);
    wanted.quality = ValueOfItem(qualities, quality, int(DrawDevice::normal));
    wanted.textAsCurves = choices.hasCurves;
    // The list of resolutions is enabled only for the best quality, so a choice left in the
    // disabled list must not count.
    wanted.resolution =
        quality == bestQuality ? ValueOfItem(resolutions, choices.resolution, usualResolution) : usualResolution;
    wanted.pictureResolution = ValueOfItem(resolutions, choices.pictureResolution, usualResolution);
    return wanted;
}
