/*
 * Keeps one scroll position between 0 and last() and mirrors it in the owner's scroll bar. Bar
 * messages, the wheel and show() all end in scrollTo(), which clamps the target and reports
 * whether anything moved; setRange() clamps again when the content or page changes. Until attach()
 * or attachWithBar() has set hasBar, updateBar() does nothing.
 */
#include "platform/windows/controls/scroller.h"

#include <algorithm>

void Scroller::attach(HWND window) {
    owner = window;
    hasBar = GetWindowLong(window, GWL_STYLE) & (bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL);
}

void Scroller::attachWithBar(HWND window) {
    owner = window;
    hasBar = true;
}

bool Scroller::setRange(int newCount, int newPage) {
    count = newCount;
    // At least 1, so that paging still moves when not even one unit fits.
    page = std::max(newPage, 1);
    int before = now;
    now = std::clamp(now, 0, last());
    updateBar();
    return now != before;
}

bool Scroller::scrollTo(int position) {
    position = std::clamp(position, 0, last());
    if (position == now) return false;
    now = position;
    updateBar();
    return true;
}

// With position 10 and page 5, unit 17 gives max(10, 13) = 13, while unit 12 stays at 10.
bool Scroller::show(int unit) { return scrollTo(unit < now ? unit : std::max(now, unit - page + 1)); }

bool Scroller::message(WPARAM wParam, int line) {
    switch (LOWORD(wParam)) {
    case SB_LINEUP: return scrollTo(now - line);
    case SB_LINEDOWN: return scrollTo(now + line);
    case SB_PAGEUP: return scrollTo(now - page);
    case SB_PAGEDOWN: return scrollTo(now + page);
    case SB_TOP: return scrollTo(0);
    case SB_BOTTOM: return scrollTo(last());
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: { // not the position from the message, which has only 16 bits
        SCROLLINFO info;
        info.fMask = SIF_TRACKPOS;
        return scrollTo(GetScrollInfo(owner, bar, &info) ? info.nTrackPos : int(HIWORD(wParam)));
    }
    }
    return false;
}

bool Scroller::wheel(WPARAM wParam, int line) { return scrollTo(now - line * int16_t(HIWORD(wParam)) / 120); }

void Scroller::updateBar() const {
    if (!hasBar) return;
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    // nMax is inclusive: count 100 and page 30 give 99, and the bar then ends at 70, the same as
    // last().
    info.nMax = std::max(count - 1, 0);
    info.nPage = page;
    info.nPos = now;
    SetScrollInfo(owner, bar, info, true);
}
