/*
 * Records which client areas and frames need painting and turns them into paint messages.
 * Invalidating only marks windows and sets the shared flag pending; next() then searches the
 * window tree and reports WM_PAINT without unmarking anything, so the message comes again until
 * BeginPaint or ValidateRect clears the area. Invalid regions are kept in client coordinates, but
 * exposure travels down the tree in surface coordinates. paintNow goes past the queue and sends
 * the messages directly.
 */
#include "platform/windows/painting.h"

#include "platform/graphics/objects.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/presenter.h"
#include "platform/windows/window_contexts.h"

Painting& Painting::instance() {
    static Painting painting;
    return painting;
}

namespace {

RECT clientArea(const Window& window) { return {0, 0, window.client.width(), window.client.height()}; }

bool isDirty(const Window& window) { return !window.invalid.empty() || window.frameInvalid; }

// False while redrawing is switched off for the window or one of its parents.
bool mayPaint(const Window& window) {
    for (const Window* each = &window; each; each = each->parent)
        if (!each->visible() || each->redrawOff || each->style & WS_MINIMIZE) return false;
    return true;
}

} // namespace

void Painting::invalidate(Window& window, const Region& region, bool erase) {
    if (!WindowTree::shown(window)) return;
    Region inside = region;
    inside &= Region(clientArea(window));
    if (inside.empty()) return;
    window.invalid |= inside;
    // One request to erase holds for the whole invalid region, and lasts until that region is
    // empty.
    window.eraseWanted |= erase;
    pending = true;
    exposeChildren(window, inside);
}

void Painting::exposeChildren(Window& window, Region region) {
    // Such a window doesn't draw over its children, so their pixels stay valid.
    if (window.style & WS_CLIPCHILDREN) return;
    POINT client = WindowTree::clientOnSurface(window);
    region.offset(client.x, client.y);
    for (const WindowPointer& child : window.children)
        expose(*child, region);
}

void Painting::invalidateFrame(Window& window) {
    RECT whole{0, 0, window.place.width(), window.place.height()};
    // A client area as large as the window leaves no frame to paint.
    if (window.client == whole || !WindowTree::shown(window)) return;
    window.frameInvalid = pending = true;
}

// Example: a window of 50 x 50 at surface position (10, 10) has the client area {2, 2, 48, 48}.
// Exposing {0, 0, 30, 30} gives the part {10, 10, 30, 30}, of which {12, 12, 30, 30} is client
// area. They differ, so the frame is marked too, and the invalid region grows by {0, 0, 18, 18} in
// client coordinates.
void Painting::expose(Window& window, const Region& region) {
    if (!window.visible()) return;
    POINT corner = WindowTree::cornerOnSurface(window);
    Region part(RECT{corner.x, corner.y, corner.x + window.place.width(), corner.y + window.place.height()});
    part &= region;
    if (part.empty()) return;
    Region client = part;
    client &= Region(moved(window.client, corner.x, corner.y));
    if (!(client == part)) invalidateFrame(window);
    // Children get only the client part, since they can't show outside of it. WS_CLIPCHILDREN
    // doesn't matter here, unlike in exposeChildren, because the exposed pixels of the children
    // need painting themselves.
    for (const WindowPointer& child : window.children)
        expose(*child, client);
    client.offset(-corner.x - window.client.left, -corner.y - window.client.top);
    if (client.empty()) return;
    window.invalid |= client;
    window.eraseWanted = pending = true;
}

void Painting::validate(Window& window, const Region* region) {
    if (region)
        window.invalid -= *region;
    else
        window.invalid = Region();
    if (window.invalid.empty()) window.eraseWanted = false;
}

// Finds the next window to paint: parents before children, and upper siblings before lower ones, except for transparent
// windows, which come last.
Window* Painting::findDirty(const std::vector<WindowPointer>& row, const MessageFilter& filter, bool& anyDirty) {
    for (bool transparent : {false, true})
        for (const WindowPointer& window : row) {
            // Skipped windows and their children don't count as dirty. Otherwise a minimised
            // window would keep pending set, and the queue would never wait; resume() sets the
            // flag again later.
            if (bool(window->exStyle & WS_EX_TRANSPARENT) != transparent || !window->visible() || window->redrawOff ||
                window->style & WS_MINIMIZE)
                continue;
            if (isDirty(*window)) {
                // Set even if the filter refuses the window, so that next() keeps pending for a
                // later call with another filter.
                anyDirty = true;
                if (filter.matches({window->handle, WM_PAINT})) return window.get();
            }
            if (Window* found = findDirty(window->children, filter, anyDirty)) return found;
        }
    return nullptr;
}

bool Painting::next(const MessageFilter& filter, bool, MSG& message) {
    // A filter from 0 to 0 lets all messages through.
    if (!pending || filter.threadOnly ||
        ((filter.first || filter.last) && (WM_PAINT < filter.first || WM_PAINT > filter.last)))
        return false;
    for (;;) {
        bool anyDirty = false;
        Window* window = findDirty(WindowTree::instance().topLevels, filter, anyDirty);
        if (!window) {
            pending = anyDirty;
            return false;
        }
        if (window->invalid.empty()) { // if only the frame needs painting, there is no WM_PAINT
            // This clears frameInvalid, so the next search goes on to another window or to the
            // end.
            paintFrame(*window);
            continue;
        }
        message = {window->handle, WM_PAINT};
        return true;
    }
}

