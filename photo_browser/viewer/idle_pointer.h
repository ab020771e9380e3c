// Hides the pointer over a window while the mouse isn't moved.
#pragma once

#include "platform/windows/window.h"

class IdlePointer {
public:
    IdlePointer(HWND window, UINT delay); // delay: in milliseconds; 0: never hides it
    ~IdlePointer() { Show(); }
    IdlePointer(const IdlePointer&) = delete;
    IdlePointer& operator=(const IdlePointer&) = delete;

    void Look(uint32_t now); // to be called regularly
    void Show();

private:
    const HWND window;
    const UINT delay;
    POINT place;
    uint32_t movedAt = 0; // 0: begins with the next call of Look()
    bool isHidden = false;
};
