// Hides the pointer over a window while nobody moves it.
#pragma once

#include "platform/windows/window.h"

class IdlePointer {
public:
    IdlePointer(HWND window, UINT delay); // milliseconds; 0 = it stays
    ~IdlePointer() { Show(); }
    IdlePointer(const IdlePointer&) = delete;
    IdlePointer& operator=(const IdlePointer&) = delete;

    void Look(uint32_t now); // every now and then
    void Show();

private:
    const HWND window;
    const UINT delay;
    POINT place;
    uint32_t movedAt = 0; // 0 = from the next look on
    bool isHidden = false;
};
