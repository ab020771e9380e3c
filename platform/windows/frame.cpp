/*
 * Handles what lies around a window's client area: a thin line and the two scroll bars.
 * calculateClient() reserves the space, and hitFrame() and drawFrame() use the same line and bar
 * widths, so these must change together. hoverFrame() and trackScrollBar() react to the pointer.
 * The functions at the end keep range, page and position of each bar in the window, send SB_CTL on
 * to the control, and show or hide a bar as the range needs it, which makes the client area be
 * calculated again.
 */
#include "platform/windows/frame.h"

#include <utility>

#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/host.h"
#include "platform/windows/painting.h"
#include "platform/windows/scroll_bar_part.h"
#include "platform/windows/surface.h"
#include "platform/windows/theme.h"
#include "platform/windows/window_place.h"
#include "platform/windows/window_tree.h"

namespace {

constexpr int barWidth = 14;

// The suite draws captions itself, so windows with a caption have no line here.
int lineWidth(const Window& window) {
    // WS_CAPTION contains WS_BORDER and one more bit. The comparison is therefore true only for a
    // border without a caption.
    bool line = (window.style & WS_CAPTION) == WS_BORDER || window.exStyle & WS_EX_CLIENTEDGE;
    return line ? px(1) : 0;
}

// The maximum keeps the area from turning inside out in a tiny window: with a line of 1 and a
// width of 0 the right edge is 1, not -1.
RECT inner(const Window& window) {
    int line = lineWidth(window);
    return {line, line, std::max<LONG>(line, window.place.width() - line),
            std::max<LONG>(line, window.place.height() - line)};
}

// In window coordinates. If there are both scroll bars, the vertical one leaves the corner free.
ScrollBarPart barOf(const Window& window, bool vertical) {
    RECT area = inner(window);
    bool both = window.style & WS_VSCROLL && window.style & WS_HSCROLL;
    // With a line of 1 and bars of 14, a window of 100 x 100 has its vertical bar at 85 to 99
    // across and 1 to 85 down. The corner from 85 to 99 belongs to neither bar.
    int corner = both ? px(barWidth) : 0;
    if (vertical) {
        area.left = area.right - px(barWidth);
        area.bottom -= corner;
    } else {
        area.top = area.bottom - px(barWidth);
        area.right -= corner;
    }
    const Window::ScrollBar& bar = vertical ? window.vertical : window.horizontal;
    return {area, vertical, {bar.minimum, bar.maximum, bar.page, bar.position}};
}

// The one part under the pointer. It holds a handle because the window may be gone by the time the
// next part is reported.
struct {
    HWND window = nullptr;
    int part = HTNOWHERE;
} hot;

bool isHot(const Window& window, bool vertical) {
    return hot.window == window.handle && hot.part == (vertical ? HTVSCROLL : HTHSCROLL);
}

void drawBar(Window& window, bool vertical) {
    if (!(window.style & (vertical ? WS_VSCROLL : WS_HSCROLL))) return;
    HDC dc = GetWindowDC(window.handle);
    barOf(window, vertical).draw(dc, isHot(window, vertical));
    ReleaseDC(window.handle, dc);
}

} // namespace

void calculateClient(const Window& window, RECT& rect) {
    int line = lineWidth(window);
    rect = grown(rect, -line);
    if (window.style & WS_VSCROLL) rect.right -= px(barWidth);
    if (window.style & WS_HSCROLL) rect.bottom -= px(barWidth);
}

int hitFrame(const Window& window, POINT screen) {
    POINT corner = WindowTree::cornerOnScreen(window);
    POINT at{screen.x - corner.x, screen.y - corner.y};
    if (!RECT{0, 0, window.place.width(), window.place.height()}.contains(at)) return HTNOWHERE;
    if (window.client.contains(at)) return HTCLIENT;
    if (window.style & WS_VSCROLL && barOf(window, true).place.contains(at)) return HTVSCROLL;
    if (window.style & WS_HSCROLL && barOf(window, false).place.contains(at)) return HTHSCROLL;
    return HTBORDER;
}

void drawFrame(Window& window) {
    int line = lineWidth(window);
    bool both = window.style & WS_VSCROLL && window.style & WS_HSCROLL;
    if (line == 0 && !(window.style & (WS_VSCROLL | WS_HSCROLL))) return;
    HDC dc = GetWindowDC(window.handle);
    RECT area = inner(window);
    COLORREF color = themeColor(!window.parent                ? Color::WindowBorder
                                : window.style & WS_DISABLED  ? Color::ButtonShadow
                                : window.handle == GetFocus() ? Color::Highlight
                                                              : Color::FieldBorder);
    int right = window.place.width(), bottom = window.place.height();
    // Top and bottom take the full width and the sides only what is between, so no corner is
    // filled twice.
    if (line > 0)
        for (const RECT& side : {RECT{0, 0, right, line}, RECT{0, bottom - line, right, bottom},
                                 RECT{0, line, line, bottom - line}, RECT{right - line, line, right, bottom - line}})
            FillSolidRect(dc, side, color);
    if (both)
        FillSolidRect(dc, {area.right - px(barWidth), area.bottom - px(barWidth), area.right, area.bottom},
                      themeColor(Color::Window));
    for (bool vertical : {false, true})
        if (window.style & (vertical ? WS_VSCROLL : WS_HSCROLL))
            barOf(window, vertical).draw(dc, isHot(window, vertical));
    ReleaseDC(window.handle, dc);
}

