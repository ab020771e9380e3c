// Remembers which window has the keyboard focus, to return it later.
#pragma once

#include "platform/windows/window.h"

class FormerKeys {
public:
    // Returns false if that window has gone.
    bool Return() const {
        const HWND next = IsWindow(window) ? window : around;
        if (IsWindow(next)) SetFocus(next);
        return GetFocus() == next;
    }

private:
    HWND window = GetFocus();
    // Its parent gets the focus if the window was a field for a new name, which closes when it loses the focus.
    HWND around = window ? GetParent(window) : nullptr;
};
