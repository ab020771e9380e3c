/*
 * Follows a drag without consuming its mouse events: a press arms the tool, and the next move over
 * its own view captures the mouse and starts a timer. Ticks at the border scroll the view and send
 * a mouse move, which lets the dragging tool catch up. Button release, deactivation and panning by
 * others all end in stop().
 */
#include "drawing_tools/standard/auto_scroll_tool.h"

#include "drawing/services/host.h"
#include "platform/windows/window.h"

HRESULT CAutoScrollTool::OnLButtonDown(IVnxView&, POINT) {
    isPressed = true;
    return S_FALSE;
}
HRESULT CAutoScrollTool::OnMouseMove(IVnxView& over, POINT) {
    if (isPressed && !scrolled && &over == view.get()) start(over);
    return S_FALSE;
}
HRESULT CAutoScrollTool::OnLButtonUp(IVnxView&, POINT) {
    stop();
    isPressed = false;
    return S_FALSE;
}
void CAutoScrollTool::OnViewDeactivated(IVnxView&) {
    stop();
    isPressed = false;
}

HRESULT CAutoScrollTool::OnOtherEvent(IVnxTool*, uint32_t code, void*) {
    if (code == ToolMessage::panningBegan) {
        stop();
        ++suspensions;
        return S_OK;
    }
    if (code != ToolMessage::panningEnded) return S_FALSE;
    // An end without a beginning is ignored, so the count can't become negative.
    if (suspensions > 0) --suspensions;
    return S_OK;
}

void CAutoScrollTool::start(IVnxView& over) {
    constexpr uint32_t milliseconds = 100;
    if (suspensions > 0 || FAILED(host->CaptureMouse(&over))) return;
    // A failing timer must give the capture back. `scrolled` is set only when both succeeded, so
    // stop() has both to undo.
    if (FAILED(host->StartTimer(&over, milliseconds, &timer))) return void(host->ReleaseMouse(&over));
    scrolled = &over;
    ticksAtBorder = 0;
}

void CAutoScrollTool::stop() {
    // Cleared first, so that a nested call during the events below returns at once.
    const Holder<IVnxView> last = std::exchange(scrolled, {});
    if (!last) return;
    if (std::exchange(hasScrolled, false)) {
        host->SendEvent(nullptr, ToolEvent::hideMarks, nullptr);
        last->ScrollEnd();
        host->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
    }
    host->StopTimer(last.get(), std::exchange(timer, 0));
    host->ReleaseMouse(last.get());
}

HRESULT CAutoScrollTool::OnTimer(IVnxView&, uintptr_t id) {
    constexpr int patience = 4; // ticks until scrolling begins, since the pointer may only pass the border
    if (!scrolled || id != timer) return S_FALSE;
    HWND window = nullptr;
    RECT client;
    POINT pointer;
    SIZE way;
    scrolled->GetHWND(&window);
    scrolled->GetClient(&client);
    GetCursorPos(&pointer);
    ScreenToClient(window, &pointer);
    // Only ticks in a row count: the fifth one, after about half a second, is the first to scroll.
    if (!KmfDetectAutoScrollingDirect(&client, &pointer, &way))
        ticksAtBorder = 0;
    else if (++ticksAtBorder > patience)
        scroll(way, pointer);
    return S_OK;
}

void CAutoScrollTool::scroll(const SIZE& way, POINT pointer) {
    // The events may end the drag or detach this tool. The own reference keeps the view alive
    // meanwhile, and `host` is tested again before the marks return.
    const Holder<IVnxView> over = scrolled;
    host->SendEvent(nullptr, ToolEvent::hideMarks, nullptr);
    over->ScrollBy(&way, 0);
    hasScrolled = true;
    PointerEvent move{.view = over.get(), .at = pointer};
    host->SendEvent(nullptr, ToolEvent::mouseMove, &move);
    if (host) host->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
}
