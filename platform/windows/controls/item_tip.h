// The tip of a control with many items: one tool that goes with the pointer from item to item. The control is asked for
// the text with TTN_NEEDTEXT, where idFrom is the item's number.
#pragma once

#include "platform/windows/window.h"

class ItemTip {
public:
    ~ItemTip();
    void over(HWND owner, uintptr_t item, const RECT& place); // each time the pointer moves; 0: over no item
    void relay(HWND owner, UINT message, LPARAM lParam) const;
    HWND tip(HWND owner); // made when it is first needed
    void replace(HWND other);

private:
    HWND window = nullptr;
    uintptr_t current = 0;
};
