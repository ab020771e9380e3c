/*
 * Chooses the printer, the pages and the paper for a print. PreparePrinting() starts from the
 * settings shared through usualPrinter() and, unless the print is direct, runs CPrintDialog on the
 * caller's CPrintInfo. That dialog lists the printers before its window exists, fills the controls
 * from them and the info, and at OK writes the values back and renews the shared settings.
 * CPaperDialog edits the same PrinterSettings in place, so a paper accepted there is in the
 * caller's info before the print dialog is closed.
 */
#include "platform/classes/print_dialog.h"

#include <algorithm>

#include "Platform_common_dialogs_ids.h"
#include "platform/base/locale.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/up_down.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace ids = Platform_ids;

namespace {
constexpr int mostCopies = 999;

struct Paper {
    const char* name;
    int width, height; // in tenths of a millimetre
};
constexpr Paper papers[] = {{"A3", 2970, 4200},         {"A4", 2100, 2970},         {"A5", 1480, 2100},
                            {"A6", 1050, 1480},         {"Letter", 2159, 2794},     {"Legal", 2159, 3556},
                            {"10 x 15 cm", 1000, 1500}, {"13 x 18 cm", 1300, 1800}, {"20 x 30 cm", 2000, 3000}};

// Both sides must match within 0.5 mm. A4 in whole points, 595 x 842, is about 2099 x 2970 tenths
// and still counts as A4.
bool isLike(const Paper& paper, int width, int height) {
    constexpr int rounding = 5; // tolerance, since documents may measure pages in other units
    return std::abs(paper.width - width) <= rounding && std::abs(paper.height - height) <= rounding;
}
} // namespace

bool IsPaperSold(int width, int height) {
    return std::ranges::any_of(papers, [=](const Paper& paper) { return isLike(paper, width, height); });
}

PrinterSettings& usualPrinter() {
    static PrinterSettings settings;
    return settings;
}

// Replaces the printer settings and page range that the caller has put into info; minPage and
// maxPage must be set before. A direct print returns true without a dialog and leaves
// usualPrinter() unchanged.
bool PreparePrinting(CPrintInfo& info, HWND owner) {
    info.printer = usualPrinter();
    info.firstPage = info.minPage;
    info.lastPage = info.maxPage;
    return info.direct || CPrintDialog(info, owner).DoModal() == IDOK;
}

// ---- printer and pages ------------------------------------------------------------------------------------------

CPrintDialog::CPrintDialog(CPrintInfo& info, HWND owner)
    : CPrintDialog(info, ids::PrintDialog, owner, platformResources()) {}

CPrintDialog::CPrintDialog(CPrintInfo& info, UINT templateId, HWND owner, HMODULE module)
    : CDialog(templateId, owner, module)
    , info(info) {}

const MessageMap& CPrintDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::PrinterName, &CPrintDialog::OnPrinter),
        notice(EN_SETFOCUS, ids::FirstPage, &CPrintDialog::OnPageField),
        notice(EN_SETFOCUS, ids::LastPage, &CPrintDialog::OnPageField),
        command(ids::PrinterSetup, &CPrintDialog::OnSetup),
    };
    return map;
}

namespace {
// Looks at the direct children of a row, so that of nested rows just the one that holds the
// control itself goes, not those around it.
void dropRowWith(std::vector<DialogElement>& elements, int id) {
    std::erase_if(elements, [id](const DialogElement& row) {
        return row.kind == DialogElement::Row &&
               std::ranges::find(row.children, id, &DialogElement::id) != row.children.end();
    });
    for (DialogElement& element : elements)
        dropRowWith(element.children, id);
}

void setText(std::vector<DialogElement>& elements, int id, const std::string& text) {
    for (DialogElement& element : elements) {
        if (element.id == id) element.text = text;
        setText(element.children, id, text);
    }
}
} // namespace

