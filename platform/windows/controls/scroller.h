// The scroll position of a control in one direction, and its changes by scroll bar, wheel and keys. The unit is defined
// by the control: rows, lines or pixels.
#pragma once

#include "platform/windows/window.h"

class Scroller {
public:
    explicit Scroller(int bar)
        : bar(bar) {}
    void attach(HWND window); // to be called during creation: the window's style tells whether it has a scroll bar
    void attachWithBar(HWND window); // shows a scroll bar whenever there is something to scroll

    int position() const { return now; }
    int pageSize() const { return page; }
    int last() const { return count > page ? count - page : 0; } // the highest position

    // These functions return true if the position has changed, so that the control must be repainted.
    bool setRange(int count, int page);
    bool scrollTo(int position);
    bool show(int unit);                       // scrolls as little as necessary to make the unit visible
    bool message(WPARAM wParam, int line = 1); // handles WM_HSCROLL or WM_VSCROLL
    bool wheel(WPARAM wParam, int line = 3);

private:
    void updateBar() const;
    HWND owner = nullptr;
    bool hasBar = false;
    int bar, now = 0, count = 0, page = 0;
};
