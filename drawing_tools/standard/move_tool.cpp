/*
 * Scrolls the view by dragging with Alt and the left button or with the middle button, and by the
 * wheel. `pan` exists only while dragging: start() captures the mouse, OnMouseMove() scrolls, and
 * stop() ends it, whether a button, Alt, the view or the tool goes first. Alt pressed during
 * another tool's drag pauses snapping instead.
 */
#include "drawing_tools/standard/move_tool.h"

#include "drawing_tools/base/angles.h"
#include "platform/windows/window.h"

namespace {
constexpr uint32_t anyButton = leftButton | middleButton | rightButton;

void showHand() { SetCursor(LoadCursor(StockCursor::SizeAll)); }
} // namespace

HRESULT CMoveTool::OnSetCursor(IVnxView&) {
    if (!isAltDown && !pan) return S_FALSE;
    showHand();
    return S_OK;
}

// ---- moving ---------------------------------------------------------------------------------------------------------

HRESULT CMoveTool::start(IVnxView& over, POINT at) {
    pan = {&over, at, isAltDown};
    host->CaptureMouse(&over);
    host->SendEvent(nullptr, ToolMessage::panningBegan, nullptr);
    return S_OK;
}

HRESULT CMoveTool::stop() {
    if (!pan) return S_FALSE;
    // Keeps the view alive after `pan` is cleared. Clearing comes first, so that a call of stop()
    // from the steps below finds nothing to do.
    const Holder<IVnxView> moved = pan->view;
    pan.reset();
    isLeftDown = false;
    moved->ScrollEnd();
    host->ReleaseMouse(moved.get());
    host->SendEvent(nullptr, ToolMessage::panningEnded, nullptr);
    return S_OK;
}

HRESULT CMoveTool::OnLButtonDown(IVnxView& over, POINT at) {
    if (pan) return S_OK;
    isLeftDown = true;
    // S_FALSE leaves a plain click to the other tools.
    return isAltDown || isMiddleDown ? start(over, at) : S_FALSE;
}
HRESULT CMoveTool::OnMButtonDown(IVnxView& over, POINT at) {
    if (pan || isLeftDown) return S_FALSE;
    isMiddleDown = true;
    showHand();
    return start(over, at);
}

HRESULT CMoveTool::OnMouseMove(IVnxView&, POINT at) {
    if (!pan) return S_FALSE;
    // From x = 100 to 110 the way is -10.
    const SIZE way = {pan->last.x - at.x, pan->last.y - at.y};
    pan->last = at;
    // Holds its own reference, in case scrolling ends the pan.
    if (way.cx || way.cy) Holder(pan->view)->ScrollBy(&way, 0);
    return S_OK;
}

HRESULT CMoveTool::OnLButtonUp(IVnxView&, POINT) {
    isLeftDown = false;
    return stop();
}
HRESULT CMoveTool::OnMButtonUp(IVnxView&, POINT) {
    isMiddleDown = false;
    return stop();
}

void CMoveTool::OnViewDeactivated(IVnxView& left) {
    if (pan && pan->view.get() == &left) stop();
}
void CMoveTool::OnDetach() {
    stop();
    freePoints(false);
}

HRESULT CMoveTool::OnMouseWheel(IVnxView&, POINT, int delta) {
    constexpr int perPixel = 5;
    const uint32_t held = heldKeys();
    if (!view || held & (anyButton | anyControl | anyAlt)) return S_FALSE;
    // One notch of 120 gives 24 pixels. Deltas below 5 scroll nothing.
    const int pixels = delta / perPixel;
    const SIZE way = held & anyShift ? SIZE{pixels, 0} : SIZE{0, -pixels};
    if (pixels) view->ScrollBy(&way, 0);
    view->ScrollEnd();
    return S_OK;
}

// ---- Alt ------------------------------------------------------------------------------------------------------------

void CMoveTool::freePoints(bool free) {
    // Acts only on a change, so that pausing and resuming stay paired.
    if (std::exchange(arePointsFree, free) != free)
        document->PauseSnapping(IVnxDocument::notToGuidelines | IVnxDocument::notToGrid, free);
}

HRESULT CMoveTool::OnModifierDown(uint32_t key) {
    if (!(key & anyAlt)) return S_FALSE;
    // The left button belongs to another tool's drag here, which goes on without snapping.
    if (isLeftDown && !pan) {
        freePoints(true);
        return S_FALSE;
    }
    isAltDown = true;
    showHand();
    return S_OK;
}

HRESULT CMoveTool::OnModifierUp(uint32_t key) {
    if (!(key & anyAlt)) return S_FALSE;
    if (arePointsFree) {
        freePoints(false);
        return S_FALSE;
    }
    isAltDown = false;
    // Read before stop(), which clears `pan`.
    const bool wasByAlt = pan && pan->isByAlt;
    stop();
    RefreshCursorAtPointer();
    return wasByAlt ? S_OK : S_FALSE;
}
