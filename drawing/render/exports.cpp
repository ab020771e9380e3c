// Exports pages to files of other programs. The extension of the path selects the format.
#include <algorithm>

#include "KVect5Res_exporting_ids.h"
#include "common/drawing/formats.h"
#include "drawing/files/document_file.h"
#include "drawing/render/page_export.h"
#include "drawing/render/page_printer.h"
#include "drawing/render/upward_calls.h"
#include "drawing/render/vector_writers.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/progress.h"
#include "imaging/core/formats.h"
#include "platform/base/exported.h"
#include "platform/base/given_up_link.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Writes pages to a file whose extension decides which function does it. `exportPage` looks up
// this function, finds the area to export, checks that the document's pictures can be had, and
// then calls it; the functions share one signature so that they fit into a table. The area is
// found before anything is written, so an empty one leaves an existing file alone. Failures come
// back as a Result and become a return code and a message at the end, except that a cancelled
// export shows no message.
VectorPage vectorPage(const PageExport& wanted) {
    VectorPage page{{wanted.data, wanted.request.page, DrawDevice()}, wanted.source};
    page.pass.onlySelected = wanted.request.onlySelected;
    page.pass.onlyPrintable = true;
    return page;
}
// The converter is a template argument, so each use is a plain function that fits into the table
// in `writerFor`. The text is complete before `replaceFile` is called.
template <std::string (*convert)(VectorPage)>
Result<void> writeText(const PageExport& wanted) {
    return replaceFile(wanted.path, convert(vectorPage(wanted)));
}

Result<void> writePdf(const PageExport& wanted) {
    const ExportRequest& request = wanted.request;
    const RECT& page = *wanted.data.GetPageRect();
    if (std::max(page.width(), page.height()) > longestPdfSide)
        return Error{-1, libraryText(KVect5Res_ids::PdfPageTooLong)};
    Holder<IVnxProgress> ownProgress;
    // A progress window is made here if the caller gave none, and the holder keeps it until the
    // function returns. Failing to make it doesn't stop the export.
    if (!request.progress && SUCCEEDED(KmfCreateProgressControl(ownProgress.out(), nullptr))) ownProgress->Show(true);
    PdfSettings settings;
    settings.resolution = settings.pictureResolution = 300;
    settings.progress = request.progress ? request.progress : ownProgress.get();
    PrintRequest which{.firstPage = request.page, .lastPage = request.page, .onlySelected = request.onlySelected};
    if (wanted.wholePages && !request.onlySelected) {
        which.firstPage = 1;
        which.lastPage = wanted.document.GetPageCount();
    }
    const HRESULT result = ::writePdf(wanted.data, wanted.path, settings, which);
    return result == S_OK ? Result<void>() : errorOf(result);
}

using WriteExport = Result<void> (*)(const PageExport& wanted);
// Null means that nothing here can write the file. The order matters: TIFF is picked out before
// the imaging library is asked, so it goes through the filters instead of `exportPicture`. A
// drawing format that isn't in the table falls through to these checks as well.
WriteExport writerFor(const std::string& file) {
    constexpr std::pair<DrawingFormat, WriteExport> drawings[] = {
        {wmfDrawing, exportMetafile},       {emfDrawing, exportMetafile},      {pdfDrawing, writePdf},
        {epsDrawing, exportWithFilters},    {aiDrawing, exportWithFilters},    {dxfDrawing, writeText<toExchange>},
        {pltDrawing, writeText<toPlotter>}, {hglDrawing, writeText<toPlotter>}};
    if (const DrawingFileFormat* format = drawingFormatOf(file))
        for (const auto& [id, writer] : drawings)
            if (id == format->id) return writer;
    if (path::hasExtension(file, ".tif") || path::hasExtension(file, ".tiff")) return exportWithFilters;
    return KBLGetFormatFileNDA(file.c_str()) > 0 ? exportPicture : nullptr;
}

// A whole page counts with its empty borders; otherwise the bounds of what may be printed are
// taken. A wish for the selection wins over one for whole pages.
RECT sourceOf(IVnxDocument& document, const DrawingExport& wanted) {
    RECT bounds;
    const uint32_t selected = wanted.request.onlySelected ? uint32_t(onlySelected) : 0;
    if (wanted.wholePages && !selected)
        document.GetPageRect(&bounds);
    else
        document.GetPageBounds(wanted.request.page, onlyPrintable | selected, nullptr, nullptr, &bounds);
    return bounds;
}

} // namespace

// If no writer or document is found, `handled` becomes false and the result is S_FALSE, which the
// caller can tell from a failure. An empty area counts as handled and gives S_OK after a message.
HRESULT exportPage(const DrawingExport& wanted, bool& handled) {
    const WriteExport writer = writerFor(wanted.path);
    const auto document = Holder<IVnxDocument>::query(wanted.document);
    handled = writer && document;
    if (!handled) return S_FALSE;
    const RECT source = sourceOf(*document, wanted);
    if (source.empty()) {
        KmfMessageBox(KVect5Res_ids::NothingToExport, MB_ICONINFORMATION, 0);
        return S_OK;
    }
    const auto done = exported(
        [&]() -> Result<void> {
            const CWaitCursor wait;
            const GivenUpLink link(wanted.path);
            CKWDoc& data = *KmfGetKWDocFromIUnknownNR(wanted.document);
            // Checked before the writer starts, so that an old file is kept if a picture is
            // missing.
            if (!hasAllPictures(data)) return errorOf(E_FAIL);
            return writer({*document, data, wanted.path, wanted.request, source, wanted.wholePages});
        },
        Error{});
    if (done) return S_OK;
    if (done.error().code == exportGivenUp) return E_ABORT;
    // Hidden, since it would be behind the message box.
    if (wanted.request.progress) wanted.request.progress->Show(false);
    std::string text = libraryText(KVect5Res_ids::ExportFailed);
    if (!done.error().text.empty()) text += "\n" + done.error().text;
    showLibraryMessage(text, MB_ICONWARNING);
    return E_FAIL;
}