// Removes rows for which there is no information, and doesn't offer "All" where only one page can be printed.
void CPrintDialog::PrepareTemplate(DialogTemplate& description) {
    // Loaded before the controls are created, since rows can be dropped only now. The row number
    // in the combo box later serves as an index into this list, so both must keep the same order.
    printers = ListPrinters();
    constexpr std::pair<int, std::string PrinterInfo::*> facts[] = {{ids::PrinterKind, &PrinterInfo::kind},
                                                                    {ids::PrinterPlace, &PrinterInfo::place}};
    // A row stays if at least one printer has the fact. Without printers, all_of() is true for the
    // empty list and both rows go.
    for (const auto& [id, text] : facts)
        if (std::ranges::all_of(printers, [text](const PrinterInfo& each) { return (each.*text).empty(); }))
            dropRowWith(description.children, id);
    if (info.minPage == info.maxPage)
        setText(description.children, ids::AllPages, LoadString(platformResources(), ids::OnlyPage));
}

bool CPrintDialog::OnInitDialog() {
    int chosen = -1;
    for (size_t i = 0; i < printers.size(); ++i) {
        SendDlgItemMessage(*this, ids::PrinterName, CB_ADDSTRING, 0, LPARAM(printers[i].name.c_str()));
        // The default printer counts only when no name is stored. A stored name that isn't in the
        // list leaves chosen at -1, and the first row is selected below.
        if (printers[i].name == info.printer.printer || (info.printer.printer.empty() && printers[i].isDefault))
            chosen = int(i);
    }
    // The box gets a single row for the file. Its index 0 isn't below printers.size(), which is 0,
    // so OnPrinter() and GetChosenPrinter() treat it as no printer.
    if (printers.empty()) { // printing to a file is always possible
        std::string file = LoadString(platformResources(), ids::PdfPrinter);
        SendDlgItemMessage(*this, ids::PrinterName, CB_ADDSTRING, 0, LPARAM(file.c_str()));
        CheckDlgButton(*this, ids::PrintToFile, BST_CHECKED);
        EnableWindow(GetDlgItem(*this, ids::PrintToFile), false);
    }
    SendDlgItemMessage(*this, ids::PrinterName, CB_SETCURSEL, WPARAM(std::max(chosen, 0)));
    // A selection set by a message sends no CBN_SELCHANGE, so the texts about the printer are
    // filled by a direct call.
    OnPrinter();
    SetDlgItemInt(*this, ids::FirstPage, info.firstPage);
    SetDlgItemInt(*this, ids::LastPage, info.lastPage);
    bool all = info.firstPage == info.minPage && info.lastPage == info.maxPage;
    CheckDlgButton(*this, all ? ids::AllPages : ids::PageRange, BST_CHECKED);
    for (const int id : {ids::PageRange, ids::FirstPage, ids::LastPage})
        EnableWindow(GetDlgItem(*this, id), info.maxPage > info.minPage);
    SendDlgItemMessage(*this, ids::CopiesSpin, UDM_SETRANGE32, 1, mostCopies);
    SetDlgItemInt(*this, ids::PrintCopies, info.printer.copies);
    return CDialog::OnInitDialog();
}

void CPrintDialog::OnPrinter() {
    auto index = size_t(SendDlgItemMessage(*this, ids::PrinterName, CB_GETCURSEL));
    PrinterInfo none;
    const PrinterInfo& printer = index < printers.size() ? printers[index] : none;
    SetDlgItemText(*this, ids::PrinterStatus,
                   printer.status.empty() ? LoadString(platformResources(), ids::PrinterReady) : printer.status);
    SetDlgItemText(*this, ids::PrinterKind, printer.kind);
    SetDlgItemText(*this, ids::PrinterPlace, printer.place);
}

// When another paper is chosen here, pages propose their own again.
void CPrintDialog::OnSetup() {
    PrinterSettings& now = info.printer;
    const auto [width, height] = std::pair(now.paperWidth, now.paperHeight);
    CPaperDialog(now, *this).DoModal();
    // The flag stays only if it was set and the size is the same as before: with A4, choosing A5
    // clears it, while just turning to landscape or cancelling keeps it.
    now.isPaperForPages &= now.paperWidth == width && now.paperHeight == height;
}

void CPrintDialog::OnPageField() {
    CheckDlgButton(*this, ids::AllPages, BST_UNCHECKED);
    CheckDlgButton(*this, ids::PageRange, BST_CHECKED);
}

