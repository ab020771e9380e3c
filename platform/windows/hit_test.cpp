#include "platform/windows/hit_test.h"

#include <algorithm>

#include "platform/windows/host.h"
#include "platform/windows/window_tree.h"

namespace {

bool covers(const Window& window, POINT inParent) {
    if (!window.visible() || !window.place.contains(inParent)) return false;
    return !window.shape || window.shape->contains(inParent.x - window.place.left, inParent.y - window.place.top);
}

POINT toClient(const Window& window, POINT inParent) {
    return {inParent.x - window.place.left - window.client.left, inParent.y - window.place.top - window.client.top};
}

// The children at the point from top to bottom. Disabled ones are left out, so that their parent gets the messages.
std::vector<WindowPointer> childrenAt(const Window& window, POINT inParent) {
    std::vector<WindowPointer> found;
    POINT client = toClient(window, inParent);
    if (window.style & WS_MINIMIZE || !RECT{0, 0, window.client.width(), window.client.height()}.contains(client))
        return found;
    for (const WindowPointer& child : window.children)
        if (child->enabled() && covers(*child, client)) found.push_back(child);
    return found;
}

Hit test(const WindowPointer& window, POINT inParent, POINT screen) {
    for (const WindowPointer& child : childrenAt(*window, inParent))
        if (Hit hit = test(child, toClient(*window, inParent), screen); hit.code != HTTRANSPARENT) return hit;
    int code = int(SendMessage(window->handle, WM_NCHITTEST, 0, MAKELPARAM(screen.x, screen.y)));
    return {window, code};
}

// The candidates from the first to the last: while a button is pressed, the desktop reports all events for the pressed
// window, so menus and tooltips above it are checked first. Then the window that the desktop has reported, whatever
// other windows of this process are there.
std::vector<WindowPointer> topLevelsAt(uint64_t surface, POINT screen) {
    std::vector<WindowPointer> found;
    for (const WindowPointer& window : WindowTree::instance().topLevels)
        if (covers(*window, screen)) found.push_back(window);
    std::ranges::stable_sort(found, {}, [&](const WindowPointer& window) {
        return window->noActivate ? 0 : uint64_t(window->handle) == surface ? 1 : 2;
    });
    return found;
}

} // namespace

Hit hitTest(uint64_t surface, POINT screen) {
    for (const WindowPointer& top : topLevelsAt(surface, screen)) {
        if (!top->enabled()) return {top, HTERROR, true};
        if (Hit hit = test(top, screen, screen); hit.code != HTTRANSPARENT) return hit;
    }
    return {};
}

WindowPointer windowAt(POINT screen) {
    std::vector<WindowPointer> all = topLevelsAt(0, screen);
    WindowPointer window = all.empty() ? nullptr : all.front();
    for (POINT point = screen; window;) {
        std::vector<WindowPointer> inner = childrenAt(*window, point);
        if (inner.empty()) break;
        point = toClient(*window, point);
        window = inner.front();
    }
    return window;
}

HWND WindowFromPoint(POINT screen) {
    WindowPointer window = windowAt(screen);
    return window ? window->handle : nullptr;
}
