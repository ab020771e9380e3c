/*
 * Keeps the windows in rows, one for the top-level windows and one for the children of each
 * parent, with the topmost window first in its row. Adding a window gives it a handle and links it
 * into its row; restacking moves it within that row. Positions are sums along the chain of
 * parents, with the corner of the top-level window as the origin of the surface. The visible
 * region starts from such a position, is clipped by the ancestors and loses what lies in front.
 */
#include "platform/windows/window_tree.h"

#include <algorithm>

WindowTree& WindowTree::instance() {
    static auto* tree = new WindowTree; // never destroyed: other threads may still draw while the process ends
    return *tree;
}

HWND WindowTree::add(const WindowPointer& window) {
    // The lock must be recursive: link() calls restack() for a top-level window, which locks
    // again.
    std::lock_guard guard(lock);
    window->handle = handles.add(window);
    link(window);
    return window->handle;
}

// New children are inserted below their siblings, so that the order of creation is that of the Tab key.
void WindowTree::link(const WindowPointer& window) {
    // The caller holds the lock. A new top-level window goes to the front instead, and restack()
    // then moves it below the topmost ones unless it is topmost itself.
    std::vector<WindowPointer>& row = siblings(*window);
    row.insert(window->parent ? row.end() : row.begin(), window);
    if (!window->parent) restack(*window, HWND_TOP);
}

void WindowTree::remove(Window& window) {
    std::lock_guard guard(lock);
    // Keeps the window alive while unlink() drops the reference in the row and still compares with
    // its address. If this is the last reference, the window dies before the lock is released.
    WindowPointer alive = handles.remove(window.handle);
    unlink(window);
}

std::vector<WindowPointer>& WindowTree::siblings(const Window& window) {
    return window.parent ? window.parent->children : topLevels;
}

void WindowTree::unlink(const Window& window) {
    // Does nothing if the window is not in its row.
    std::erase_if(siblings(window), [&](const WindowPointer& each) { return each.get() == &window; });
}

bool WindowTree::restack(const Window& window, HWND insertAfter) {
    std::lock_guard guard(lock);
    std::vector<WindowPointer>& row = siblings(window);
    auto old = std::find_if(row.begin(), row.end(), [&](const WindowPointer& each) { return each.get() == &window; });
    if (old == row.end()) return false;
    // Both from and to count positions in the row without the window, so they can be compared at
    // the end.
    size_t from = size_t(old - row.begin());
    WindowPointer kept = *old;
    row.erase(old);

    size_t to = 0;
    if (insertAfter == HWND_BOTTOM)
        to = row.size();
    else if (insertAfter != HWND_TOP && insertAfter != HWND_TOPMOST && insertAfter != HWND_NOTOPMOST) {
        // A handle that isn't among the siblings leaves the window where it was. Otherwise it goes
        // directly below that sibling: moving c after a in "cab" searches "ab", finds a at 0 and
        // inserts at 1.
        to = from;
        for (size_t i = 0; i < row.size(); ++i)
            if (row[i]->handle == insertAfter) to = i + 1;
    }
    if (!window.parent) {
        // Topmost windows form the head of the row, and their number is the border. With two of
        // them, an ordinary window sent to HWND_TOP lands at index 2, and a topmost one sent to
        // the bottom goes no lower than that. Only the style bit counts here, so it has to be
        // changed before the call.
        size_t topMost = size_t(std::count_if(row.begin(), row.end(),
                                              [](const WindowPointer& each) { return each->exStyle & WS_EX_TOPMOST; }));
        to = window.exStyle & WS_EX_TOPMOST ? std::min(to, topMost) : std::max(to, topMost);
    }
    row.insert(row.begin() + ptrdiff_t(std::min(to, row.size())), kept);
    return to != from;
}

Window& WindowTree::topLevel(Window& window) {
    Window* each = &window;
    while (each->parent)
        each = each->parent;
    return *each;
}

bool WindowTree::isAncestor(const Window& ancestor, const Window& window) {
    for (const Window* each = &window; each; each = each->parent)
        if (each == &ancestor) return true;
    return false;
}

// Looks at the visible state only: a window that is fully covered or clipped away still counts as
// shown.
bool WindowTree::shown(const Window& window) {
    for (const Window* each = &window; each; each = each->parent)
        if (!each->visible()) return false;
    return true;
}