PrinterSettings CPrintDialog::GetChosenPrinter() const {
    PrinterSettings chosen = info.printer;
    const auto index = size_t(SendDlgItemMessage(*this, ids::PrinterName, CB_GETCURSEL));
    if (index < printers.size()) chosen.printer = printers[index].name;
    if (IsDlgButtonChecked(*this, ids::PrintToFile)) chosen.outputFile.assign(1, '?');
    return chosen;
}

void CPrintDialog::OnOK() {
    CDataExchange data(*this, Exchange::Save);
    try {
        if (GetDlgItem(*this, ids::PrintCopies)) {
            DDX_Text(data, ids::PrintCopies, info.printer.copies);
            DDV_MinMax(data, ids::PrintCopies, info.printer.copies, 1, mostCopies);
        }
        if (IsDlgButtonChecked(*this, ids::PageRange)) {
            DDX_Text(data, ids::FirstPage, info.firstPage);
            DDV_MinMax(data, ids::FirstPage, info.firstPage, info.minPage, info.maxPage);
            DDX_Text(data, ids::LastPage, info.lastPage);
            // Checked against the first page read above, not against minPage: with 10 pages and a
            // first page of 4, 4 to 10 are accepted.
            DDV_MinMax(data, ids::LastPage, info.lastPage, info.firstPage, info.maxPage);
        } else {
            info.firstPage = info.minPage;
            info.lastPage = info.maxPage;
        }
    } catch (const ExchangeFailed&) {
        // The dialog stays open. Values read before the failing field are already in info, and the
        // next OK reads them again.
        return;
    }
    // Just the name is taken, as outputFile would otherwise receive the placeholder.
    info.printer.printer = GetChosenPrinter().printer;
    info.toFile = IsDlgButtonChecked(*this, ids::PrintToFile);
    PrinterSettings next = info.printer;
    next.copies = 1;
    // If a document brings 10 x 15 cm and A4 was usual before, this print uses 10 x 15 cm and the
    // next one begins with A4.
    if (info.bringsPaper) {
        next.landscape = usualPrinter().landscape;
        next.paperWidth = usualPrinter().paperWidth;
        next.paperHeight = usualPrinter().paperHeight;
        next.isPaperForPages = usualPrinter().isPaperForPages;
    }
    usualPrinter() = next;
    CDialog::OnOK();
}

// ---- paper ------------------------------------------------------------------------------------------------------

CPaperDialog::CPaperDialog(PrinterSettings& printer, HWND owner)
    : CDialog(ids::PaperDialog, owner, platformResources())
    , printer(printer) {}

bool CPaperDialog::OnInitDialog() {
    sizes.Attach(GetDlgItem(*this, ids::PaperSize));
    // OnOK() uses the row number as an index into papers, so the rows must stay in the order of
    // the table.
    for (const Paper& paper : papers) {
        sizes.AddString(paper.name);
        if (isLike(paper, printer.paperWidth, printer.paperHeight)) sizes.SetCurSel(sizes.GetCount() - 1);
    }
    // An unlisted size gets a row of its own behind the table, in millimetres: 1234 is shown as
    // 123.4.
    if (sizes.GetCurSel() < 0)
        sizes.SetCurSel(sizes.AddString(FormatString(platformResources(), ids::OtherPaper,
                                                     formatNumber("%g", printer.paperWidth / 10.0),
                                                     formatNumber("%g", printer.paperHeight / 10.0))));
    CheckDlgButton(*this, printer.landscape ? ids::Landscape : ids::Portrait, BST_CHECKED);
    return CDialog::OnInitDialog();
}

void CPaperDialog::OnOK() {
    // The extra row has index 9, which isn't below the 9 papers, so an unlisted size stays as it
    // is. So does the size without a selection, since -1 becomes a huge number.
    if (auto chosen = size_t(sizes.GetCurSel()); chosen < std::size(papers)) {
        printer.paperWidth = papers[chosen].width;
        printer.paperHeight = papers[chosen].height;
    }
    printer.landscape = IsDlgButtonChecked(*this, ids::Landscape);
    CDialog::OnOK();
}
