// Sizes and times of the system.
#include <algorithm>

#include "platform/graphics/scale.h"
#include "platform/windows/host.h"
#include "platform/windows/window_tree.h"

// Judges by the middle of the top-level window, since a window can lie across two screens: with
// left 100 and a width of 600, the middle is at 400. If the screen found doesn't contain this
// point, the top left corner decides instead.
HostScreen screenOf(Window& window) {
    const RECT& place = WindowTree::topLevel(window).place;
    const POINT middle{place.left + place.width() / 2, place.top + place.height() / 2};
    const HostScreen most = host().screen(middle);
    return most.screen.contains(middle) ? most : host().screen({place.left, place.top});
}

// If the handle has no window, the screen at the default point counts.
RECT GetWorkArea(HWND near) {
    const WindowPointer window = findWindow(near);
    return (window ? screenOf(*window) : host().screen({})).workArea;
}

// Sizes of controls pass through px, so callers get them already scaled and mustn't scale them
// again.
int GetSystemMetrics(int metric) {
    switch (metric) {
    case SM_CXSCREEN: return int(host().screen({}).screen.width());
    case SM_CYSCREEN: return int(host().screen({}).screen.height());
    case SM_CXFULLSCREEN: return int(GetWorkArea().width());
    case SM_CYFULLSCREEN: return int(GetWorkArea().height());
    case SM_CXVSCROLL:
    case SM_CYHSCROLL:
    case SM_CYVSCROLL:
    case SM_CXHSCROLL: return px(14);
    case SM_CXBORDER:
    case SM_CYBORDER:
    case SM_CXEDGE:
    case SM_CYEDGE: return px(1);
    case SM_CXICON:
    case SM_CYICON:
    case SM_CXCURSOR:
    case SM_CYCURSOR: return px(32);
    case SM_CXSMICON:
    case SM_CYSMICON:
    case SM_CXMENUCHECK:
    case SM_CYMENUCHECK: return px(16);
    case SM_CXMIN: return px(112);
    case SM_CYMIN: return px(28);
    case SM_CXDOUBLECLK:
    case SM_CYDOUBLECLK: return px(10);
    case SM_CXDRAG:
    case SM_CYDRAG: return px(4);
    default: return 0; // including frames and captions
    }
}

UINT GetDoubleClickTime() {
    constexpr int least = 500; // hosts answer with less if the desktop has no setting
    // Raises short times only: 300 becomes 500, while 700 stays.
    return UINT(std::max(least, host().doubleClickTime()));
}
void MessageBeep() { host().beep(); }
