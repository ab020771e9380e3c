// Finds the window under a point, and the part of the window.
#pragma once

#include "platform/windows/window_object.h"

struct Hit {
    WindowPointer window; // null: no window of this process, or a disabled top-level
    int code = HTNOWHERE;
    bool disabled = false; // the window's top-level is disabled
};

// Sends WM_NCHITTEST to the windows. If one answers HTTRANSPARENT, the window below it is tested.
Hit hitTest(uint64_t surface, POINT screen);
// The innermost visible and enabled window at the point. Sends no messages.
WindowPointer windowAt(POINT screen);
