// Whether a dialog runs over a window, and who gives the focus back afterwards. Every command that runs a modal dialog
// or a message box does so inside a ModalScope.
#pragma once

#include "platform/base/types.h"

struct ModalState {
    int depth = 0;        // dialogs that are open
    int pendingFocus = 0; // how often the focus must not be given back, because somebody else has taken it
};

// The record of the topmost window around this one that has any; null = none.
ModalState* FindModalState(HWND window);
bool HasModalState(HWND window); // true: a dialog is open

class ModalScope {
public:
    explicit ModalScope(HWND owner);
    ~ModalScope();
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;

private:
    HWND owner, focus;
};
