// The tooltip of a control with many items: a single tool that moves to the item under the pointer. The control
// provides the text when it gets TTN_NEEDTEXT, where idFrom is the item's number.
#pragma once

#include "platform/windows/window.h"

class ItemTip {
public:
    ~ItemTip();
    // To be called at each move of the pointer; 0: it isn't over an item.
    void over(HWND owner, uintptr_t item, const RECT& place);
    void relay(HWND owner, UINT message, LPARAM lParam) const;
    HWND tip(HWND owner); // created when it is needed for the first time
    void replace(HWND other);

private:
    HWND window = nullptr;
    uintptr_t current = 0;
};
