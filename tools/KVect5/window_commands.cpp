// Commands of the bar, the keys and the palette.
#include <algorithm>

#include "KVect5_options_ids.h"
#include "KVect5_style_ids.h"
#include "KVect5_window_ids.h"
#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/selection.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/base/tool_messages.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "platform/classes/win_app.h"
#include "platform/objects/clipboard.h"
#include "platform/windows/dialogs/dialog.h"
#include "tools/KVect5/drawing_window.h"

namespace ids = KVect5_ids;

// ---- undo -----------------------------------------------------------------------------------------------------------

// Shows the page with the selection after an undo or redo, since that selects the changed objects.
void DrawingWindow::step(HRESULT (IVnxUndoManager::*move)()) {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    // Cleared before the move, so that a positive number afterwards comes from this step and not
    // from an earlier one. The page of a selection takes precedence over it.
    newestPage = 0;
    (undo.get()->*move)();
    if (SUCCEEDED(drawing->GetSelection(selection.out())) && selection->GetInfo(&info) == S_OK)
        page.view->SetCurrentPage(info->page);
    else if (newestPage > 0) // the step has restored a page
        page.view->SetCurrentPage(newestPage);
}
void DrawingWindow::OnUpdateUndo(CCmdUI& ui) {
    const char* name = nullptr;
    // Undo is possible exactly if the manager can name the next step. Without a manager the
    // command is disabled.
    ui.Enable(undo && undo->GetUndoName(&name) == S_OK);
}
void DrawingWindow::OnUpdateRedo(CCmdUI& ui) {
    const char* name = nullptr;
    ui.Enable(undo && undo->GetRedoName(&name) == S_OK);
}

// ---- the clipboard --------------------------------------------------------------------------------------------------

// While a tool edits a text, it handles the clipboard itself. It then shows its own commands.
bool DrawingWindow::leavesToTool(int item) const {
    // A shown item means that the tool offers the command itself. It is invoked even if it's
    // disabled, and true then keeps the caller from also acting on whole objects.
    if (!(viewCommands->value(item) & IVnxUIManager::shown)) return false;
    viewCommands->invoke(item);
    return true;
}

void DrawingWindow::OnCopy() {
    if (!leavesToTool(ViewCommands::copy)) Holder<IVnxDocumentFile>::query(drawing.get())->CopyToClipboard(nullptr);
}
void DrawingWindow::OnCut() {
    if (leavesToTool(ViewCommands::cut)) return;
    // Nothing is deleted unless the copy has succeeded, as the objects would otherwise be lost
    // from both places.
    if (FAILED(Holder<IVnxDocumentFile>::query(drawing.get())->CopyToClipboard(nullptr))) return KmfMessageBeep();
    objectCommands->invoke(ObjectCommands::defaultTool); // the tool for curves would delete only their marked points
    viewCommands->invoke(ViewCommands::deleteObjects);
}
void DrawingWindow::OnPaste() {
    if (leavesToTool(ViewCommands::paste)) return;
    // Sent before the clipboard is read, so that an edit in progress ends before new objects
    // arrive.
    Holder<IVnxToolHost>::query(drawing.get())->SendEvent(nullptr, ToolMessage::finishEdits, nullptr);
    Holder<IDataObject> data;
    // Objects come first. The clipboard is searched for an image only if the drawing can't paste
    // its contents.
    const bool isPasted = OleGetClipboard(data.out()) == S_OK &&
                          SUCCEEDED(Holder<IVnxDocumentFile>::query(drawing.get())
                                        ->PasteIntoView(page.view.get(), data.get(), nullptr, 0, nullptr));
    if (isPasted) return objectCommands->invoke(ObjectCommands::defaultTool); // only this tool can move them
    OwnedImage photograph(KBLCreateImageFromClipboard(*this));
    if (!photograph) return void(KmfMessageBeep()); // the clipboard contains nothing that can be pasted
    // The user places it by a click or a drag.
    objectCommands->put(ObjectCommands::placeImage, photograph.release());
    // The order matters: the image is handed over first, then the tool is chosen, and the final
    // invoke starts the placing. release() has given up the ownership, so `photograph` no longer
    // frees the image.
    objectCommands->put(ObjectCommands::currentTool, ObjectCommands::placePicture);
    objectCommands->invoke(ObjectCommands::placeImage);
}
void DrawingWindow::updateClipboard(CCmdUI& ui, int item, bool isPossible) const {
    const int value = viewCommands ? viewCommands->value(item) : 0;
    // If the tool shows its own command, its enabled bit decides alone. Otherwise the caller's
    // condition does, for example during a text edit without marked text, where selected objects
    // must not enable Copy.
    ui.Enable(value & IVnxUIManager::shown ? value & IVnxUIManager::enabled : isPossible);
}
// Returns 0 without a drawing, without a selection, or if GetInfo() answers anything but S_OK, so
// callers can compare the count without further checks.
int DrawingWindow::countSelected() const {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    const bool isAny =
        drawing && SUCCEEDED(drawing->GetSelection(selection.out())) && selection->GetInfo(&info) == S_OK;
    return isAny ? int(info->objects) : 0;
}
void DrawingWindow::OnUpdateCopy(CCmdUI& ui) {
    // Serves both Cut and Copy, which differ only in the item that is asked.
    updateClipboard(ui, ui.id == ids::CutObjects ? ViewCommands::cut : ViewCommands::copy, countSelected() > 0);
}
void DrawingWindow::OnUpdatePaste(CCmdUI& ui) { updateClipboard(ui, ViewCommands::paste, hasClipboard); }
// Stores whether the clipboard offers at least one format, so that updating the Paste command
// needn't open it each time. The kind of format isn't checked, so OnPaste() can still end with a
// beep.
void DrawingWindow::lookAtClipboard() {
    Holder<IDataObject> data;
    Holder<IEnumFORMATETC> formats;
    FORMATETC first;
    hasClipboard = OleGetClipboard(data.out()) == S_OK && data->EnumFormatEtc(DATADIR_GET, formats.out()) == S_OK &&
                   formats->Next(1, &first, nullptr) == S_OK;
}

