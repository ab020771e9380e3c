// Prints the pages of a drawing.
#include <algorithm>
#include <optional>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_page_output_ids.h"
#include "KPX5Res_program_ids.h"
#include "KPX5Res_progress_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/objects.h"
#include "common/drawing/printing.h"
#include "common/drawing/views.h"
#include "drawing/painting/page_marks.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/editor_views/page_output.h"
#include "photo_browser/editor_views/page_progress.h"
#include "photo_browser/page_dialogs/document_marks.h"
#include "photo_browser/page_dialogs/print_wizard_dialog.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int unitsPerTenth = 100; // tenths of a millimetre

// Chooses the size of the page as paper, so that a page for photo paper is printed on that. Posters get the default
// paper, since they are spread over several sheets. Returns whether the paper has the page's size.
bool choosePaper(PrinterSettings& printer, SIZE page) {
    constexpr int longestSheet = 4200; // in tenths of a millimetre
    const auto [shorter, longer] = std::minmax(page.cx, page.cy);
    printer.landscape = page.cx > page.cy;
    const bool isPoster = longer / unitsPerTenth > longestSheet;
    printer.paperWidth = isPoster ? PrinterSettings().paperWidth : shorter / unitsPerTenth;
    printer.paperHeight = isPoster ? PrinterSettings().paperHeight : longer / unitsPerTenth;
    return !isPoster;
}

// The page lies in the middle of the sheet.
void addRoomForMarks(PrinterSettings& printer, const RECT& page, uint32_t marks) {
    constexpr int unitsPerMillimetre = 1000;
    const RECT whole = withPageMarks(page, unitsPerMillimetre, marks);
    SIZE more = {2 * std::max(page.left - whole.left, whole.right - page.right) / unitsPerTenth,
                 2 * std::max(page.top - whole.top, whole.bottom - page.bottom) / unitsPerTenth};
    if (page.width() > page.height()) std::swap(more.cx, more.cy); // the paper is described as if it stood upright
    printer.paperWidth += more.cx;
    printer.paperHeight += more.cy;
}

// If no paper of this size is sold, the printer would wait for it forever. Then uses the default paper.
void useSoldPaper(PrinterSettings& printer, PrintRequest& request) {
    if (IsPaperSold(printer.paperWidth, printer.paperHeight)) return;
    printer.paperWidth = usualPrinter().paperWidth;
    printer.paperHeight = usualPrinter().paperHeight;
    request.centered = true; // keeps the page away from the edges, where printers can't print
    request.sheets.clear();  // these were chosen for the other paper
}

// Returns false if the user cancels.
bool askForDirection(HWND owner, PrinterSettings& printer, SIZE page) {
    if (page.cx == page.cy || printer.landscape == (page.cx > page.cy)) return true;
    const int answer =
        ShowMessage(owner, GetAppText(ids::OtherOrientation), GetAppText(ids::ProgramName), MessageSign::Question,
                    {{IDYES, GetAppText(ids::TurnPaper)},
                     {IDNO, GetAppText(ids::LeavePaper)},
                     {IDCANCEL, GetAppText(ids::CancelWork)}},
                    IDYES, IDCANCEL);
    if (answer == IDYES) printer.landscape = !printer.landscape;
    return answer != IDCANCEL;
}

// Whether anything to be printed would lie partly outside of the paper.
bool isCutOff(IVnxDocument& document, const PrinterSettings& printer, const PrintRequest& request) {
    if (request.spread || request.fitToSheet) return false;
    // Tolerance in tenths of a millimetre, since paper sizes are rounded.
    constexpr double hardly = 5;
    SIZE paper = {printer.paperWidth, printer.paperHeight};
    if (printer.landscape) std::swap(paper.cx, paper.cy);
    const double scale = request.scale / 100 / unitsPerTenth;
    RECT page;
    document.GetPageRect(&page);
    const auto isLarger = [&](int width, int height) {
        return width * scale > paper.cx + hardly || height * scale > paper.cy + hardly;
    };
    const auto isPageCutOff = [&](int number) {
        RECT objects;
        const uint32_t printed = request.onlySelected ? onlyPrintable | onlySelected : onlyPrintable;
        if (document.GetPageBounds(number, printed, &objects, nullptr, nullptr) != S_OK) return false;
        if (request.centered) return isLarger(objects.width(), objects.height());
        return isLarger(std::min(objects.right, page.right) - page.left,
                        std::min(objects.bottom, page.bottom) - page.top);
    };
    if (!isLarger(page.width(), page.height())) return false;
    const DocumentMarks around(document);
    if (around.hasEdge || (around.hasMarks && around.marks)) return true; // these are printed around the whole page
    for (int number = request.firstPage; number <= std::min(request.lastPage, document.GetPageCount()); ++number)
        if (isPageCutOff(number)) return true;
    return !request.onlySelected && isPageCutOff(0); // the master page, which all others show
}

