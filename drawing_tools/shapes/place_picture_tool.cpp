/*
 * Places a picture from a file that the user chooses. The file is imported as soon as the tool
 * starts, but far off the page, where it waits as a locked object. Commit() then moves or scales
 * it to the clicked or dragged place. If the tool ends first, or the drag is on another page,
 * takeBack() removes the waiting objects again. `waiting` therefore holds a value exactly while
 * there is an import that hasn't been placed.
 */
#include "drawing_tools/shapes/place_picture_tool.h"

#include "KVect5Res_shapes_ids.h"
#include "common/components/file_pages.h"
#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/library.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/matrix.h"
#include "drawing/plugins/file_dialog_calls.h"
#include "drawing/services/format_registry.h"
#include "drawing/services/host.h"
#include "drawing/services/stock_objects.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "interface/drawing_progress.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/geometry/plane.h"
#include "platform/windows/format_text.h"

namespace ids = KVect5Res_ids;

namespace {
constexpr int farAway = -10'000'000;
constexpr uint32_t exclamation = 48;

std::string readableTypes() {
    Holder<IVnxLibraryServices> library;
    uint32_t size = 0;
    constexpr uint32_t allCategories = ~0u;
    if (FAILED(KmfGetStockClassObjectQuery(CLSID_VnxLibraryServices, IVnxLibraryServices::iid, library.outVoid(), 1)))
        return {};
    // The first call has no buffer and returns the size, the second one fills the text. A size of
    // 1 is just the terminating zero, so no type can be read and the result is empty.
    library->GetFilterList(0, allCategories, IVnxFormat::imports, nullptr, &size);
    std::string types(size, 0);
    const bool any =
        size > 1 && library->GetFilterList(0, allCategories, IVnxFormat::imports, types.data(), &size) == S_OK;
    return any ? types.c_str() : "";
}

// Loading a drawing can take long: the user can cancel it.
Holder<IVnxProgress> progressOfReading(const std::string& path) {
    const auto makeWindow = [] {
        constexpr int barId = 2;
        return std::make_unique<CProgressWnd>(
            CProgressWnd::Looks{"PlacedPictureProgress", IDCANCEL, barId, libraryText(ids::StopReading)});
    };
    const std::string status = formatText(libraryText(ids::ReadingPicture), {displayText(path::fileName(path))});
    return Holder<IVnxProgress>::take(
        new DrawingProgress(makeWindow, KmfGetMainframeHwndExt(), libraryText(ids::ChoosePicture), status));
}

const ServedClass served(toolServer(), CLSID_PlacePictureTool, makeTool<CPlacePictureTool>);
} // namespace

HRESULT CPlacePictureTool::OnAttach(HWND mainFrame) {
    if (const HRESULT result = CPlaceTool::OnAttach(mainFrame); result != S_OK) return result;
    int shown = 1;
    if (view) view->GetCurrentPage(&shown);
    // The order spares the user needless work: no dialog appears on a locked layer, and nothing is
    // imported without a chosen file. Each failure ends in S_FALSE.
    return IsLayerEditable() && choose(mainFrame) && import(view.get(), shown) ? S_OK : S_FALSE;
}

bool CPlacePictureTool::choose(HWND owner) {
    constexpr uint32_t withExtraButton = 64;
    const std::string types = readableTypes();
    if (types.empty()) {
        KmfMessageBox(ids::NothingToRead, exclamation, uint32_t(-1));
        return false;
    }
    // A resource ID in place of a pointer to text, as Windows does with MAKEINTRESOURCE.
    const auto* title = reinterpret_cast<const char*>(uintptr_t(ids::ChoosePicture));
    return FileDlgDoOpenDialog(withExtraButton, "OpenSaveDlgs\\FileCopyPaste", owner, title, types.c_str(), path,
                               nullptr) == IDOK;
}

// Imports the file far off the page, for a page of the size that the view shows.
HRESULT CPlacePictureTool::readFarAway(IVnxView* shown) const {
    const auto files = Holder<IVnxDocumentFile>::query(document);
    tagVNXOPENRECORD record;
    const auto progress = progressOfReading(path);
    const auto goesOn = [&](int percent) {
        // The progress takes a fraction, so 45 percent becomes 0.45. Returning false tells the
        // reader to stop.
        const float part = float(percent) / 100;
        return progress->SetPos(&part, nullptr) != IVnxProgress::cancelled;
    };
    const FilePages pagesOfOthers(path, goesOn, FilePages::firstPage);
    // A cancelled reading gets its own code, because import() shows no message for E_ABORT.
    if (const Error* failure = pagesOfOthers.failure())
        return failure->code == GraphicFilters::cancelled ? E_ABORT : E_FAIL;
    const HRESULT result = files->OpenFile(0, path.c_str(), progress.get(), &record, IVnxDocumentFile::toImport);
    progress->Show(false);
    // Success codes other than S_OK also mean that the file isn't open. They become a failure
    // here, since the caller tests with SUCCEEDED().
    if (result != S_OK) return FAILED(result) ? result : E_FAIL;
    int pages = 0, hasPages = 0;
    record.filter->GetDocumentInfo(&pages, &hasPages, nullptr, &record.flags, record.context);
    record.wantedPage = hasPages && pages > 1;
    record.page = page;
    Holder<IVnxVirtualLayers> layers;
    document->GetVirtualLayers(layers.out());
    layers->GetActiveLayer(&record.layer);

    // Without a view, the page size of the file itself is used.
    tagVNXZOOMSTATE area{.shown = record.pageRect};
    if (shown) shown->GetZoomState(&area);
    record.flags = (record.flags & ~uint32_t(tagVNXOPENRECORD::noDocument)) | tagVNXOPENRECORD::center;
    record.target = {farAway, farAway, farAway, farAway};
    // Keeps the visible size but moves it away: 8000 by 6000 becomes a rectangle from -10,000,000
    // to -9,992,000 and -9,994,000.
    record.pageRect = {farAway, farAway, farAway + area.shown.width(), farAway + area.shown.height()};
    // Lives until the function returns, so the import and the grouping form one undo step.
    const UndoStep step(document, ids::PlacePicture);
    const HRESULT imported = files->ImportPages(&record, nullptr);
    // Otherwise, the next drag would take a drawing apart. Texts in groups can't be edited, so pages stay as they are.
    Holder<IVnxSelection> selection;
    document->GetSelection(selection.out());
    if (SUCCEEDED(imported) && !path::hasExtension(path, ".kmp")) selection->Group();
    return imported;
}

