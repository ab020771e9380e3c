/*
 * Leads a drag from the press to its end and calls the virtual methods of the tool on the way.
 * `drag` has a value only in between; release and cancellation both end in endDrag(). The outline
 * is drawn by inverting, so drawing it again with the same points erases it. Hence it must be
 * hidden before its points change, and `hidings` counts how often that was asked for.
 */
#include "drawing_tools/base/drag_tool.h"

#include "drawing/plugins/tool_input.h"
#include "platform/windows/window.h"

POINT CDragTool::toDocument(IVnxMapper& mapper, POINT inWindow) {
    POINT point;
    mapper.TransformPoints(&inWindow, &point, 1, {IVnxMapper::toDocument});
    return point;
}

// ---- the drag -------------------------------------------------------------------------------------------------------

HRESULT CDragTool::OnLButtonDown(IVnxView& view, POINT at) {
    if (drag) CancelTrack(); // the release of the previous drag went to another window
    if (!host) return S_FALSE;
    PointerEvent question{.view = &view, .at = at};
    wasRefused = asksOthers && host->SendEvent(this, ToolMessage::dragBegins, &question) == S_OK;
    // The host is tested again, as it may have gone while the event was handled.
    if (wasRefused || !host) return S_FALSE;

    Drag next{.view = &view};
    if (const HRESULT result = view.GetDefaultMapper(next.mapper.out()); FAILED(result)) return result;
    if (const HRESULT result = OnPress(at, *next.mapper); result != S_OK) return result;
    if (const HRESULT result = BeginFeedback(); FAILED(result)) return result;
    next.start = next.current = next.last = toDocument(*next.mapper, at);
    view.GetCurrentPage(&dragPage);
    // Set only now, so a refusal or failure above leaves no drag behind.
    drag = next;
    SetStartPoint(drag->start);
    drag->current = drag->start;
    host->CaptureMouse(&view);
    return S_OK;
}

HRESULT CDragTool::OnMouseMove(IVnxView&, POINT at) {
    if (!drag) return S_FALSE;
    const POINT point = toDocument(*drag->mapper, at);
    // The first movement counts even without a change of position, since it makes the outline
    // appear.
    if (drag->hasMoved && point == drag->last) return S_FALSE;
    if (drag->hasMoved) HideFeedback();
    drag->hasMoved = true;
    drag->last = drag->current = point;
    TrackPoint(drag->current);
    ShowFeedback();
    return S_OK;
}

void CDragTool::TrackAgain(const std::function<void()>& change) {
    const bool isShown = drag && drag->hasMoved;
    if (isShown) HideFeedback();
    if (change) change();
    if (!isShown) return;
    // Starts from the pointer's position, not from the point that the tool has already adjusted.
    drag->current = drag->last;
    TrackPoint(drag->current);
    ShowFeedback();
}

HRESULT CDragTool::OnLButtonUp(IVnxView&, POINT at) {
    wasRefused = false;
    return drag ? endDrag(at, false) : S_FALSE;
}

HRESULT CDragTool::endDrag(POINT at, bool isCancelled) {
    if (drag->hasMoved) HideFeedback();
    drag->current = toDocument(*drag->mapper, at);
    SetEndPoint(drag->current);
    // The copy keeps the view and the mapper alive for the calls below. `drag` is reset before
    // them, so a CancelTrack() from one of them does nothing, and dragView() and its like can't be
    // used there.
    const Drag ended = *drag;
    drag.reset();
    host->ReleaseMouse(ended.view.get());
    EndFeedback();
    if (isCancelled) {
        ShowSelectionReadout();
        OnCancel();
    }
    const HRESULT result = isCancelled ? S_FALSE : Commit(*ended.mapper, ended.start, ended.current);
    return OnDragEnded(*ended.view, at, result);
}

void CDragTool::CancelTrack() {
    if (!drag) return;
    HWND window = nullptr;
    POINT at;
    GetCursorPos(&at);
    if (SUCCEEDED(drag->view->GetHWND(&window)) && window) ScreenToClient(window, &at);
    endDrag(at, true);
}

void CDragTool::cancelIn(const IVnxView& view) {
    if (drag && drag->view.get() == &view) CancelTrack();
}

HRESULT CDragTool::OnKey(uint32_t key) {
    if (key != escapeKey || !drag) return S_FALSE;
    CancelTrack();
    return S_OK;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CDragTool::PaintFeedback(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    // While hidden, nothing may be painted here: the next ShowFeedback() would invert it again and
    // erase it.
    if (hidings > 0 || !drag || drag->view.get() != &view) return;
    const Selected pen(dc, feedbackPen);
    DrawFeedback(dc, mapper, drag->start, drag->current);
}

void CDragTool::drawFeedback() {
    if (!drag) return;
    paintOver(*drag->view, [this](IVnxMapper& mapper, HDC dc) {
        const Selected pen(dc, feedbackPen);
        DrawFeedback(dc, mapper, drag->start, drag->current);
    });
}

void CDragTool::ShowFeedback() {
    // Draws only when the last of nested hidings ends: from 0, two calls of HideFeedback() erase
    // once, and the second ShowFeedback() draws again.
    if (--hidings == 0) drawFeedback();
}
void CDragTool::HideFeedback() {
    if (hidings++ == 0) drawFeedback();
}
