/*
 * Turns keys, mouse and commands into zooms of a view. Changes of the modifier keys set a state,
 * which decides the cursor and whether a left press starts a CZoomTool behind this tool. The wheel
 * and the right button zoom at the pointer, while commands are looked up in a table for the
 * document or for the active view. The wheel and most commands first send zoomChanges, which makes
 * a running zoom tool leave or cancel its drag.
 */
#include "drawing_tools/standard/view_tool.h"

#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/zoom_tool.h"
#include "platform/windows/window.h"

namespace {
constexpr uint32_t anyButton = leftButton | middleButton | rightButton;

// Converts a point of the window to the document. Without a mapper the point is returned as it is.
POINT pointIn(IVnxView& view, POINT at) {
    Holder<IVnxMapper> mapper;
    POINT point = at;
    if (SUCCEEDED(view.GetDefaultMapper(mapper.out())))
        mapper->TransformPoints(&at, &point, 1, {IVnxMapper::toDocument});
    return point;
}
} // namespace

HRESULT CViewTool::OnAttach(HWND) { return document->GetUIManager(ofDocument.out()); }

// ---- mouse and keys -------------------------------------------------------------------------------------------------

HRESULT CViewTool::OnSetCursor(IVnxView&) {
    if (state == State::idle) return S_FALSE;
    SetCursor(zoomCursor(state == State::zoomsIn));
    return S_OK;
}

// Ctrl with Space zooms in, and Shift added to them zooms out. Pressing another key leaves the
// state alone; a release sets it to idle once Ctrl and Space are no longer both held. While a
// mouse button is down nothing changes, so a drag keeps its meaning. Returns S_FALSE in each case,
// as the keys aren't used up here.
HRESULT CViewTool::followKeys(uint32_t, bool isDown) {
    const uint32_t held = heldKeys();
    if (held & anyButton) return S_FALSE;
    const State before = state;
    if (held & anyControl && held & spaceKey)
        state = held & anyShift ? State::zoomsOut : State::zoomsIn;
    else if (!isDown)
        state = State::idle;
    if (state != before) RefreshCursorAtPointer();
    return S_FALSE;
}

HRESULT CViewTool::startZoomTool() {
    ToolPosition here = nullptr;
    host->FindTool(this, &here);
    const auto tool = Holder<IVnxTool>::take(new CZoomTool);
    return host->StartTool(tool.get(), {}, nullptr, {here, true}, nullptr);
}

HRESULT CViewTool::OnLButtonDown(IVnxView&, POINT) {
    if (state != State::idle) startZoomTool(); // directly behind this tool, so that it gets this press
    return S_FALSE;
}

HRESULT CViewTool::OnRButtonDown(IVnxView& over, POINT at) {
    const uint32_t held = heldKeys();
    // Needs Ctrl and refuses Alt and the other buttons. Shift only chooses the smaller step.
    if (held & (leftButton | middleButton | anyAlt) || !(held & anyControl)) return S_FALSE;
    POINT point = pointIn(over, at);
    over.Zoom(held & anyShift ? IVnxView::twiceAt : IVnxView::fourTimesAt, &point);
    return S_OK;
}

HRESULT CViewTool::OnMouseWheel(IVnxView& over, POINT at, int delta) {
    const uint32_t held = heldKeys();
    if (!(held & anyControl) || held & (anyShift | anyAlt | anyButton)) return S_FALSE;
    host->SendEvent(nullptr, ToolMessage::zoomChanges, nullptr);
    POINT point = pointIn(over, at);
    // One step for each message, however far the wheel was turned: 120 and 240 both zoom in once.
    // Anything below 1 zooms out.
    over.Zoom(delta < 1 ? IVnxView::zoomOutAt : IVnxView::zoomInAt, &point);
    return S_OK;
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CViewTool::OnCommand(const InvokedItem& command) {
    struct Zoom {
        int item, mode;
    };
    constexpr Zoom ofAll[] = {{ObjectCommands::zoomOut, IVnxView::zoomOut},
                              {ObjectCommands::showPage, IVnxView::wholePage},
                              {ObjectCommands::showSheet, IVnxView::wholeSheet}};
    constexpr Zoom ofOne[] = {{ViewCommands::previousZoom, IVnxView::previousZoom},
                              {ViewCommands::showObjects, IVnxView::allObjects},
                              {ViewCommands::showSelection, IVnxView::selectedObjects}};
    // Returns S_FALSE for an item that isn't in the table, or if there is no active view. Zooming
    // to the selection is the one mode that doesn't send zoomChanges.
    const auto zoom = [&](const Zoom(&modes)[3]) {
        for (const auto& [item, mode] : modes) {
            if (item != command.item || !view) continue;
            if (mode != IVnxView::selectedObjects) host->SendEvent(nullptr, ToolMessage::zoomChanges, nullptr);
            return view->Zoom(mode, nullptr);
        }
        return S_FALSE;
    };
    // The manager and state are checked before the item, since item numbers are only meaningful
    // within their own state.
    if (isOf(command, viewCommands.manager(), UIStates::view)) return zoom(ofOne);
    if (!isOf(command, ofDocument.get(), UIStates::document)) return S_FALSE;
    if (command.item != ObjectCommands::zoomByFrame) return zoom(ofAll);
    // Must come before the start: it ends a zoom tool that is still running, and sent afterwards
    // it would end the new one.
    host->SendEvent(nullptr, ToolMessage::zoomChanges, nullptr);
    return startZoomTool();
}

void CViewTool::OnViewActivated(IVnxView& active) {
    Holder<IVnxUIManager> manager;
    active.GetViewUIManager(manager.out(), true);
    // Replaced before enableCommands(), which would otherwise switch the command of the view
    // before.
    viewCommands = CommandSet(manager, UIStates::view);
    enableCommands();
}

void CViewTool::OnNotify(IVnxTool*, uint32_t code, void* record) {
    // Page changes of views other than the active one don't matter here. The record is tested for
    // null before it is read.
    if (code == CoreNotify::viewPageChange && record && static_cast<CoreNotify::View*>(record)->view == view.get())
        enableCommands();
}

// Showing the selection is possible only if it lies on the page that the view shows. If the page
// or the selection can't be read, the command stays as it was.
void CViewTool::enableCommands() const {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    int page = 0;
    if (!view || FAILED(view->GetCurrentPage(&page)) || FAILED(document->GetSelection(selection.out()))) return;
    viewCommands.enable(ViewCommands::showSelection, selection->GetInfo(&info) == S_OK && info->page == page);
}
