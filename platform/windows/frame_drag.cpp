/*
 * Runs mouse drags of top-level windows. A move or resize is first offered to the host; if the
 * host declines, a modal loop captures the mouse, computes a rectangle for each pointer position,
 * lets the window adjust it by message and then applies it. Each rectangle comes from the starting
 * place and the total distance, so clamping errors do not add up during a drag. The same kind of
 * loop also tells a click from the start of a drag.
 */
#include "platform/windows/frame_drag.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/message_queue.h"
#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/window_tree.h"

MINMAXINFO sizeLimits(Window& window) {
    RECT area = GetWorkArea(window.handle);
    constexpr LONG any = 32767;
    // These are only defaults: the window can overwrite each of them while it handles the message,
    // and the caller gets the result.
    MINMAXINFO info{{area.width(), area.height()},
                    {area.left, area.top},
                    {GetSystemMetrics(SM_CXMIN), GetSystemMetrics(SM_CYMIN)},
                    {any, any}};
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, LPARAM(&info));
    return info;
}

namespace {

struct Sides {
    bool left, top, right, bottom;
};
Sides sidesOf(int hit) {
    return {hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT,
            hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT,
            hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT,
            hit == HTBOTTOM || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT};
}

// wParam of WM_SIZING: 1 left, 2 right, 3 top, then the other edges and corners in the order of the hit tests.
WPARAM sizingEdge(int hit) { return WPARAM(hit - HTLEFT + 1); }

bool isEnd(const MSG& message) {
    return message.message == WM_LBUTTONUP || (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE);
}

// Follows the pointer until the button is released. Escape restores the original place.
void follow(HWND handle, UINT message, WPARAM edge, const std::function<RECT(int dx, int dy)>& placeFor) {
    RECT start;
    GetWindowRect(handle, &start);
    // The position of the press, since the drag is recognised only some pixels later.
    POINT from = InputQueue::instance().pressedAt();
    SetCapture(handle);
    bool over = false;
    // The rectangle is passed by value, so the window can change this copy through LPARAM before
    // it is applied, for example to snap to an edge.
    auto moveTo = [&](RECT place) {
        SendMessage(handle, message, edge, LPARAM(&place));
        MoveWindow(handle, place.left, place.top, place.width(), place.height(), true);
    };
    ModalLoop loop;
    // Losing the capture to another window also ends the drag, and the window then stays where it
    // is.
    loop.done = [&] { return over || GetCapture() != handle; };
    loop.translate = [&](MSG& taken) {
        over = isEnd(taken);
        // The release moves the window too, so its final position counts. Escape is no mouse
        // message and therefore reaches the branch that restores the start.
        if (taken.message == WM_MOUSEMOVE || taken.message == WM_LBUTTONUP)
            moveTo(placeFor(taken.pt.x - from.x, taken.pt.y - from.y));
        else if (over)
            moveTo(start);
        return taken.message >= WM_MOUSEFIRST && taken.message <= WM_MOUSELAST
                   ? true
                   : taken.message >= WM_KEYFIRST && taken.message <= WM_KEYLAST;
    };
    loop.run();
    // If another window has taken the capture meanwhile, it must keep it.
    if (GetCapture() == handle) ReleaseCapture();
}

} // namespace

// With left 100, right 300, a least width of 120 and HTLEFT dragged by dx 150, the width 200 - 150
// = 50 is raised to 120, and left becomes 300 - 120 = 180.
RECT draggedFrame(const RECT& start, int hit, int dx, int dy, const MINMAXINFO& limits) {
    Sides sides = sidesOf(hit);
    // std::clamp needs ordered bounds. If the window reports a maximum below its minimum, the
    // minimum wins.
    auto within = [](LONG length, LONG least, LONG most) { return std::clamp(length, least, std::max(least, most)); };
    LONG width = start.width() + (sides.right ? dx : sides.left ? -dx : 0);
    LONG height = start.height() + (sides.bottom ? dy : sides.top ? -dy : 0);
    width = within(width, limits.ptMinTrackSize.x, limits.ptMaxTrackSize.x);
    height = within(height, limits.ptMinTrackSize.y, limits.ptMaxTrackSize.y);
    RECT place = start;
    (sides.left ? place.left : place.right) = sides.left ? start.right - width : start.left + width;
    (sides.top ? place.top : place.bottom) = sides.top ? start.bottom - height : start.top + height;
    return place;
}

bool StartWindowMove(HWND handle) {
    WindowPointer window = findWindow(handle);
    if (!window || window->parent) return false;
    if (host().startMove(uint64_t(handle))) return true;
    RECT start = window->place;
    follow(handle, WM_MOVING, 0, [=](int dx, int dy) { return moved(start, dx, dy); });
    return true;
}

bool StartWindowSize(HWND handle, int hitTest) {
    WindowPointer window = findWindow(handle);
    if (!window || window->parent || hitTest < HTLEFT || hitTest > HTBOTTOMRIGHT) return false;
    MINMAXINFO limits = sizeLimits(*window);
    // The host must know the limits before it starts resizing. The same values serve the fallback
    // below, so the window is asked once per drag.
    host().setSizeLimits(uint64_t(handle), {limits.ptMinTrackSize.x, limits.ptMinTrackSize.y},
                         {limits.ptMaxTrackSize.x, limits.ptMaxTrackSize.y});
    if (host().startResize(uint64_t(handle), hitTest)) return true;
    RECT start = window->place;
    follow(handle, WM_SIZING, sizingEdge(hitTest),
           [=](int dx, int dy) { return draggedFrame(start, hitTest, dx, dy, limits); });
    return true;
}

// Returns true as soon as the pointer is far enough from the given point on one axis, and false
// after a release, Escape or loss of the capture. With a threshold of 4 and a press at x 100, 103
// is still a click, while 104 or 96 is a drag.
bool DragDetect(HWND handle, POINT screen) {
    bool dragged = false, over = false;
    SetCapture(handle);
    ModalLoop loop;
    loop.done = [&] { return dragged || over || GetCapture() != handle; };
    loop.translate = [&](MSG& message) {
        if (isEnd(message)) over = true;
        if (message.message == WM_MOUSEMOVE)
            dragged = std::abs(message.pt.x - screen.x) >= GetSystemMetrics(SM_CXDRAG) ||
                      std::abs(message.pt.y - screen.y) >= GetSystemMetrics(SM_CYDRAG);
        return over || (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST);
    };
    loop.run();
    if (GetCapture() == handle) ReleaseCapture();
    return dragged;
}