void paintFrame(Window& window) {
    // The flag is cleared before sending, so that a frame invalidated by the handler is painted
    // again later.
    if (std::exchange(window.frameInvalid, false)) SendMessage(window.handle, WM_NCPAINT, 1, 0);
}

void Painting::paint(const WindowPointer& window) {
    if (window->invalid.empty())
        paintFrame(*window);
    else
        SendMessage(window->handle, WM_PAINT);
}

void Painting::paintNow(Window& window, bool children) {
    if (!mayPaint(window)) return;
    // Parents that paint over their children must be painted before them.
    std::vector<WindowPointer> parents;
    for (Window* each = window.parent; each; each = each->parent)
        if (!each->invalid.empty() && !(each->style & WS_CLIPCHILDREN)) parents.push_back(findWindow(each->handle));
    // The list was filled from the inside out, so it is walked backwards to paint the outermost
    // parent first.
    for (auto each = parents.rbegin(); each != parents.rend(); ++each)
        if (*each) paint(*each);

    std::vector<WindowPointer> dirty;
    auto collect = [&](Window& each) {
        if (isDirty(each) && mayPaint(each)) dirty.push_back(findWindow(each.handle));
    };
    if (children)
        WindowTree::forEachBelow(window, collect);
    else
        collect(window);
    // The windows are collected before any is painted, and a handler may have destroyed or
    // validated some of them since; hence the second check.
    for (const WindowPointer& each : dirty)
        if (each && isDirty(*each) && IsWindow(each->handle)) paint(each);
}

// ---- the functions that callers know ------------------------------------------------------------------------------

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    WindowPointer window = findWindow(handle);
    if (!window || !paint) return nullptr;
    paintFrame(*window);
    Region region = window->invalid;
    bool erase = window->eraseWanted;
    // Region and erase flag are copied first because this clears them. It comes before any
    // drawing, so that areas invalidated while painting stay invalid and cause another WM_PAINT.
    Painting::instance().validate(*window);
    // Children may have been added there since the area became invalid.
    Painting::instance().exposeChildren(*window, region);
    WindowContexts& contexts = WindowContexts::instance();
    HDC dc = contexts.get(handle, WindowTree::Part::Client, &region);
    if (dc && erase) SendMessage(handle, WM_ERASEBKGND, WPARAM(dc), 0);
    *paint = {dc, region.box()};
    return dc;
}

// Presents nothing itself: if more paint messages follow, all results appear on the screen together.
bool EndPaint(HWND handle, const PAINTSTRUCT& paint) {
    // The presenter is told only if the context was really released; the comma makes the result
    // true then.
    return IsWindow(handle) && WindowContexts::instance().release(paint.hdc) && (Presenter::instance().painted(), true);
}

bool InvalidateRect(HWND handle, const RECT* rect, bool erase) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    Region part(rect ? *rect : clientArea(*window));
    // The window tree is left to the main thread. The call gets copies, so the caller's rectangle
    // needn't outlive this function; the result only tells whether the call was posted.
    if (!isMainThread()) return windowQueue().postCall([=] { Painting::instance().invalidate(*window, part, erase); });
    Painting::instance().invalidate(*window, part, erase);
    return true;
}

bool ValidateRect(HWND handle, const RECT* rect) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    Region part(rect ? *rect : RECT{});
    Painting::instance().validate(*window, rect ? &part : nullptr);
    return true;
}

int GetUpdateRgn(HWND handle, HRGN region) {
    WindowPointer window = findWindow(handle);
    std::shared_ptr<Region> out = regions().find(region);
    if (!window || !out) return ERRORREGION;
    *out = window->invalid;
    // The two rectangles {10, 10, 20, 20} and {30, 40, 50, 60}, for example, make a complex
    // region.
    return out->empty() ? NULLREGION : out->rects().size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

bool UpdateWindow(HWND handle) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    Painting::instance().paintNow(*window, true);
    // Needed because EndPaint doesn't present anything by itself.
    Presenter::instance().showAll();
    return true;
}

bool RedrawWindow(HWND handle, const RECT* rect, bool children, bool now) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    Painting& painting = Painting::instance();
    Region part(rect ? *rect : clientArea(*window));
    painting.invalidate(*window, part, true);
    if (!rect) painting.invalidateFrame(*window);
    if (children) {
        POINT client = WindowTree::clientOnSurface(*window);
        part.offset(client.x, client.y);
        // Reaches the children even if the window has WS_CLIPCHILDREN, where invalidate() leaves
        // them alone. expose() expects surface coordinates, hence the offset.
        for (const WindowPointer& child : window->children)
            painting.expose(*child, part);
    }
    if (now) painting.paintNow(*window, children);
    return true;
}
