/*
 * Connects a tool to the object that it edits. The object is either named before the start, by an
 * event or by another tool, or taken from the selection on attaching; this also decides whether
 * changes go to one object or to the whole selection. Changes run through changeObject(), which
 * blocks reloading while it writes, whereas notifications at other times make the tool read the
 * object again. Pointer input is passed to the drag logic of the base class on the object's page
 * alone, and some commands are intercepted so that the selection stays as it is.
 */
#include "drawing_tools/base/object_tool.h"

#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/document/transport_record.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_commands.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

#include "KVect5Res_tools_ids.h"

CObjectTool::CObjectTool() { leavesOnRequest = true; }
CObjectTool::~CObjectTool() = default;

// Empty without a document or if the document gives no selection, so callers must test the result.
Holder<IVnxSelection> CObjectTool::selection() const {
    Holder<IVnxSelection> selected;
    if (document) document->GetSelection(selected.out());
    return selected;
}

bool CObjectTool::isOnPage(IVnxView& view) const {
    int shown = 0;
    return SUCCEEDED(view.GetCurrentPage(&shown)) && shown == page;
}

// The pointer position comes in screen coordinates and is converted to those of the view's window.
// The result is empty as soon as the view, the pressed button or the window is missing.
std::optional<POINT> CObjectTool::clickedAt() const {
    HWND window = nullptr;
    POINT at;
    if (!view || !(heldKeys() & leftButton) || FAILED(view->GetHWND(&window)) || !GetCursorPos(&at)) return {};
    ScreenToClient(window, &at);
    return at;
}

// ---- its object -----------------------------------------------------------------------------------------------------

HRESULT CObjectTool::OnAttach(HWND) {
    const auto selected = selection();
    if (!selected) return E_UNEXPECTED;
    // An object set by bind() or editSame() takes precedence over the first selected one. A
    // selection is needed in both cases, since the page is read from it.
    if (!object) {
        CStdNode* const first = selected->GetFirstPosition();
        Holder<IUnknown> found;
        if (!first) return E_UNEXPECTED;
        if (const HRESULT result = selected->GetObjectAt(first, found.out()); FAILED(result)) return result;
        object = Holder<IVnxDrawObject>::query(found.get());
        if (!object) return E_NOINTERFACE;
    }
    const tagSELECTIONINFO* info = nullptr;
    if (SUCCEEDED(selected->GetInfo(&info)) && info) page = info->page;
    return document->GetUIManager(commands.out());
}

void CObjectTool::OnDetach() {
    // The flag is cleared before the command runs, so a nested call can't switch the option back
    // twice. This must come before `commands` is released.
    if (std::exchange(hasSwitchedOption, false))
        invokeCommand(commands.get(), UIStates::document, ObjectCommands::constrained);
    object.reset();
    commands.reset();
}

HRESULT CObjectTool::bind(const EditedObject& named) {
    const auto owner = Holder<IVnxDocument>::query(named.document);
    Holder<IUnknown> found;
    if (!owner || FAILED(owner->GetObjectImplementation(&named.object, found.out()))) return E_FAIL;
    const auto edited = Holder<IVnxDrawObject>::query(found.get());
    if (!edited) return E_FAIL;
    // Members change after all lookups have succeeded, so a failed request leaves the previous
    // object in place. Clearing the flag makes ApplyObjectData() write to this object and not to
    // the selection.
    object = edited;
    isFromSelection = false;
    return S_OK;
}

// Both members belong together: the object alone would leave open whether the whole selection is
// to be changed.
void CObjectTool::editSame(const CObjectTool& other) {
    object = other.object;
    isFromSelection = other.isFromSelection;
}

HRESULT CObjectTool::OnOtherEvent(IVnxTool*, uint32_t code, void* record) {
    return code == ToolMessage::editObject && record ? bind(*static_cast<const EditedObject*>(record)) : S_FALSE;
}

void CObjectTool::reload() {
    // A change made by the tool itself also causes notifications. Reading the object then would
    // replace the tool's data in the middle of its own write, so the tool must update its data
    // itself.
    if (object && !isWriting) ReloadObject(true);
}
void CObjectTool::OnSelectionChanged(bool) { reload(); }
void CObjectTool::OnNotify(IVnxTool*, uint32_t code, void*) {
    if (code == CoreNotify::objectsChange) reload();
}

