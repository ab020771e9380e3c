/*
 * Connects PicturePlace with the scroll bars of a real window: measures the room for it, shows its
 * result as bars and turns scroll messages into positions.
 */
#include "interface/picture_bars.h"

#include "platform/windows/window.h"

SIZE GetPictureRoom(HWND window) {
    const RECT client = GetClientRect(window);
    const auto style = GetWindowLong(window, GWL_STYLE);
    // PicturePlace decides itself which bars are needed, so the space of visible ones is added
    // back.
    return {client.right + (style & WS_VSCROLL ? GetSystemMetrics(SM_CXVSCROLL) : 0),
            client.bottom + (style & WS_HSCROLL ? GetSystemMetrics(SM_CYHSCROLL) : 0)};
}

void ShowPictureBars(HWND window, const PicturePlace& place) {
    const RECT display = place.GetDisplay();
    const SIZE client = place.GetClient();
    const POINT scroll = place.GetScroll();
    const bool isFitted = place.GetZoom() == PicturePlace::fitted;
    const auto set = [&](int bar, int length, int page, int position) {
        const bool isNeeded = !isFitted && length > page;
        // Windows scrolls up to maximum - page + 1: a length of 1000 and a page of 600 allow 0 to
        // 400. An empty range hides the bar.
        SetScrollInfo(window, bar,
                      {SIF_RANGE | SIF_PAGE | SIF_POS, 0, isNeeded ? length - 1 : 0, isNeeded ? page : 0, position},
                      true);
    };
    set(SB_HORZ, display.width(), client.cx, scroll.x);
    set(SB_VERT, display.height(), client.cy, scroll.y);
}

// The result isn't limited to the range; PicturePlace::ScrollTo() does that.
int GetScrolledPosition(HWND window, int bar, int code, int line) {
    SCROLLINFO info{SIF_ALL};
    GetScrollInfo(window, bar, &info);
    switch (code) {
    case SB_LINEUP: return info.nPos - line;
    case SB_LINEDOWN: return info.nPos + line;
    case SB_PAGEUP: return info.nPos - info.nPage;
    case SB_PAGEDOWN: return info.nPos + info.nPage;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: return info.nTrackPos;
    default: return info.nPos;
    }
}
