// Exports pages in formats of other programs.
#include <algorithm>
#include <span>
#include <vector>

#include "KPX5Res_page_output_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/printing.h"
#include "common/drawing/views.h"
#include "drawing/document/record_block.h"
#include "drawing/document/style.h"
#include "drawing/services/class_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/editor_views/page_output.h"
#include "photo_browser/editor_views/page_progress.h"
#include "photo_browser/page_dialogs/pdf_settings_dialog.h"
#include "platform/base/path.h"
#include "platform/graphics/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
struct PageExport {
    HWND owner;
    IVnxDocument& document;
    std::string path;
    int page; // for formats that hold a single page
};

// Runs `work` while the progress is shown. A document without the file interface gives
// E_NOINTERFACE before anything appears.
HRESULT withProgress(const PageExport& wanted, const std::function<HRESULT(IVnxDocumentFile&, IVnxProgress*)>& work) {
    const auto file = Holder<IVnxDocumentFile>::query(&wanted.document);
    if (!file) return E_NOINTERFACE;
    return WithPageProgress(wanted.owner, ids::ExportingPages, ids::WritingPages, path::fileName(wanted.path),
                            [&](IVnxProgress* progress) { return work(*file, progress); });
}

bool exportPdf(const PageExport& wanted) {
    RECT page;
    wanted.document.GetPageRect(&page);
    // Tested first, so that nobody fills in the settings for a page that can't be written. The
    // longer side counts, whichever way the page lies.
    if (std::max(page.width(), page.height()) > longestPdfSide) {
        AppMessageBoxId(wanted.owner, ids::PdfPageTooLong);
        return false;
    }
    CPdfSettingsDialog dialog(wanted.owner);
    {
        const ModalScope modal(wanted.owner);
        if (dialog.DoModal() != IDOK) return false;
    }
    PdfSettings settings = dialog.GetSettings();
    // Letters that become curves need no font, so the check is skipped for them. The message only
    // informs: the export goes on after it.
    if (std::string font; !settings.textAsCurves && !CanEmbedAllFonts(wanted.document, &font))
        AppMessageBox(wanted.owner, formatText(GetAppText(ids::FontNotEmbedded), {font}));
    const HRESULT result = withProgress(wanted, [&](IVnxDocumentFile& file, IVnxProgress* progress) {
        // The progress exists only while the export runs, so it can't be set together with the
        // other settings above.
        settings.progress = progress;
        return file.ExportPdf(wanted.path.c_str(), settings);
    });
    return TellPageFailure(wanted.owner, result, ids::PdfNotWritten, path::fileName(wanted.path));
}

// The drawing library asks for the options and reports errors itself.
bool exportPages(const PageExport& wanted) {
    // Spans the whole export, unlike in exportPdf, since the library's own dialog opens within
    // ExportPages.
    const ModalScope modal(wanted.owner);
    return withProgress(wanted, [&](IVnxDocumentFile& file, IVnxProgress* progress) {
               return file.ExportPages(wanted.path.c_str(),
                                       {.owner = wanted.owner, .page = wanted.page, .progress = progress});
           }) == S_OK;
}

// `run` asks for the options of the format and shows the progress.
struct ExportFormat {
    const char* extension;
    UINT types; // id of the file type in the dialog
    bool (*run)(const PageExport& wanted);
};
// Their order is that of the types in the dialog. exportPages isn't told the format: of these
// three members it gets none, only the path with its extension.
constexpr ExportFormat formats[] = {
    {".pdf", ids::PdfPageFiles, exportPdf},          {".eps", ids::EpsPageFiles, exportPages},
    {".ai", ids::IllustratorPageFiles, exportPages}, {".tif", ids::TiffPageFiles, exportPages},
    {".emf", ids::MetafilePageFiles, exportPages},   {".wmf", ids::OldMetafilePageFiles, exportPages}};
} // namespace

// Checks only fonts that texts use, since every document has others, too. A text style may refer to its font through
// other styles.
bool CanEmbedAllFonts(IVnxDocument& document, std::string* font) {
    Holder<IVnxStyleList> styles;
    // Without a table of styles no font is known to be forbidden, so there is no warning.
    if (FAILED(document.GetStyleTable(styles.out()))) return true;
    styles->Lock();
    std::vector<int32_t> used;
    int32_t position = 0, text = 0;
    // Built-in styles are left out at first. They are checked only if one of the others refers to
    // them.
    while (styles->NextStyle(CLSID_VnxTextStyle, &position, &text) == S_OK)
        if (text >= IVnxStyleList::builtInCount) used.push_back(text);
    bool canAll = true;
    // Goes by index, since the loop appends to `used`, which may move its elements. If style 40
    // refers to style 12, 12 is put at the end and checked in its turn.
    for (size_t i = 0; canAll && i < used.size(); ++i) {
        const auto style = styleOf(styles.get(), used[i]);
        if (!style) continue;
        LOGFONT face;
        // `face` is filled only after S_OK. A style that gives no font passes, and its references
        // may still lead to one.
        canAll = style->GetLogFont(&face) != S_OK || GetFontEmbedding(face) != FontEmbedding::Forbidden;
        if (!canAll) *font = face.lfFaceName;
        const StyleReference* first = nullptr;
        const uint32_t count = style->GetReferences(&first);
        // An id is added only once, so styles that refer to each other in a circle can't keep the
        // outer loop going.
        for (const StyleReference& other : std::span(first, count))
            if (std::ranges::find(used, other.id) == used.end()) used.push_back(other.id);
    }
    styles->Unlock();
    return canAll;
}

bool PublishExportPdf(HWND owner, IVnxDocument& document, IVnxView* view, const std::string& drawing) {
    int page = 1;
    if (view) view->GetCurrentPage(&page);
    std::string types;
    for (const ExportFormat& format : formats)
        if (view || format.run == exportPdf) types += GetAppText(format.types) + "|";
    // Each type is followed by "|" and one more ends the list, so the string ends in "||".
    const std::string path = AskForPageFile(owner, "OpenSaveDlgs\\PublishExportPDF", types + "|", ".pdf", drawing);
    if (path.empty()) return false;
    // The extension of the returned path decides, not the type picked in the dialog: "a.eps" leads
    // to exportPages, and an extension that isn't listed leads to PDF.
    const auto* format = std::ranges::find_if(
        formats, [&](const ExportFormat& each) { return path::hasExtension(path, each.extension); });
    return (format == std::end(formats) ? exportPdf : format->run)({owner, document, path, page});
}