POINT WindowTree::cornerOnSurface(const Window& window) {
    POINT corner;
    // A child's place counts from its parent's client area, and that area from the parent's
    // corner, so both are added at each level. The place of the top-level window is left out, as
    // the surface begins at its corner.
    for (const Window* each = &window; each->parent; each = each->parent) {
        corner.x += each->place.left + each->parent->client.left;
        corner.y += each->place.top + each->parent->client.top;
    }
    return corner;
}

POINT WindowTree::clientOnSurface(const Window& window) {
    POINT corner = cornerOnSurface(window);
    return {corner.x + window.client.left, corner.y + window.client.top};
}

POINT WindowTree::cornerOnScreen(const Window& window) {
    POINT corner = cornerOnSurface(window);
    const Window& top = topLevel(const_cast<Window&>(window));
    // The place of the top-level window is in screen coordinates, which makes it the step from
    // surface to screen.
    return {corner.x + top.place.left, corner.y + top.place.top};
}

POINT WindowTree::clientOnScreen(const Window& window) {
    POINT corner = cornerOnScreen(window);
    return {corner.x + window.client.left, corner.y + window.client.top};
}

namespace {

// Takes away what a window in front covers. The corner is that of the covering window on the
// surface.
void cut(Region& region, const Window& hidden, POINT corner) {
    Region part(RECT{corner.x, corner.y, corner.x + hidden.place.width(), corner.y + hidden.place.height()});
    if (hidden.shape) {
        // The shape counts from the window's corner and is shared state, so a copy is moved.
        // Outside the shape, what lies behind remains visible.
        Region shape = *hidden.shape;
        shape.offset(corner.x, corner.y);
        part &= shape;
    }
    region -= part;
}

} // namespace

Region WindowTree::visibleRegion(const Window& window, Part part, bool clipChildren) {
    if (!shown(window)) return {};
    POINT corner = cornerOnSurface(window);
    RECT area = part == Part::Client
                    ? moved(window.client, corner.x, corner.y)
                    : RECT{corner.x, corner.y, corner.x + window.place.width(), corner.y + window.place.height()};
    POINT each = corner;
    // Clips to the client area of each ancestor in turn. A corner at 15 with a place of 5 gives a
    // client area at 10; if that begins 2 inside the parent, the parent's corner is at 8.
    for (const Window* child = &window; child->parent; child = child->parent) {
        each = {each.x - child->place.left, each.y - child->place.top}; // converted to the parent's client area
        const RECT& client = child->parent->client;
        area = intersection(area, {each.x, each.y, each.x + client.width(), each.y + client.height()});
        each = {each.x - client.left, each.y - client.top};
    }
    if (area.empty()) return {};
    Region region(area);

    // Transparent children are not cut out, as the window has to paint beneath them.
    if (clipChildren && window.style & WS_CLIPCHILDREN) {
        POINT client{corner.x + window.client.left, corner.y + window.client.top};
        for (const WindowPointer& child : window.children)
            if (child->visible() && !(child->exStyle & WS_EX_TRANSPARENT))
                cut(region, *child, {client.x + child->place.left, client.y + child->place.top});
    }
    each = corner;
    // A second walk up, which includes the top-level window because it can have a shape too.
    // Siblings matter at each level: one that covers the parent also covers this window.
    for (const Window* child = &window;; child = child->parent) {
        if (child->shape) {
            Region shape = *child->shape;
            shape.offset(each.x, each.y);
            region &= shape;
        }
        if (!child->parent) break;
        POINT client{each.x - child->place.left, each.y - child->place.top};
        if (child->style & WS_CLIPSIBLINGS)
            for (const WindowPointer& above : child->parent->children) {
                // The row runs from top to bottom, so only the windows before this one lie in
                // front of it.
                if (above.get() == child) break;
                if (above->visible() && !(above->exStyle & WS_EX_TRANSPARENT))
                    cut(region, *above, {client.x + above->place.left, client.y + above->place.top});
            }
        each = {client.x - child->parent->client.left, client.y - child->parent->client.top};
    }
    return region;
}

void WindowTree::forEachBelow(Window& window, const std::function<void(Window&)>& each) {
    each(window);
    // An index, since an iterator would become invalid if the function added a child. The window
    // itself comes before its children.
    for (size_t i = 0; i < window.children.size(); ++i)
        forEachBelow(*window.children[i], each);
}
