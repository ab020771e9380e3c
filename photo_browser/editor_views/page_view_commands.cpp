// The commands of the view for pages; see ViewCommand. Also saves, prints and exports the pages.
#include <algorithm>

#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_page_output_ids.h"
#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "drawing/document/undo.h"
#include "drawing/files/drawing_data.h"
#include "drawing_tools/base/tool_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/page_output.h"
#include "photo_browser/editor_views/page_view.h"
#include "photo_browser/filters/target_files.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "platform/base/given_up_link.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/clipboard.h"

using View = CKpxEditorViewVect;
namespace ids = KPX5Res_ids;

namespace {
// The holder stays empty for a null document or if the document gives no selection, so callers
// test the holder itself before they use it.
Holder<IVnxSelection> selectionOf(IVnxDocument* document) {
    Holder<IVnxSelection> selection;
    if (document) document->GetSelection(selection.out());
    return selection;
}
} // namespace

// Each row holds a command, then optionally the check whether it is available and the method that
// carries it out. Save has a check but no method here; the pages are written in SaveFile.
std::span<const CKpxEditorView::Command> View::commandTable() {
    using enum ViewCommand;
    // Static, as the returned span only points to the rows and must stay valid after the return.
    static constexpr Command table[] = {
        {ViewCommand::ZoomIn},
        {ViewCommand::ZoomOut},
        {Listed},
        {FitToWindow},
        {Save, asks<&View::isEdited>},
        {Copy},
        {Print, nullptr, does<&View::print>},
        {Undo, asks<&View::canUndo>, does<&View::undo>},
        {HasSelection, asks<&View::hasSelection>},
        {PageCommand, asks<&View::isEdited>, does<&View::exportPdf>},
        {SelectAll, asks<&View::isEdited>, does<&View::selectAll>},
        {CopyItself, asks<&View::canCopy>, does<&View::copy>},
        {PasteItself, asks<&View::canPaste>, does<&View::paste>},
        {CutItself, asks<&View::canCut>, does<&View::cut>},
    };
    return table;
}

// ---- changes --------------------------------------------------------------------------------------------------------

bool View::hasSelection() const {
    // Only the result of GetInfo counts, not the data. It is compared with S_OK, so other success
    // codes such as S_FALSE mean that nothing is selected.
    const auto selection = selectionOf(document.get());
    const tagSELECTIONINFO* info = nullptr;
    return selection && selection->GetInfo(&info) == S_OK;
}

// True while this window has captured the mouse or one of the two placing tools is current. Both
// canUndo and undo ask this, so that the state of the command fits what it does.
bool View::isPlacing() const {
    const int current = GetCurrentTool();
    return GetCapture() == *this || current == PicturePlaceTool || current == TextPlaceTool;
}

// `editing` is tested first. While something is being placed, the undo manager isn't asked at all,
// since undo then only ends the placing. Otherwise a step exists if its name can be fetched; the
// name itself isn't used.
bool View::canUndo() const {
    Holder<IVnxUndoManager> steps;
    const char* name = nullptr;
    return editing &&
           (isPlacing() || (SUCCEEDED(document->GetUndoManager(steps.out())) && steps->GetUndoName(&name) == S_OK));
}

// Undo selects the changed objects, which may be on another page. If it has removed them, they are brought back for a
// moment, as only then it is known where they were.
void View::undo(intptr_t) {
    // This isn't a step yet. Escape ends it.
    if (isPlacing()) return void(SendMessage(host->HostWindow(), WM_KEYDOWN, VK_ESCAPE));
    Holder<IVnxUndoManager> steps;
    if (FAILED(document->GetUndoManager(steps.out())) || steps->Undo() != S_OK) return;
    const auto selection = selectionOf(document.get());
    // Asks for the selection anew at each call, since Undo and Redo change it. Returns false if
    // nothing is selected, and then the page stays as it is.
    const auto showChanged = [&] {
        const tagSELECTIONINFO* info = nullptr;
        const bool isThere = selection && selection->GetInfo(&info) == S_OK;
        if (isThere) view->SetCurrentPage(info->page);
        return isThere;
    };
    // For example, the undone step had inserted an object on page 3: after Undo nothing is
    // selected, Redo brings the object back, page 3 is shown, and the second Undo removes it
    // again. Altogether a single step is undone. If Redo fails, nothing more is undone.
    if (!showChanged() && steps->Redo() == S_OK) {
        showChanged();
        steps->Undo();
    }
    // Needed on each path after a successful Undo, whether or not a changed object was found.
    showPageNumber();
}

