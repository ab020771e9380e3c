// Which window lies under a point, and which part of it.
#pragma once

#include "platform/windows/window_object.h"

struct Hit {
    WindowPointer window; // null: nothing of ours, or a disabled top-level
    int code = HTNOWHERE;
    bool disabled = false; // the window's top-level is disabled
};

// Asks the windows with WM_NCHITTEST; those that answer HTTRANSPARENT let the point through to what lies below them.
Hit hitTest(uint64_t surface, POINT screen);
// The innermost window that is shown and enabled there; no messages.
WindowPointer windowAt(POINT screen);