// Returns false if the user cancels.
bool askForSize(HWND owner, PrintRequest& request) {
    const int answer =
        ShowMessage(owner, GetAppText(ids::LargerThanPaper), GetAppText(ids::ProgramName), MessageSign::Question,
                    {{IDYES, GetAppText(ids::FitToPaper)},
                     {IDRETRY, GetAppText(ids::SpreadOverPaper)},
                     {IDNO, GetAppText(ids::LeaveSize)},
                     {IDCANCEL, GetAppText(ids::CancelWork)}},
                    IDYES, IDCANCEL);
    (request.onlySelected ? request.fitToSheet : request.fitPage) = answer == IDYES;
    request.spread = answer == IDRETRY;
    return answer != IDCANCEL;
}

bool isWhole(IVnxDocument& document, const PrintRequest& request) {
    constexpr size_t allInks = 4;
    return request.firstPage <= 1 && request.lastPage >= document.GetPageCount() && !request.onlySelected &&
           request.sheets.empty() && (request.plates.empty() || request.plates.size() == allInks);
}

std::optional<PrintRequest> ask(HWND owner, const std::string& drawing, IVnxDocument& document, CPrintInfo& info) {
    const ModalScope modal(owner);
    RECT page;
    document.GetPageRect(&page);
    const SIZE size = {page.width(), page.height()};
    const bool isPagesSize = !info.printer.isPaperForPages && choosePaper(info.printer, size);
    const auto [width, height] = std::pair(info.printer.paperWidth, info.printer.paperHeight);
    auto request = CPrintWizardDialog(info, document, owner).Ask();
    if (!request) return {};
    if (info.toFile) {
        const bool isProposed = isPagesSize && info.printer.paperWidth == width && info.printer.paperHeight == height;
        const DocumentMarks marks(document);
        if (isProposed && marks.hasMarks && !request->spread) addRoomForMarks(info.printer, page, marks.marks);
        info.printer.outputFile =
            AskForPageFile(owner, "OpenSaveDlgs\\PublishPrint", GetAppText(ids::PdfPageFiles) + "||", ".pdf", drawing);
        if (info.printer.outputFile.empty()) return {};
    } else {
        useSoldPaper(info.printer, *request);
    }
    // When a page is spread, the sheets were chosen for the present direction of the paper.
    if (!request->spread && !askForDirection(owner, info.printer, size)) return {};
    // Selected objects needn't keep their place on the page.
    if (request->onlySelected && isCutOff(document, info.printer, *request)) request->centered = true;
    if (isCutOff(document, info.printer, *request) && !askForSize(owner, *request)) return {};
    return request;
}
} // namespace

PrintedPages PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView* view,
                          const std::string& drawing) {
    if (!CanPrint(owner, title)) return PrintedPages::None;
    CPrintInfo info;
    info.maxPage = document.GetPageCount();
    info.printer = usualPrinter();
    info.bringsPaper = true;
    if (view) view->GetCurrentPage(&info.firstPage);
    info.lastPage = info.firstPage;
    auto request = ask(owner, drawing, document, info);
    if (!request) return PrintedPages::None;
    std::string refusal;
    request->title = title;
    request->refusal = &refusal;
    const HRESULT result =
        WithPageProgress(owner, ids::PrintingPages, ids::PrintingJob, title, [&](IVnxProgress* progress) {
            request->progress = progress;
            const CPrinterDC printer(info.printer);
            if (!printer) refusal = GetAppText(ids::NoSuchPrinter);
            return printer ? document.PrintPages(printer, *request) : E_FAIL;
        });
    if (result == S_FALSE) {
        AppMessageBoxId(owner, ids::NothingToPrint);
        return PrintedPages::None;
    }
    const std::string& file = info.printer.outputFile;
    if (file.empty() && FAILED(result) && !refusal.empty()) {
        AppMessageBox(owner, formatText(GetAppText(ids::PictureNotPrinted), {displayText(title), refusal}));
        return PrintedPages::None;
    }
    const bool isDone = file.empty() ? TellPageFailure(owner, result, ids::PagesNotPrinted, title)
                                     : TellPageFailure(owner, result, ids::PdfNotWritten, path::fileName(file));
    if (!isDone) return PrintedPages::None;
    return isWhole(document, *request) ? PrintedPages::All : PrintedPages::Some;
}