void View::selectAll(intptr_t) {
    if (!IsInteractive()) host->SelectTool(SelectionTool); // the keys for objects only work with it
    // `editing` must be set here, which is why the table pairs this command with a check.
    editing->OfView().invoke(ViewCommands::selectAll);
}

// Needs `editing`. Edits are finished first, then the tool for editing an object is left, and only
// then is the selection removed.
void View::deselect() {
    const HostState& tools = editing->OfDocument();
    FinishEdits();
    // Other tools stay selected; just the one that works inside an object is replaced by the
    // default tool.
    if (tools.number(ObjectCommands::currentTool) == ObjectCommands::editObject)
        tools.invoke(ObjectCommands::defaultTool);
    if (const auto selection = selectionOf(document.get())) selection->DeselectAll();
}

// ---- the clipboard --------------------------------------------------------------------------------------------------

// While a text is edited, its tool handles the clipboard itself and marks its commands as shown.
bool View::isToolCommand(int item) const { return editing && editing->OfView().value(item) & IVnxUIManager::shown; }

// If the tool handles the command, its own flag decides, even if objects are selected. Otherwise a
// selection is enough, without `editing`, so a drawing that is only shown can be copied from as
// well.
bool View::canCopy() const {
    return isToolCommand(ViewCommands::copy) ? editing->OfView().value(ViewCommands::copy) & IVnxUIManager::enabled
                                             : hasSelection();
}

void View::copy(intptr_t) {
    // The same question as in canCopy, so the command goes to the one whose state was shown.
    if (isToolCommand(ViewCommands::copy)) return editing->OfView().invoke(ViewCommands::copy);
    copyObjects();
}

// Returns whether the objects have reached the clipboard. The caller must know, since cut deletes
// them afterwards. A document without the file interface gives the same message as a failed copy.
bool View::copyObjects() {
    const CWaitCursor wait;
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    if (file && SUCCEEDED(file->CopyToClipboard(nullptr))) return true;
    AppMessageBoxId(*this, ids::PictureNotChanged, MB_ICONERROR);
    return false;
}

// Unlike copying, this changes the document, so objects can only be cut with `editing`.
bool View::canCut() const {
    return isToolCommand(ViewCommands::cut) ? editing->OfView().value(ViewCommands::cut) & IVnxUIManager::enabled
                                            : editing && hasSelection();
}

void View::cut(intptr_t) {
    if (isToolCommand(ViewCommands::cut)) return editing->OfView().invoke(ViewCommands::cut);
    // Without a copy on the clipboard, deleting the objects would lose them.
    if (!copyObjects()) return;
    if (IsEditingText()) host->SelectTool(SelectionTool); // the tool for curves would delete only their marked points
    editing->OfView().invoke(ViewCommands::deleteObjects);
}

// Called very often, so it doesn't fetch the data.
bool View::canPaste() const {
    // Must come first: isToolCommand is false without `editing`, and a suitable clipboard would
    // then enable pasting into a drawing that is only shown.
    if (!editing) return false;
    if (isToolCommand(ViewCommands::paste))
        return editing->OfView().value(ViewCommands::paste) & IVnxUIManager::enabled;
    // Windows returns the same number for the same name during the whole session, so registering
    // once is enough.
    static const UINT ofDrawings = RegisterClipboardFormat(drawingClipboardFormat);
    return std::ranges::any_of(std::initializer_list<UINT>{ofDrawings, CF_DIB, CF_ENHMETAFILE, CF_METAFILEPICT},
                               IsClipboardFormatAvailable);
}

