// A scroll bar's shape and what a press on it means: for the bars of windows and for the control. Thin thumb, no
// arrows.
#pragma once

#include <functional>

#include "platform/windows/window.h"

#pragma GCC visibility push(default)

struct ScrollRange {
    int minimum = 0, maximum = 0, page = 0, position = 0;
    int last() const; // the largest position that can be scrolled to
    int clamp(int position) const;
};

struct ScrollBarPart {
    RECT place;
    bool vertical = true;
    ScrollRange range;

    bool hasThumb() const { return range.last() > range.minimum; }
    RECT thumb() const;                   // along the whole width of the bar; drawn thinner
    int positionAt(int thumbStart) const; // for a dragged thumb
    void draw(HDC dc, bool hot) const;

    // A press: the thumb follows the pointer, the track pages as long as the button is down. tell(code, position) is
    // called for each step and ends with SB_ENDSCROLL. The window must be one that may hold the capture.
    void track(HWND window, POINT screen, POINT partOnScreen,
               const std::function<void(ScrollCode code, int position)>& tell);
};

#pragma GCC visibility pop
