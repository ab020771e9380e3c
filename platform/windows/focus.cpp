/*
 * Decides which top-level window is active, which window has the focus and which one has captured
 * the pointer. All of it is kept in one Focus object, which the API functions at the end share. A
 * change stores the new handle before it sends messages and compares it again where a handler may
 * have moved on in the meantime. setFocus() first activates the top-level window around its target
 * if necessary, activate() pulls over a focus that lies elsewhere, and hostActivated() takes in
 * what the desktop reports.
 */
#include "platform/windows/focus.h"

#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/surface.h"
#include "platform/windows/window_place.h"
#include "platform/windows/window_tree.h"

Focus& Focus::instance() {
    static Focus focus;
    return focus;
}

namespace {

// A disabled, minimized or dying window also keeps the focus from everything inside it, so the
// whole chain of parents is checked.
bool mayHaveFocus(const Window& window) {
    for (const Window* each = &window; each; each = each->parent)
        if (!each->enabled() || each->style & WS_MINIMIZE || each->destroying) return false;
    return true;
}

bool isInside(HWND inner, HWND outer) {
    WindowPointer window = findWindow(inner), around = findWindow(outer);
    return window && around && WindowTree::isAncestor(*around, *window);
}

// Also through other owners in between.
bool isOwnedBy(const Window& window, HWND owner) {
    for (const Window* each = window.owner; each; each = each->owner)
        if (each->handle == owner) return true;
    return false;
}

// For windows that are disabled without owning a dialog, while another window's dialog is open.
HWND topmostDialog() {
    for (const WindowPointer& each : WindowTree::instance().topLevels)
        if (each->owner && !each->owner->enabled() && each->visible() && each->enabled() && !each->noActivate)
            return each->handle;
    return nullptr;
}

} // namespace

void Focus::changeFocus(HWND window) {
    if (window == focusWindow) return;
    HWND before = std::exchange(focusWindow, window);
    // drawFrame() gives the focused window a border of another colour, so both frames have to be
    // drawn again.
    for (const HWND each : {before, window})
        if (const WindowPointer changed = findWindow(each)) Painting::instance().invalidateFrame(*changed);
    if (before) SendMessage(before, WM_KILLFOCUS, WPARAM(window), 0);
    // The handler of WM_KILLFOCUS may have set the focus elsewhere; then this window must not hear
    // that it has it.
    if (focusWindow == window && window) SendMessage(window, WM_SETFOCUS, WPARAM(before), 0);
}

HWND Focus::setFocus(HWND handle) {
    HWND before = focusWindow;
    if (!handle) {
        changeFocus(nullptr);
        return before;
    }
    WindowPointer window = findWindow(handle);
    if (!window || !mayHaveFocus(*window)) return nullptr;
    if (handle == before) return before;
    HWND top = WindowTree::topLevel(*window).handle;
    // Activation sends messages, and a handler may thwart it by activating another window or may
    // destroy this one.
    if (top != activeWindow && (!activate(top) || !IsWindow(handle))) return nullptr;
    changeFocus(handle);
    return before;
}

void Focus::setProgramActive(bool active) {
    if (active == programActive) return;
    programActive = active;
    // A copy, since a handler may open or close top-level windows while the loop runs.
    std::vector<WindowPointer> all = WindowTree::instance().topLevels;
    for (const WindowPointer& window : all)
        SendMessage(window->handle, WM_ACTIVATEAPP, active, 0);
}

bool Focus::activate(HWND handle, By cause) {
    WindowPointer window = findWindow(handle);
    // Null is accepted and means that no window is active. Child windows are refused.
    if (handle && (!window || window->parent || window->destroying)) return false;
    if (handle == activeWindow) return true;

    HWND before = std::exchange(activeWindow, handle);
    if (before) {
        // Noted before the messages go out, because their handlers may already move the focus.
        if (WindowPointer old = findWindow(before))
            old->lastFocus = focusWindow && isInside(focusWindow, before) ? focusWindow : nullptr;
        SendMessage(before, WM_NCACTIVATE, false, 0);
        SendMessage(before, WM_ACTIVATE, WA_INACTIVE, LPARAM(handle));
        // A handler has activated another window, and that later change stands.
        if (activeWindow != handle) return false;
    }
    if (!handle) {
        changeFocus(nullptr);
        return true;
    }
    if (!otherInFront) {
        setProgramActive(true);
        // If the desktop has activated the window, raise() isn't called: two quick activations would cause each other
        // again and again.
        if (cause != By::Desktop && window->surface->shown()) host().raise(uint64_t(handle), true);
    }
    raiseInPile(*window);
    SendMessage(handle, WM_NCACTIVATE, true, 0);
    SendMessage(handle, WM_ACTIVATE,
                MAKEWPARAM(cause == By::Click ? WA_CLICKACTIVE : WA_ACTIVE, window->style & WS_MINIMIZE ? 1 : 0),
                LPARAM(before));
    // The handler of WM_ACTIVATE has the first chance to place the focus. Only a focus that still
    // lies in another window is moved to this one; if there is none, it stays so.
    if (activeWindow == handle && focusWindow && !isInside(focusWindow, handle)) changeFocus(handle);
    return activeWindow == handle;
}