// ---- display options ------------------------------------------------------------------------------------------------

void DrawingWindow::OnGrid() {
    // Without a pointer layerSetting() reads a setting, and with one it writes it. The new value
    // is the opposite of the one just read.
    const intptr_t isWanted = !layerSetting(IVnxVirtualLayers::grid, IVnxVirtualLayers::visible);
    layerSetting(IVnxVirtualLayers::grid, IVnxVirtualLayers::visible, &isWanted);
}
void DrawingWindow::OnUpdateGrid(CCmdUI& ui) {
    ui.SetCheck(layerSetting(IVnxVirtualLayers::grid, IVnxVirtualLayers::visible) != 0);
}
void DrawingWindow::OnSnap() {
    // The page guidelines decide for all three layers. If only the grid snaps, the first call
    // turns snapping on everywhere and the second turns it off, so the layers can't stay
    // different.
    const intptr_t isWanted = !layerSetting(IVnxVirtualLayers::pageGuidelines, IVnxVirtualLayers::snap);
    for (const int layer :
         {IVnxVirtualLayers::grid, IVnxVirtualLayers::pageGuidelines, IVnxVirtualLayers::masterGuidelines})
        layerSetting(layer, IVnxVirtualLayers::snap, &isWanted);
}
void DrawingWindow::OnUpdateSnap(CCmdUI& ui) {
    ui.SetCheck(layerSetting(IVnxVirtualLayers::pageGuidelines, IVnxVirtualLayers::snap) != 0);
}
void DrawingWindow::OnRulers() {
    hasRulers = !hasRulers;
    for (const Ruler* ruler : {&top, &left})
        ShowWindow(*ruler, hasRulers ? SW_SHOW : SW_HIDE);
    arrange();
}
void DrawingWindow::OnUpdateRulers(CCmdUI& ui) { ui.SetCheck(hasRulers); }

void DrawingWindow::OnSettings() {
    CLSID before;
    unit->GetClassId(&before);
    const CLSID wanted = settings->edit(before);
    // The setting takes the address of the class ID as its value, so `wanted` must live until the
    // call returns. An unchanged unit isn't written at all.
    const auto address = intptr_t(&wanted);
    if (!(wanted == before)) layerSetting(IVnxVirtualLayers::documentGeometry, IVnxVirtualLayers::unit, &address);
}

void DrawingWindow::OnEffects() {
    const CMenu menu = LoadMenu(GetResourceModule(), ids::EffectCommands);
    POINT at;
    GetCursorPos(&at);
    // Without TPM_RETURNCMD the chosen command arrives at this window as WM_COMMAND, like those of
    // the bar.
    TrackPopupMenu(menu, 0, at.x, at.y, *this);
}

// ---- pages ----------------------------------------------------------------------------------------------------------

// Deselects all objects and ends editing first, so that commands and keys can't change objects on the hidden page.
void DrawingWindow::showPage(int number) {
    Holder<IVnxSelection> selection;
    drawing->RefreshTools();
    // Leaving the tool that edits an object comes before deselecting, since that tool works on an
    // object of the page that is about to be hidden.
    if (objectCommands->number(ObjectCommands::currentTool) == ObjectCommands::editObject)
        objectCommands->invoke(ObjectCommands::defaultTool);
    if (SUCCEEDED(drawing->GetSelection(selection.out()))) selection->DeselectAll();
    page.view->SetCurrentPage(number);
}
void DrawingWindow::OnAddPage() {
    int current = 1;
    page.view->GetCurrentPage(&current);
    // The new page is expected right behind the current one: from page 2, page 3 is shown. If
    // adding fails, the view and the selection stay as they are.
    if (SUCCEEDED(drawing->AddPage(current))) showPage(current + 1);
}
void DrawingWindow::OnDeletePage() {
    int current = 1;
    page.view->GetCurrentPage(&current);
    // A neighbour is shown before the deletion, so the view never stands on a deleted page. Page 3
    // leads to page 2, and page 1 leads to page 2. This needs at least two pages, which
    // OnUpdateDeletePage() ensures by disabling the command.
    showPage(current > 1 ? current - 1 : current + 1);
    drawing->DeletePage(current);
}
void DrawingWindow::OnUpdateDeletePage(CCmdUI& ui) {
    int current = 0;
    if (page.view) page.view->GetCurrentPage(&current);
    // `current` stays 0 without a view, and the drawing then isn't asked.
    ui.Enable(current > 0 && drawing->GetPageCount() > 1);
}

