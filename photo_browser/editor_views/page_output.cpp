/*
 * Asks where pages should go, writes them to a file or draws one into a picture, and tells the
 * user what failed. PublishSave gets a path from AskForPageFile and passes it to SavePages, which
 * writes while the progress is shown and leaves the result to TellPageFailure. KeepUnsavedPages
 * goes round all of these: it makes up its own path, shows nothing and only notes whether the file
 * was written. RenderPageToBitmap starts from a view instead of a document, since the view knows
 * the current page.
 */
#include "photo_browser/editor_views/page_output.h"

#include "KPX5Res_page_output_ids.h"
#include "common/drawing/files.h"
#include "common/drawing/paper.h"
#include "common/drawing/views.h"
#include "file_dialogs/file_dialogs.h"
#include "imaging/core/image_info.h"
#include "interface/modal_state.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor_views/page_progress.h"
#include "photo_browser/page_dialogs/rasterize_dialog.h"
#include "platform/base/given_up_link.h"
#include "platform/base/may_write.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

// False for pages that were rescued when the session ended: nobody would find a file in their hidden folder.
static bool canStandBeside(const std::string& drawing) {
    const std::string folder = path::parent(drawing);
    // Stops at the first condition that fails, so a folder out of reach isn't tested for writing.
    // A drawing without a file has no folder and fails at once.
    return !folder.empty() && !isOutOfReach(folder) && mayWrite(folder) && !IsTrash(folder) &&
           !drawing.starts_with(GetAppDataFolder());
}

std::string AskForPageFile(HWND owner, const char* section, const std::string& types, const char* extension,
                           const std::string& drawing) {
    const ModalScope modal(owner);
    MainFrameServices* const frame = GetMainFrame();
    const bool isBeside = canStandBeside(drawing);
    const std::string folder = isBeside ? path::parent(drawing)
                               : frame  ? frame->GetContext().GetMyPicturesFolder(false)
                                        : "";
    // Rescued pages keep their name even though their folder isn't proposed: "Pond.kmp" becomes
    // "Pond.pdf" in the folder of the pictures.
    const std::string name = (drawing.empty() ? GetAppText(ids::UnnamedPages) : path::baseName(drawing)) + extension;
    std::string path = path::join(folder, name);
    // Beside a drawing, the last folder of the section must not take the place of the drawing's
    // own.
    const UINT flags = OsdTypeOfName | (isBeside ? 0U : UINT(OsdLastFolderFirst));
    const bool isChosen = OsdDoSaveDialog(flags, section, owner, nullptr, 0, types.c_str(), nullptr, path) == IDOK;
    return isChosen ? path : "";
}

bool TellPageFailure(HWND owner, HRESULT result, UINT failureText, const std::string& name) {
    // Any result but S_OK is a failure, even S_FALSE. E_ABORT comes from the user, who needs no
    // message.
    if (result != S_OK && result != E_ABORT)
        AppMessageBox(owner, formatText(GetAppText(failureText), {displayText(name)}));
    return result == S_OK;
}

bool SavePages(HWND owner, IVnxDocument& document, const std::string& path) {
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    const std::string name = path::fileName(path);
    const HRESULT result =
        WithPageProgress(owner, ids::SavingPages, ids::WritingPages, name, [&](IVnxProgress* progress) {
            return file ? file->SaveFile(path.c_str(), true, {}, progress) : E_NOINTERFACE;
        });
    return TellPageFailure(owner, result, result == drawingTooLarge ? ids::PagesTooLarge : ids::PagesNotSaved, name);
}

std::string PublishSave(HWND owner, IVnxDocument& document) {
    const std::string path = AskForPageFile(owner, "OpenSaveDlgs\\PublishSave", GetAppText(ids::PageFiles), ".kmp");
    if (path.empty()) return {};
    const GivenUpLink link(path);
    return SavePages(owner, document, path) ? path : "";
}

void KeepUnsavedPages(IVnxDocument& document, const std::string& name) {
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    const std::string path = PathForUnsaved(path::baseName(name), ".kmp");
    // A save that failed is noted as well, with false.
    NoteUnsaved(path, file && file->SaveFile(path.c_str(), false) == S_OK);
}

OwnedImage RenderPageToBitmap(HWND owner, IVnxView& view) {
    Holder<IVnxDocument> document;
    int page = 0;
    if (FAILED(view.GetDocument(document.out())) || FAILED(view.GetCurrentPage(&page))) return {};
    RECT shown;
    if (const HRESULT result = document->GetPageRect(&shown); FAILED(result)) return {};
    // Pages are measured in micrometres: a width of 297000 makes 11.69 inches.
    constexpr double unitsPerInch = 25400;
    CRasterizeDialog dialog(owner, shown.width() / unitsPerInch, shown.height() / unitsPerInch);
    {
        const ModalScope modal(owner);
        if (dialog.DoModal() != IDOK) return {};
    }
    const CWaitCursor busy;
    const SIZE size = dialog.GetPixelSize();
    OwnedImage image(KBLCreateImage(size.cx, size.cy, 24));
    // The request below holds only the address of this color, so it has to live until the page is
    // drawn.
    const tagCOLORDATALITE paper = paperColorOf(*document);
    const DrawRequest request = {
        .page = page, .source = shown, .device = {.quality = DrawDevice::smooth}, .background = &paper};
    // An image that couldn't be created becomes an error here, so that it leads to the same
    // message as a failed drawing.
    const HRESULT result =
        image ? document->DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr, {0, 0, size.cx, size.cy}, request)
              : E_OUTOFMEMORY;
    if (result != S_OK) {
        AppMessageBoxId(owner, ids::PictureNotMade);
        return {};
    }
    // Keeps the size of the page in inches: 600 pixels for 11.69 inches are about 51 per inch.
    KblSetResolution(image.get(), dialog.GetResolution());
    return image;
}