HWND Focus::capture(HWND handle) {
    if (handle && !IsWindow(handle)) return nullptr;
    HWND before = std::exchange(captureWindow, handle);
    if (before && before != handle) {
        SendMessage(before, WM_CAPTURECHANGED, 0, LPARAM(handle));
        InputQueue::instance().refreshPointer();
    }
    return before;
}

HWND Focus::lastEnabledPopup(HWND topLevel) {
    for (const WindowPointer& each : WindowTree::instance().topLevels) // the topmost first
        if (isOwnedBy(*each, topLevel) && each->visible() && each->enabled() && !each->noActivate) return each->handle;
    return nullptr;
}

void Focus::hostActivated(HWND handle, bool active) {
    if (!active) {
        // A late report about a window that has already been replaced must not deactivate the
        // current one.
        if (handle != activeWindow) return;
        // Set first, so that a handler called during activate() doesn't raise a window over the
        // other program.
        otherInFront = true;
        activate(nullptr);
        setProgramActive(false);
        return;
    }
    otherInFront = false;
    WindowPointer window = findWindow(handle);
    if (!window) return;
    setProgramActive(true);
    const WindowPointer current = findWindow(activeWindow);
    // On a slow disk, a new window may come to the front when the user has already opened another one elsewhere. The
    // keys are meant for that one, and the desktop will still report it.
    if (std::exchange(window->isComing, false) && current && current->isComing) {
        if (current->surface->shown()) host().raise(uint64_t(activeWindow), true);
        return;
    }
    if (!window->enabled()) {
        HWND popup = lastEnabledPopup(handle);
        // A file operation disables its owner before its own window appears. If one of the two is active, the keys
        // aren't meant for the dialog of another window.
        const bool hasKeys = current && (current == window || isOwnedBy(*current, handle));
        if (!popup && !hasKeys) popup = topmostDialog();
        if (popup) {
            // activate() returns at once for the active window and wouldn't raise it.
            if (popup == activeWindow)
                host().raise(uint64_t(popup), true);
            else
                activate(popup);
        }
        return;
    }
    activate(handle, By::Desktop);
}

// For a child, the focus inside it goes to the parent, or nowhere if the parent can't have it. For
// the active top-level window, a visible and enabled owner comes next, then the topmost usable
// window, and null if there is none.
void Focus::leave(Window& window) {
    if (captureWindow && isInside(captureWindow, window.handle)) capture(nullptr);
    if (window.parent) {
        if (focusWindow && isInside(focusWindow, window.handle)) {
            HWND next = window.parent->handle;
            if (!mayHaveFocus(*window.parent)) next = nullptr;
            changeFocus(next);
        }
        return;
    }
    if (activeWindow != window.handle) return;
    HWND next = nullptr;
    if (window.owner && window.owner->visible() && window.owner->enabled()) next = window.owner->handle;
    for (const WindowPointer& each : WindowTree::instance().topLevels)
        if (!next && each.get() != &window && each->visible() && each->enabled() && !each->noActivate &&
            !(each->style & WS_MINIMIZE) && !each->destroying)
            next = each->handle;
    activate(next);
}

bool Focus::bringToFront(HWND handle) {
    otherInFront = false;
    bool wasActive = handle == activeWindow;
    if (!handle || !activate(handle)) return false;
    setProgramActive(true);
    if (wasActive && hasHost()) host().raise(surfaceOf(handle), true);
    return true;
}

// Sends no messages and looks for no successor, unlike leave().
void Focus::forget(HWND window) {
    if (focusWindow == window) focusWindow = nullptr;
    if (activeWindow == window) activeWindow = nullptr;
    if (captureWindow == window) captureWindow = nullptr;
}

HWND SetFocus(HWND window) { return Focus::instance().setFocus(window); }
HWND GetFocus() { return Focus::instance().focused(); }
HWND GetActiveWindow() { return Focus::instance().active(); }
// Null means either a failure or that no window was active before.
HWND SetActiveWindow(HWND window) {
    HWND before = GetActiveWindow();
    return Focus::instance().activate(window) ? before : nullptr;
}
bool SetForegroundWindow(HWND window) { return Focus::instance().bringToFront(window); }
HWND GetForegroundWindow() { return Focus::instance().inFront() ? GetActiveWindow() : nullptr; }
// Asks the host directly instead of waiting for its report. If another program is in front, this
// is handled just as if the desktop had reported it.
HWND AskWhoIsInFront() {
    if (hasHost() && host().isOtherInFront()) Focus::instance().hostActivated(GetActiveWindow(), false);
    return GetForegroundWindow();
}
HWND SetCapture(HWND window) { return Focus::instance().capture(window); }
bool ReleaseCapture() {
    Focus::instance().capture(nullptr);
    return true;
}
HWND GetCapture() { return Focus::instance().captured(); }