void View::paste(intptr_t) {
    if (isToolCommand(ViewCommands::paste)) return editing->OfView().invoke(ViewCommands::paste);
    const CWaitCursor wait;
    // The tool is changed and open edits are finished before the document is touched by the new
    // objects.
    if (GetCurrentTool() != SelectionTool) host->SelectTool(SelectionTool);
    FinishEdits();
    Holder<IDataObject> data;
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    // Ends without a message if the clipboard gives no data, for example because another program
    // has it open.
    if (OleGetClipboard(data.out()) != S_OK || !file) return;
    // The document tries first, so drawings are pasted as objects. Only what it refuses is tried
    // as a photograph.
    if (SUCCEEDED(file->PasteIntoView(view.get(), data.get(), nullptr, 0, nullptr))) return;
    if (OwnedImage photograph = CKpxEditorViewBmp::ImageIn(*data)) { // the user's next click or drag places it
        // The image is handed over with release(), so this function no longer frees it. It must be
        // there before placing is started below.
        editing->OfDocument().put(ObjectCommands::placeImage, photograph.release());
        // Makes the editor show a hint.
        editing->OfDocument().put(ObjectCommands::currentTool, ObjectCommands::placePicture);
        return editing->OfDocument().invoke(ObjectCommands::placeImage);
    }
    AppMessageBoxId(*this, ids::PictureNotChanged, MB_ICONERROR);
}

// Copies the whole page. A drawing that is only shown is copied as a group, since it is pasted as one picture. Undo
// restores the order and the layers of its objects.
bool View::CopyToDataObject(IDataObject* data, bool selectionOnly) {
    // `selectionOnly` only matters to the base class; here all objects of the current page are
    // selected in any case.
    const auto selection = selectionOf(document.get());
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    if (!CKpxEditorView::CopyToDataObject(data, selectionOnly) || !selection || !file) return false;
    selection->SelectAll(GetCurrentPage());
    const bool isGrouped = !editing && selection->Group() == S_OK;
    const HRESULT result = file->CreateDataObject(&data, nullptr);
    // Only after the data object is made, or it would get the ungrouped objects. If Group hasn't
    // succeeded, there is no group to take back.
    if (isGrouped) KmfUndoRevert(document.get(), true);
    // Done after a failure, too, so the objects selected here don't stay selected. The message
    // waits until the document is restored.
    selection->DeselectAll();
    if (FAILED(result)) AppMessageBoxId(*this, ids::PictureNotChanged, MB_ICONERROR);
    return SUCCEEDED(result);
}

// ---- handing over ---------------------------------------------------------------------------------------------------

void View::FinishEdits() {
    // Without `editing` there are no open edits, so callers needn't check that themselves.
    if (editing) document->RefreshTools();
}

bool View::CanReplace(const std::string& path) const { return path::hasExtension(path, ".kmp"); }

std::string View::GetDocumentName() const { return GetAppText(ids::PageFiles); }

bool View::SaveFile(SaveRequest& request) {
    // The base class comes first and may refuse. Without `editing` nothing is written and the
    // result is false.
    if (!CKpxEditorView::SaveFile(request) || !editing) return false;
    // Lives until the function returns, so it covers the whole of SavePages. The path is only
    // passed on if the pages go to another place than they came from.
    const GivenUpLink link(IsSamePlace(request.origin, request.path) ? "" : request.path);
    return SavePages(*this, *document, request.path);
}

void View::KeepUnsaved(const std::string& name) {
    if (document) KeepUnsavedPages(*document, name);
}

void View::print(intptr_t) {
    if (host) PublishPrint(host->HostWindow(), host->GetTitle(), *document, view.get(), host->GetPath());
}

void View::exportPdf(intptr_t) {
    // The export starts only if the check for filter support succeeds; otherwise the command ends
    // here.
    if (host && HasFilterSupport(host->HostWindow(), host->GetAppContext()))
        PublishExportPdf(host->HostWindow(), *document, view.get(), host->GetPath());
}

OwnedImage View::DrawCurrentPage() {
    // Gives an empty image without a view or host. Otherwise edits are finished before the page is
    // rendered.
    if (!view || !host) return {};
    FinishEdits();
    return RenderPageToBitmap(host->HostWindow(), *view);
}
