// Pages come to paper.
#include <algorithm>

#include "KPX5Res_page_output_ids.h"
#include "KPX5Res_progress_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/printing.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/editor_views/page_output.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/wait_cursor.h"

namespace ids = KPX5Res_ids;

namespace {
struct PrinterOwner {
    ~PrinterOwner() {
        if (dc) DeleteDC(dc);
    }
    const HDC dc;
};

// The page's own, so that a page for photo paper finds it chosen.
void choosePaper(PrinterSettings& printer, SIZE page) {
    constexpr int unitsPerTenth = 100; // of a millimetre
    printer.landscape = page.cx > page.cy;
    printer.paperWidth = std::min(page.cx, page.cy) / unitsPerTenth;
    printer.paperHeight = std::max(page.cx, page.cy) / unitsPerTenth;
}

// False: the user gave up.
bool askForPaper(HWND owner, CPrintInfo& info, SIZE page) {
    const ModalScope modal(owner);
    if (CPrintDialog(info, owner).DoModal() != IDOK) return false;
    if (info.toFile) {
        info.printer.outputFile =
            AskForPageFile(owner, "OpenSaveDlgs\\PublishPrint", GetAppText(ids::PdfPageFiles) + "||");
        if (info.printer.outputFile.empty()) return false;
    }
    if (page.cx == page.cy || info.printer.landscape == (page.cx > page.cy)) return true;
    const int answer =
        ShowMessage(owner, GetAppText(ids::OtherOrientation), GetWindowText(owner), MessageSign::Question,
                    {{IDYES, GetAppText(ids::TurnPaper)},
                     {IDNO, GetAppText(ids::LeavePaper)},
                     {IDCANCEL, GetAppText(ids::CancelWork)}},
                    IDYES, IDCANCEL);
    if (answer == IDYES) info.printer.landscape = !info.printer.landscape;
    return answer != IDCANCEL;
}
} // namespace

bool PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView*) {
    RECT page;
    document.GetPageRect(&page);
    const SIZE size = {page.width(), page.height()};
    CPrintInfo info;
    info.maxPage = info.lastPage = document.GetPageCount();
    info.printer = usualPrinter();
    choosePaper(info.printer, size);
    if (!askForPaper(owner, info, size)) return false;
    const CWaitCursor busy;
    const PrinterOwner printer{CreatePrinterDC(info.printer)};
    const PrintRequest request{.title = title, .firstPage = info.firstPage, .lastPage = info.lastPage};
    return TellPageFailure(owner, printer.dc ? document.PrintPages(printer.dc, request) : E_FAIL, ids::PagesNotPrinted,
                           title);
}
