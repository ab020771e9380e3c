#include "platform/windows/hit_test.h"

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

// The child under the point and those below it, from the top; disabled ones leave their messages to the parent.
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

} // namespace

WindowPointer topLevelAt(uint64_t surface, POINT screen) {
    const std::vector<WindowPointer>& all = WindowTree::instance().topLevels;
    // While a button is down the desktop reports everything for the window that was pressed; menus and tips may lie
    // above it.
    for (const WindowPointer& window : all)
        if (window->noActivate && covers(*window, screen)) return window;
    if (WindowPointer told = findWindow(windowOfSurface(surface)); told && covers(*told, screen)) return told;
    for (const WindowPointer& window : all)
        if (covers(*window, screen)) return window;
    return nullptr;
}

Hit hitTest(uint64_t surface, POINT screen) {
    WindowPointer top = topLevelAt(surface, screen);
    if (!top) return {};
    if (!top->enabled()) return {top, HTERROR, true};
    return test(top, screen, screen);
}

WindowPointer windowAt(POINT screen) {
    WindowPointer window = topLevelAt(0, screen);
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

HWND ChildWindowFromPoint(HWND parent, POINT point) {
    WindowPointer window = findWindow(parent);
    if (!window || !RECT{0, 0, window->client.width(), window->client.height()}.contains(point)) return nullptr;
    for (const WindowPointer& child : window->children)
        if (child->place.contains(point)) return child->handle; // hidden and disabled ones too
    return parent;
}
