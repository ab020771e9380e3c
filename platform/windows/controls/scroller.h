// One direction of scrolling for a control: where it stands, and what scroll bar, wheel and keys do to it. The unit is
// the control's own: rows, lines or pixels.
#pragma once

#include "platform/windows/window.h"

class Scroller {
public:
    explicit Scroller(int bar)
        : bar(bar) {}
    void attach(HWND window);        // while it is created: its styles tell whether there is a bar
    void attachWithBar(HWND window); // the bar comes when there is something to scroll

    int position() const { return now; }
    int pageSize() const { return page; }
    int last() const { return count > page ? count - page : 0; } // the furthest position

    // All of these answer whether the position has changed; then the control paints anew.
    bool setRange(int count, int page);
    bool scrollTo(int position);
    bool show(int unit);                       // as little as brings it into sight
    bool message(WPARAM wParam, int line = 1); // of WM_HSCROLL or WM_VSCROLL
    bool wheel(WPARAM wParam, int line = 3);

private:
    void updateBar() const;
    HWND owner = nullptr;
    bool hasBar = false;
    int bar, now = 0, count = 0, page = 0;
};