HRESULT CObjectTool::ApplyObjectData(tagVNXTRANSPORTHEADER* record, bool redrawsSelection) {
    if (!record) return E_UNEXPECTED;
    return changeObject(redrawsSelection ? Redraw::selected : Redraw::none, [&] {
        return isFromSelection ? ShapeImport(*document).applyToSelection(record) : object->WriteData(record);
    });
}

HRESULT CObjectTool::changeObject(Redraw redraw, const std::function<HRESULT()>& change) {
    // Checked before `change` runs, because the function from ApplyObjectData() dereferences both
    // without a test.
    if (!document || !object) return E_UNEXPECTED;
    isWriting = true;
    const HRESULT result = changeSelected(*document, redraw, change);
    isWriting = false;
    return result;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

HRESULT CObjectTool::OnSetCursor(IVnxView&) {
    // Loaded at the first call and then shared by all tools of this kind.
    static const HCURSOR usual = LoadCursor(KmfGetResourceInstExt(), KVect5Res_ids::EditObjectCursor);
    if (const HCURSOR cursor = overHandle ? overHandle : usual) SetCursor(cursor);
    return S_OK;
}

void CObjectTool::OnViewAdded(IVnxView& view) {
    if (host) host->DrawFeedback(&view, this);
}
void CObjectTool::OnViewRemoved(IVnxView& view) {
    CDragTool::OnViewRemoved(view);
    if (host) host->RefreshFeedback(&view, this);
}

// ---- input and commands ---------------------------------------------------------------------------------------------

HRESULT CObjectTool::OnLButtonDown(IVnxView& over, POINT at) {
    return isOnPage(over) ? CDragTool::OnLButtonDown(over, at) : S_FALSE;
}

HRESULT CObjectTool::OnMouseMove(IVnxView& over, POINT at) {
    if (!isOnPage(over)) return S_FALSE;
    const HRESULT result = CDragTool::OnMouseMove(over, at);
    Holder<IVnxMapper> mapper;
    // Tested after the base class has handled the movement, because that call may change whether a
    // drag is going on.
    if (!isDragging() && SUCCEEDED(over.GetDefaultMapper(mapper.out()))) OnHover(*mapper, at);
    return result;
}

// Tells other tools if the click has changed nothing, so that they can choose another object at this point.
HRESULT CObjectTool::OnDragEnded(IVnxView& view, POINT inWindow, HRESULT result) {
    PointerEvent unused{.view = &view, .at = inWindow};
    // S_FALSE means that the drag had no effect, as when the button is released where it was
    // pressed. It ends here: the caller gets S_OK, and failures are passed on.
    if (result == S_FALSE && host) host->SendEvent(this, ToolMessage::dragChangedNothing, &unused);
    return FAILED(result) ? result : S_OK;
}

void CObjectTool::deleteObject() {
    // A separate reference, because OnDetach() releases `commands` if the tool ends during the
    // deletion. The edit mode is reset before the tool leaves.
    const Holder<IVnxUIManager> ofDocument = commands;
    if (const auto selected = selection()) selected->DeleteSelected();
    putCommandData(ofDocument.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::none));
    leave();
}

bool CObjectTool::isOfView(const InvokedItem& command) const {
    Holder<IVnxUIManager> ofView;
    return view && !isDragging() && SUCCEEDED(view->GetViewUIManager(ofView.out(), false)) &&
           isOf(command, ofView.get(), UIStates::view);
}

HRESULT CObjectTool::OnCommand(const InvokedItem& command) {
    // Commands of the document are settled here: breakAtNodes is consumed without effect, and
    // others are left to the next receiver.
    if (isOf(command, commands.get(), UIStates::document))
        return command.item == ObjectCommands::breakAtNodes ? S_OK : S_FALSE;
    // During a drag or without an active view, commands of the view are passed on, so the object
    // can't be deleted here while it is being dragged.
    if (!isOfView(command)) return S_FALSE;
    switch (command.item) {
    case ViewCommands::selectAll:
    case ViewCommands::invertSelection:
    case ViewCommands::deselectAll: return S_OK; // ignored: the edited object must stay selected
    case ViewCommands::deleteObjects: deleteObject(); return S_OK;
    default: return S_FALSE;
    }
}