// ---- arranging objects ----------------------------------------------------------------------------------------------

namespace {
struct Arrangement {
    UINT id;
    IVnxSelection::ArrangeOperation operation;
    uint32_t flags;
    // Equal gaps need an object between two outer ones, so the entries that distribute set this to
    // 3. Aligning works from one object on.
    int least = 1; // minimum number of objects
};
using Selection = IVnxSelection;
constexpr Arrangement arrangements[] = {
    {ids::AlignLefts, Selection::align, Selection::lowX},
    {ids::AlignCenters, Selection::align, Selection::centerX},
    {ids::AlignRights, Selection::align, Selection::highX},
    {ids::SpreadAcross, Selection::distributeSorted, Selection::equalGapsX, 3},
    {ids::AlignTops, Selection::align, Selection::lowY},
    {ids::AlignMiddles, Selection::align, Selection::centerY},
    {ids::AlignBottoms, Selection::align, Selection::highY},
    {ids::SpreadDown, Selection::distributeSorted, Selection::equalGapsY, 3},
};
} // namespace

// A single object is aligned with the page.
void DrawingWindow::OnArrange(UINT id) {
    // The result is used without a check for the end, so only commands that have an entry in the
    // table may be routed here and to OnUpdateArrange().
    const Arrangement& wanted = *std::ranges::find(arrangements, id, &Arrangement::id);
    Holder<IVnxSelection> selection;
    if (SUCCEEDED(drawing->GetSelection(selection.out())))
        selection->Arrange(wanted.operation, wanted.flags,
                           countSelected() > 1 ? Selection::toSelection : Selection::toPage);
}
void DrawingWindow::OnUpdateArrange(CCmdUI& ui) {
    ui.Enable(countSelected() >= std::ranges::find(arrangements, ui.id, &Arrangement::id)->least);
}

// ---- items of the drawing's managers --------------------------------------------------------------------------------

const HostState* DrawingWindow::stateOf(const ItemCommand& command) const {
    // Null as long as the manager concerned doesn't exist; callers check for this.
    return (command.manager == ItemCommand::ofView ? viewCommands : objectCommands).get();
}

void DrawingWindow::OnItem(UINT id) {
    const ItemCommand& command = *findItemCommand(id);
    const HostState* state = stateOf(command);
    if (!state) return;
    // The value is put before the invoke, so that the item acts with the data of this command.
    if (command.data != ItemCommand::none) state->put(command.valueItem(), command.data);
    state->invoke(command.item);
}

void DrawingWindow::OnUpdateItem(CCmdUI& ui) {
    const ItemCommand& command = *findItemCommand(ui.id);
    const HostState* state = stateOf(command);
    if (!state) return ui.Enable(false);
    const int value = state->value(command.item);
    // Relies on the tools having consecutive numbers from defaultTool to drawTable. The manager is
    // compared too, because items of the view could have the same numbers.
    const bool isTool = command.manager == ItemCommand::ofDocument && command.item >= ObjectCommands::defaultTool &&
                        command.item <= ObjectCommands::drawTable;
    // The zoom tool runs in front of the current one.
    const bool isZooming = objectCommands->value(ObjectCommands::currentTool) & 1;
    // Commands that aren't tools pass this test always. A tool passes only if it's the current one
    // and no zoom runs in front of it.
    const bool isCurrent = !isTool || (!isZooming && state->number(ObjectCommands::currentTool) == command.item);
    // With data, the command is on if the item has just this value, so of several commands that
    // share a tool only the matching one is checked. Without data, a tool counts as on and the
    // test above decides, while other items use their lowest bit.
    const bool isOn =
        command.data == ItemCommand::none ? isTool || value & 1 : state->number(command.valueItem()) == command.data;
    // Tools don't disable these two, so the selection is checked here.
    const bool isForSelection = ui.id == ids::ApplyFill || ui.id == ids::ApplyPen;
    ui.Enable(value & IVnxUIManager::enabled && (!isForSelection || countSelected() > 0));
    const bool isZoomTool = command.manager == ItemCommand::ofDocument && command.item == ObjectCommands::zoomByFrame;
    // The zoom tool has its own test, since `isCurrent` is false for all tools while it runs.
    ui.SetCheck(isZoomTool ? isZooming : isCurrent && isOn);
}