void hoverFrame(HWND handle, int hitTest) {
    auto isBar = [](int part) { return part == HTVSCROLL || part == HTHSCROLL; };
    if (hot.window == handle && hot.part == hitTest) return;
    // Replaced before anything is drawn, because drawBar() asks isHot(): the old bar is then drawn
    // as normal and the new one as hot.
    auto before = std::exchange(hot, {handle, hitTest});
    for (auto [window, part] : {before, hot})
        if (WindowPointer found = isBar(part) ? findWindow(window) : nullptr; found && WindowTree::shown(*found))
            drawBar(*found, part == HTVSCROLL);
}

void showTitle(Window& window) {
    if (window.surface && window.surface->hasHostSurface()) host().setTitle(uint64_t(window.handle), window.text);
}

void trackScrollBar(Window& window, int bar, POINT screen) {
    bool vertical = bar == SB_VERT;
    HWND handle = window.handle;
    // state refers into the window object, which must outlive a handler that destroys the window.
    WindowPointer alive = findWindow(handle);
    ScrollBarPart part = barOf(window, vertical);
    POINT corner = WindowTree::cornerOnScreen(window);
    Window::ScrollBar& state = vertical ? window.vertical : window.horizontal;
    auto tell = [&](ScrollCode code, int position) {
        if (!IsWindow(handle)) return;
        // The message has only 16 bits for the position, so 70000 would arrive as 4464.
        // GetScrollInfo() gives the whole number with SIF_TRACKPOS.
        if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION) state.trackPosition = position;
        SendMessage(handle, vertical ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position), 0);
        // A handler may have changed the range or the position, and tracking has to go on with the
        // new values.
        part.range = {state.minimum, state.maximum, state.page, state.position};
    };
    part.track(handle, screen, {corner.x + part.place.left, corner.y + part.place.top}, tell);
}

// ---- ranges of a window's bars ------------------------------------------------------------------------------------

namespace {

Window::ScrollBar* scrollBarOf(const WindowPointer& window, int bar) {
    if (!window || (bar != SB_HORZ && bar != SB_VERT)) return nullptr;
    return bar == SB_VERT ? &window->vertical : &window->horizontal;
}

void changeRange(Window::ScrollBar& bar, const SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) {
        bar.minimum = info.nMin;
        bar.maximum = std::max(info.nMin, info.nMax);
    }
    // In 64 bits, because a range over all of int has more values than int can hold.
    int64_t all = int64_t(bar.maximum) - bar.minimum + 1;
    if (info.fMask & SIF_PAGE) bar.page = info.nPage;
    // Page and position are corrected even if only the range was given. The page goes first, since
    // the limit of the position depends on it.
    bar.page = int(std::clamp<int64_t>(bar.page, 0, all));
    if (info.fMask & SIF_POS) bar.position = info.nPos;
    bar.position = ScrollRange{bar.minimum, bar.maximum, bar.page}.clamp(bar.position);
}

} // namespace

int SetScrollInfo(HWND handle, int which, const SCROLLINFO& info, bool redraw) {
    if (which == SB_CTL) return int(SendMessage(handle, SBM_SETSCROLLINFO, redraw, LPARAM(&info)));
    WindowPointer window = findWindow(handle);
    Window::ScrollBar* bar = scrollBarOf(window, which);
    if (!bar) return 0;
    changeRange(*bar, info);
    if (info.fMask & (SIF_RANGE | SIF_PAGE) && !(info.fMask & SIF_DISABLENOSCROLL)) {
        // A bar that can't move is hidden, and it comes back once the range is large enough again.
        // SIF_DISABLENOSCROLL leaves it as it is.
        bool needed = ScrollRange{bar->minimum, bar->maximum, bar->page}.last() > bar->minimum;
        ShowScrollBar(handle, which, needed);
    }
    if (redraw && WindowTree::shown(*window)) drawBar(*window, which == SB_VERT);
    return bar->position;
}

bool GetScrollInfo(HWND handle, int which, SCROLLINFO* info) {
    // SB_CTL without info falls through to the check below, where it fails like an unknown bar.
    if (which == SB_CTL && info) return SendMessage(handle, SBM_GETSCROLLINFO, 0, LPARAM(info));
    WindowPointer window = findWindow(handle);
    const Window::ScrollBar* bar = scrollBarOf(window, which);
    if (!bar || !info) return false;
    if (info->fMask & SIF_RANGE) {
        info->nMin = bar->minimum;
        info->nMax = bar->maximum;
    }
    if (info->fMask & SIF_PAGE) info->nPage = bar->page;
    if (info->fMask & SIF_POS) info->nPos = bar->position;
    if (info->fMask & SIF_TRACKPOS) info->nTrackPos = bar->trackPosition;
    return true;
}

int SetScrollPos(HWND window, int bar, int position, bool redraw) {
    int before = GetScrollPos(window, bar);
    SetScrollInfo(window, bar, {SIF_POS, 0, 0, 0, position}, redraw);
    return before;
}

int GetScrollPos(HWND window, int bar) {
    SCROLLINFO info{SIF_POS};
    return GetScrollInfo(window, bar, &info) ? info.nPos : 0;
}

bool ShowScrollBar(HWND handle, int bar, bool show) {
    WindowPointer window = findWindow(handle);
    if (!scrollBarOf(window, bar)) return false;
    DWORD bit = bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
    // SetScrollInfo() may come here with every change of the range, so an unchanged bar must not
    // cost a new layout. The toggle below also relies on this check.
    if (bool(window->style & bit) == show) return true;
    window->style ^= bit;
    // Nothing is moved or resized; SWP_FRAMECHANGED alone makes the window calculate its client
    // area again.
    SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    return true;
}
