/*
 * Zooms a view by one click or by a dragged frame. Shift decides the direction, both when the tool
 * starts and whenever the key changes. Zooming in draws a frame during the drag, and Commit()
 * tells a click from a frame by its size. A zoomChanges event from elsewhere ends the tool, or
 * only the drag if there is one.
 */
#include "drawing_tools/standard/zoom_tool.h"

#include "KVect5Res_standard_ids.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/tool_commands.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

HCURSOR zoomCursor(bool zoomsIn) {
    using namespace KVect5Res_ids;
    // LoadCursor() returns a shared cursor, so callers must not destroy it.
    return LoadCursor(KmfGetResourceInstExt(), zoomsIn ? ZoomInCursor : ZoomOutCursor);
}

CZoomTool::CZoomTool() {
    leavesOnRequest = true;
    isForOneDrag = true;
    asksOthers = false;
    feedbackPen = CreatePen(PS_DOT, 1, RGB(0, 0, 255));
}

// Switches the command for the current tool on while the zoom tool is active, so that the host shows the other tool as
// paused.
void CZoomTool::switchCommand(bool on) const {
    constexpr int isOn = 1, stateBits = 3;
    Holder<IVnxUIManager> commands;
    int state = -1;
    if (FAILED(document->GetUIManager(commands.out())) || FAILED(commands->FindState(&UIStates::document, &state)))
        return;
    // Clears both low bits before one is set, so no earlier state remains mixed in. Other bits of
    // the item are kept.
    commands->ClearItemBits(state, ObjectCommands::currentTool, stateBits, false);
    if (on) commands->SetItemBits(state, ObjectCommands::currentTool, isOn, false);
}

HRESULT CZoomTool::OnAttach(HWND) {
    switchCommand(true);
    // Shift may already be down, and follow() only hears of later changes.
    zoomsIn = !(heldKeys() & anyShift);
    return S_OK;
}
void CZoomTool::OnDetach() {
    switchCommand(false);
    CPointerTool::OnDetach();
}

HRESULT CZoomTool::OnSetCursor(IVnxView&) {
    SetCursor(zoomCursor(zoomsIn));
    return S_OK;
}

HRESULT CZoomTool::follow(uint32_t key, bool in) {
    if (!(key & anyShift)) return S_FALSE;
    // The frame is hidden under the old direction and shown under the new one. DrawFeedback()
    // draws nothing when zooming out, so changing zoomsIn first could leave a frame on the screen.
    HideFeedback();
    zoomsIn = in;
    ShowFeedback();
    RefreshCursorAtPointer();
    return S_OK;
}

HRESULT CZoomTool::OnOtherEvent(IVnxTool*, uint32_t code, void*) {
    if (code == ToolMessage::zoomChanges) isDragging() ? CancelTrack() : leave();
    return S_FALSE;
}

void CZoomTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) {
    if (!zoomsIn) return;
    const POINT corners[] = {start, current};
    POINT a[2];
    mapper.TransformPoints(corners, a, 2);
    // The drag may go in any direction, so the corners are sorted. Rectangle() leaves out the
    // right and bottom edges, hence the 1: from (90, 20) to (30, 60) it gets 30, 20, 91, 61.
    Rectangle(dc, std::min(a[0].x, a[1].x), std::min(a[0].y, a[1].y), std::max(a[0].x, a[1].x) + 1,
              std::max(a[0].y, a[1].y) + 1);
}

HRESULT CZoomTool::Commit(IVnxMapper& mapper, POINT start, POINT end) {
    constexpr int shortestSide = 6; // smaller frames count as a click, in pixels
    // An own reference, so that the view outlives the call even if the drag ends meanwhile.
    const Holder<IVnxView> zoomed = dragged;
    if (!zoomsIn) return zoomed->Zoom(IVnxView::zoomOutAt, &end);
    if (IsNearPoint(mapper, start, end, shortestSide)) return zoomed->Zoom(IVnxView::zoomInAt, &start);
    RECT frame = boxBetween(start, end);
    return zoomed->Zoom(IVnxView::zoomToRectangle, &frame);
}
