/*
 * Scrolls the content of a window by moving pixels that are already drawn, so that just the
 * uncovered strip must be painted. The areas are computed in client coordinates and shifted to the
 * surface for the move itself. Pending invalid areas and, on request, child windows travel along
 * before the uncovered part is invalidated.
 */
#include "platform/graphics/objects.h"
#include "platform/windows/painting.h"
#include "platform/windows/presenter.h"
#include "platform/windows/surface.h"
#include "platform/windows/window_contexts.h"

namespace {

// Invalid areas are moved together with the pixels.
void moveInvalid(Window& window, const Region& area, int dx, int dy) {
    Region inside = window.invalid;
    inside &= area;
    if (inside.empty()) return;
    window.invalid -= inside;
    inside.offset(dx, dy);
    // What has left the area is dropped.
    inside &= area;
    window.invalid |= inside;
}

void moveChildren(Window& window, const RECT& area, int dx, int dy) {
    // Iterates over a copy, since handlers of WM_MOVE may change the list of children.
    for (const WindowPointer& child : std::vector(window.children)) {
        if (intersection(child->place, area).empty()) continue;
        {
            // The lock covers just the change of the place and is released before the message is
            // sent.
            std::lock_guard guard(WindowTree::instance().lock);
            child->place = moved(child->place, dx, dy);
        }
        SendMessage(child->handle, WM_MOVE, 0,
                    MAKELPARAM(child->place.left + child->client.left, child->place.top + child->client.top));
    }
}

} // namespace

int ScrollWindowEx(HWND handle, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN region, RECT* bared,
                   bool children) {
    WindowPointer window = findWindow(handle);
    if (!window) return ERRORREGION;
    RECT client{0, 0, window->client.width(), window->client.height()};
    RECT area = scroll ? intersection(*scroll, client) : client;
    RECT limits = clip ? intersection(*clip, client) : scroll ? area : client;

    POINT origin = WindowTree::clientOnSurface(*window);
    Region visible = WindowTree::visibleRegion(*window, WindowTree::Part::Client, !children);
    visible.offset(-origin.x, -origin.y);
    // These are the target pixels: visible before and after the move, and within the limits. With
    // a client height of 100 and dy = -10 they are rows 0 to 89, which leaves rows 90 to 99 fresh.
    Region moving = visible;
    moving &= Region(area);
    moving.offset(dx, dy);
    moving &= visible;
    moving &= Region(limits);
    Region fresh = visible;
    fresh &= Region(intersection(area, limits));
    fresh -= moving;

    Region target = moving;
    target.offset(origin.x, origin.y);
    if (std::shared_ptr<Surface> surface = WindowTree::topLevel(*window).surface) surface->move(target, dx, dy);
    moveInvalid(*window, Region(area), dx, dy);
    if (children) {
        moveChildren(*window, area, dx, dy);
        WindowContexts::instance().follow(WindowTree::topLevel(*window));
    }
    // Must come after moveInvalid(), which would otherwise shift the fresh area too.
    Painting::instance().invalidate(*window, fresh, true);
    Presenter::instance().drawn();

    if (std::shared_ptr<Region> out = regions().find(region)) *out = fresh;
    if (bared) *bared = fresh.box();
    return fresh.empty() ? NULLREGION : fresh.rects().size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}
