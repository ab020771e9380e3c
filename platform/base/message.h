// An entry of a thread's message queue. The messages of windows are defined in platform/windows/messages.h.
#pragma once

#include "platform/base/types.h"

struct MSG {
    HWND hwnd = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    uint32_t time = 0;
    POINT pt; // position of the pointer on the screen
};

constexpr UINT WM_NULL = 0;
constexpr UINT WM_QUIT = 0x12;
