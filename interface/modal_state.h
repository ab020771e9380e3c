// Keeps track of modal dialogs above a window, and of the window that gets the focus afterwards. Every command that
// opens a modal dialog or a message box must do so inside of a ModalScope.
#pragma once

#include "platform/base/types.h"

struct ModalState {
    int depth = 0;        // number of open dialogs
    int pendingFocus = 0; // how many times the focus must not be restored, because another window has taken it
};

bool HasModalState(HWND window); // true if a dialog is open above this window or one of its parents

class ModalScope {
public:
    explicit ModalScope(HWND owner);
    ~ModalScope();
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;

protected:
    HWND focus; // gets the focus back; null = none does

private:
    HWND counting; // its state counts this dialog. The owner itself may be destroyed before the scope ends.
};

// For long work, which leaves other windows usable. Doesn't take the focus from the one in which the user has gone on.
class WorkScope : public ModalScope {
public:
    explicit WorkScope(HWND owner);
    ~WorkScope();

private:
    HWND owner, activeBefore;
};
