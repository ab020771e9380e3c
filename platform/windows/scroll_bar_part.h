// The geometry of a scroll bar and its reactions to the pointer, shared by the scroll bars of windows and the control.
// It has a thin thumb and no arrows.
#pragma once

#include <functional>

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

struct ScrollRange {
    int minimum = 0, maximum = 0, page = 0, position = 0;
    int last() const; // the highest position
    int clamp(int position) const;
};

struct ScrollBarPart {
    RECT place;
    bool vertical = true;
    ScrollRange range;

    bool hasThumb() const { return range.last() > range.minimum; }
    RECT thumb() const;                   // the thumb over the whole width of the bar; it is drawn thinner
    int positionAt(int thumbStart) const; // the position for a dragged thumb
    void draw(HDC dc, bool hot) const;

    // Handles a press: the thumb follows the pointer, and a press beside it scrolls by pages until the button is
    // released. Calls tell(code, position) for each step, at last with SB_ENDSCROLL. `window` captures the pointer.
    void track(HWND window, POINT screen, POINT partOnScreen,
               const std::function<void(ScrollCode code, int position)>& tell);
};

#pragma GCC visibility pop
