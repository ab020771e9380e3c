#include "photo_browser/editor_views/page_output.h"

#include <algorithm>

#include "KPX5Res_page_output_ids.h"
#include "KPX5Res_progress_ids.h"
#include "common/drawing/colors.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/objects.h"
#include "common/drawing/printing.h"
#include "common/drawing/views.h"
#include "file_dialogs/file_dialogs.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/page_dialogs/rasterize_dialog.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr double unitsPerInch = 25400;

// "" when the user gave up.
std::string askForFile(HWND owner, const char* section, UINT filter) {
    const ModalScope modal(owner);
    std::string path = GetAppText(ids::UnnamedPages);
    const bool isChosen =
        OsdDoSaveDialog(OsdLastFolder, section, owner, nullptr, 0, GetAppText(filter).c_str(), nullptr, path) == IDOK;
    return isChosen ? path : "";
}

bool tell(HWND owner, HRESULT result, UINT failure, const std::string& name) {
    if (FAILED(result) && result != E_ABORT) AppMessageBox(owner, formatText(GetAppText(failure), {displayText(name)}));
    return SUCCEEDED(result);
}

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
        info.printer.outputFile = askForFile(owner, "OpenSaveDlgs\\PublishPrint", ids::PdfPageFiles);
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

bool PublishSave(HWND owner, IVnxDocument& document) {
    const std::string path = askForFile(owner, "OpenSaveDlgs\\PublishSave", ids::PageFiles);
    if (path.empty()) return false;
    const CWaitCursor busy;
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    return tell(owner, file ? file->SaveFile(path.c_str(), true) : E_NOINTERFACE, ids::PagesNotSaved,
                path::fileName(path));
}

bool PublishExportPdf(HWND owner, IVnxDocument& document) {
    const std::string path = askForFile(owner, "OpenSaveDlgs\\PublishExportPDF", ids::PdfPageFiles);
    if (path.empty()) return false;
    const CWaitCursor busy;
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    return tell(owner, file ? file->ExportPdf(path.c_str(), {}) : E_NOINTERFACE, ids::PagesNotSaved,
                path::fileName(path));
}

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
    return tell(owner, printer.dc ? document.PrintPages(printer.dc, request) : E_FAIL, ids::PagesNotPrinted, title);
}

OwnedImage RenderPageToBitmap(HWND owner, IVnxView& view) {
    Holder<IVnxDocument> document;
    int page = 0;
    if (FAILED(view.GetDocument(document.out())) || FAILED(view.GetCurrentPage(&page))) return {};
    RECT shown;
    if (document->GetPageBounds(page, onlyShown, nullptr, nullptr, &shown) != S_OK) document->GetPageRect(&shown);
    CRasterizeDialog dialog(owner, shown.width() / unitsPerInch, shown.height() / unitsPerInch);
    {
        const ModalScope modal(owner);
        if (dialog.DoModal() != IDOK) return {};
    }
    const CWaitCursor busy;
    const SIZE size = dialog.GetPixelSize();
    OwnedImage image(KBLCreateImage(size.cx, size.cy, 24));
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    const DrawRequest request = {
        .page = page, .source = shown, .device = {.quality = DrawDevice::smooth}, .background = &white};
    const HRESULT result =
        image ? document->DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr, {0, 0, size.cx, size.cy}, request)
              : E_OUTOFMEMORY;
    if (result == S_OK) return image;
    if (FAILED(result)) AppMessageBoxId(owner, ids::NoMemoryForPicture);
    return {};
}
