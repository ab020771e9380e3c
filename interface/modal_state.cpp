#include "interface/modal_state.h"

#include "interface/own_messages.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/window.h"

namespace {
ModalState* stateOf(HWND window) {
    ModalState* own = nullptr;
    if (IsWindow(window)) SendMessage(window, MSG_QUERY_MODAL_STATE, WPARAM(&own));
    return own;
}

HWND topmostWithState(HWND window) {
    HWND topmost = nullptr;
    for (; window; window = GetParent(window))
        if (stateOf(window)) topmost = window;
    return topmost;
}
} // namespace

// The dialog may have been opened when another window was the topmost one: an editor in full screen docks again.
bool HasModalState(HWND window) {
    for (; window; window = GetParent(window))
        if (const ModalState* state = stateOf(window); state && state->depth != 0) return true;
    return false;
}

ModalScope::ModalScope(HWND owner)
    : focus(GetFocus())
    , counting(topmostWithState(owner)) {
    if (ModalState* state = stateOf(counting)) ++state->depth;
}

ModalScope::~ModalScope() {
    // Asked again, since the window may have been destroyed with its state while the dialog was open.
    ModalState* state = stateOf(counting);
    if (state && state->depth > 0) --state->depth;
    if (!focus) return;
    if (state && state->pendingFocus > 0)
        --state->pendingFocus;
    else if (IsWindow(focus))
        SetFocus(focus);
}

WorkScope::WorkScope(HWND owner)
    : ModalScope(owner)
    , owner(owner)
    , activeBefore(GetActiveWindow()) {}

WorkScope::~WorkScope() {
    if (IsUserElsewhere(activeBefore, owner)) focus = nullptr;
}