bool CPlacePictureTool::import(IVnxView* shown, int onPage) {
    const CWaitCursor wait;
    // Steps are told apart by the address of their name, so it has to be noted before the import
    // adds its own.
    const char* const before = newestStep();
    Holder<IVnxSelection> selection;
    document->GetSelection(selection.out());
    // What is selected after the import must be the new objects alone; they determine the ratio
    // and are the ones that wait.
    selection->DeselectAll();
    page = onPage;
    const HRESULT result = readFarAway(shown);

    const tagSELECTIONINFO* info = nullptr;
    const bool isThere = selection->GetInfo(&info) == S_OK;
    ratio = isThere && info->bounds.height() > 0 ? double(info->bounds.width()) / info->bounds.height() : 0;
    // Stays null if the import left no step of its own, so takeBack() won't revert an older step
    // of the user.
    importStep = newestStep() == before ? nullptr : newestStep();
    // Set before the result is checked, so that takeBack() can also remove what a failed import
    // left behind.
    waiting.emplace(*document, WaitingObjects::locked);
    if (SUCCEEDED(result) && isThere) return true;
    takeBack();
    if (result != E_ABORT) KmfMessageBox(ids::PictureNotRead, exclamation, uint32_t(-1));
    return false;
}

const char* CPlacePictureTool::newestStep() const {
    Holder<IVnxUndoManager> undo;
    const char* name = nullptr;
    if (SUCCEEDED(document->GetUndoManager(undo.out()))) undo->GetUndoName(&name);
    return name;
}

void CPlacePictureTool::takeBack() {
    // Nothing waits after a successful placement, so ending the tool then leaves the picture in
    // the document.
    if (!waiting) return;
    // Remembers the user's selection before the waiting objects replace it; the last line restores
    // it.
    const WaitingObjects selected(*document, WaitingObjects::open);
    // Reverting is right only while the import is still the newest step. After a later change it
    // would take back that change instead.
    const bool isNewest = importStep && newestStep() == importStep;
    const bool isThere = waiting->select();
    waiting.reset();
    if (isNewest) {
        KmfUndoFlushRedo(document);
        KmfUndoRevert(document, true);
    } else if (isThere) { // the document has changed since the import, so that can't be undone
        Holder<IVnxSelection> selection;
        document->GetSelection(selection.out());
        const UndoPause pause(document); // without an undo step: undoing the import later then finds no objects
        selection->DeleteSelected();
    }
    selected.select();
}

void CPlacePictureTool::OnDetach() {
    // Comes before the base class detaches, because takeBack() still works on the document.
    takeBack();
    CPlaceTool::OnDetach();
}

HRESULT CPlacePictureTool::Commit(IVnxMapper&, POINT start, POINT end) {
    // The import belongs to the page that was shown at the time. For a drag on another page it is
    // removed and read again there.
    if (waiting && page != dragPage) {
        takeBack();
        if (!import(view.get(), dragPage)) return S_FALSE;
    }
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    document->GetSelection(selection.out());
    if (!waiting || !waiting->select() || selection->GetInfo(&info) != S_OK) return S_FALSE;
    // From here on the picture counts as placed, and OnDetach() won't remove it.
    waiting.reset();
    const UndoPause pause(document); // belongs to the undo step of the import
    const RECT old = info->bounds, box = boxBetween(start, end);
    tagTRANSFORMMATRIX2D matrix;
    // A click keeps the size and moves the upper left corner to the pointer: from -10,000,000 to
    // 3000 is an offset of 10,003,000. The same goes for a picture without width or height, such
    // as a level line, which can't be scaled to a box.
    if (box.empty() || old.empty())
        mtMakeOffsetMatrix(&matrix, nullptr, start.x - old.left, start.y - old.top);
    else
        mtMakeRectTrnMatrix(&matrix, nullptr, old, box);
    return selection->Transform(&matrix);
}
