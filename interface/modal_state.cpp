#include "interface/modal_state.h"

#include "interface/own_messages.h"
#include "platform/windows/window.h"

ModalState* FindModalState(HWND window) {
    ModalState* topmost = nullptr;
    for (; window; window = GetParent(window)) {
        ModalState* own = nullptr;
        SendMessage(window, MSG_QUERY_MODAL_STATE, WPARAM(&own));
        if (own) topmost = own;
    }
    return topmost;
}

bool HasModalState(HWND window) {
    const ModalState* state = FindModalState(window);
    return state && state->depth != 0;
}

ModalScope::ModalScope(HWND owner)
    : owner(owner)
    , focus(GetFocus()) {
    if (ModalState* state = FindModalState(owner)) ++state->depth;
}

ModalScope::~ModalScope() {
    // Looked up again, since the window may have been destroyed while its dialog was open.
    ModalState* state = FindModalState(owner);
    if (state && state->depth > 0) --state->depth;
    if (!focus) return;
    if (state && state->pendingFocus > 0)
        --state->pendingFocus;
    else if (IsWindow(focus))
        SetFocus(focus);
}
