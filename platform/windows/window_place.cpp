/*
 * Carries out changes of place, size, stacking order, visibility and state, and keeps the window
 * tree, the pixels, the pointer and the desktop in step. The program comes in through SetWindowPos
 * and ShowWindow, the desktop through hostPlaced and hostStateChanged; changes of place from
 * either side meet in apply, which stores the values, repaints and sends WM_WINDOWPOSCHANGED. Told
 * says who asked, so that the desktop isn't told what it has just reported. Messages run window
 * procedures that may destroy the window, so a WindowPointer keeps the object alive and IsWindow
 * is asked again before the work goes on.
 */
#include "platform/windows/window_place.h"

#include <algorithm>
#include <optional>

#include "platform/windows/desktop_link.h"
#include "platform/windows/focus.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/surface.h"
#include "platform/windows/theme.h"
#include "platform/windows/window_contexts.h"

// These values are positions in the stacking order, not windows. HWND_TOP equals null, so passing
// null without SWP_NOZORDER, as ShowWindow does for top-levels, brings the window to the top.
const HWND HWND_TOP = nullptr;
const HWND HWND_BOTTOM = reinterpret_cast<HWND>(1);
const HWND HWND_TOPMOST = reinterpret_cast<HWND>(-1);
const HWND HWND_NOTOPMOST = reinterpret_cast<HWND>(-2);

// Asks the window procedure for the client area through WM_NCCALCSIZE, so the window may be gone
// on return; apply checks that. The message is sent before the lock is taken, so the procedure
// doesn't run under it.
void adoptPlace(Window& window, const RECT& place) {
    // The procedure gets the new place, the old place and the old client area, all in the
    // coordinates of the place, and overwrites the first with the new client area. The stored
    // client area is relative to the window's corner, so it is moved by the old place first.
    NCCALCSIZE_PARAMS sizes{{place, window.place, moved(window.client, window.place.left, window.place.top)}};
    SendMessage(window.handle, WM_NCCALCSIZE, true, LPARAM(&sizes));
    // Whatever the procedure answers, the client area stays inside the window; if nothing is left,
    // it becomes an empty rectangle at the upper left corner. With the place 100, 50, 400, 250 and
    // the answer 104, 70, 396, 246, the stored client area is 4, 20, 296, 196.
    RECT client = intersection(sizes.rgrc[0], place);
    if (client.empty()) client = {place.left, place.top, place.left, place.top};

    bool newMemory = false;
    {
        // Place, client area and surface size change under one lock, so that a thread holding it
        // never sees a new place with an old surface.
        std::lock_guard guard(WindowTree::instance().lock);
        window.place = place;
        window.client = moved(client, -place.left, -place.top);
        if (window.surface) newMemory = window.surface->resize(window.size());
    }
    if (newMemory) WindowContexts::instance().dropSpare();
}

void sendSize(Window& window) {
    // Minimized wins over maximized. A minimized window reports a size of 0 by 0, although its
    // stored client area keeps the old size.
    int how = window.style & WS_MINIMIZE ? SIZE_MINIMIZED : window.style & WS_MAXIMIZE ? SIZE_MAXIMIZED : SIZE_RESTORED;
    bool small = how == SIZE_MINIMIZED;
    SendMessage(window.handle, WM_SIZE, WPARAM(how),
                small ? 0 : MAKELPARAM(window.client.width(), window.client.height()));
}

namespace {

bool isNormal(const Window& window) { return !(window.style & (WS_MINIMIZE | WS_MAXIMIZE)) && !window.fullScreen; }

// The visible part of a child before the change.
struct Before {
    // Must be constructed before place, client area, order or visibility change, because the
    // region and the position on the surface are worked out from the current tree. repaint
    // compares them with the new ones.
    RECT place, client;
    POINT clientOnSurface;
    Region seen;

    explicit Before(const Window& window)
        : place(window.place)
        , client(window.client)
        , clientOnSurface(WindowTree::clientOnSurface(window))
        , seen(WindowTree::visibleRegion(window, WindowTree::Part::Whole, false)) {}
};

// Collects the parts of area that visible siblings cover, whether they lie above or below the
// window, using their rectangles and not their shapes. Places of children are relative to the
// parent's client area, so they are moved to surface coordinates. The result is empty for
// top-levels.
Region siblingsIn(const Window& window, const Region& area) {
    Region found;
    if (!window.parent) return found;
    POINT client = WindowTree::clientOnSurface(*window.parent);
    for (const WindowPointer& each : window.parent->children)
        if (each.get() != &window && each->visible()) found |= Region(moved(each->place, client.x, client.y));
    found &= area;
    return found;
}

void exposeParent(Window& window, const Region& region) {
    if (window.parent && !region.empty()) Painting::instance().expose(*window.parent, region);
}

// Pixels that are still valid are moved; only the rest is repainted.
void repaint(Window& window, const Before& before, const WINDOWPOS& change, bool restacked) {
    Painting& painting = Painting::instance();
    Region after = WindowTree::visibleRegion(window, WindowTree::Part::Whole, false);
    POINT client = WindowTree::clientOnSurface(window);
    // How far the client area has travelled on the surface. A child that goes from 10, 10 to 30,
    // 15 with the same frame gives 20 and 5.
    int dx = client.x - before.clientOnSurface.x, dy = client.y - before.clientOnSurface.y;
    bool sized = before.place.width() != window.place.width() || before.place.height() != window.place.height();

    Region kept;
    UINT classStyle = window.windowClass->style;
    // The old pixels are given up if the caller asks for it, or if the class wants a full repaint
    // when the width or height of the client area changes.
    bool allNew = change.flags & SWP_NOCOPYBITS ||
                  (classStyle & CS_HREDRAW && before.client.width() != window.client.width()) ||
                  (classStyle & CS_VREDRAW && before.client.height() != window.client.height());
    // Without WS_CLIPSIBLINGS, siblings may have drawn over each other, so no pixel can be reused.
    Region shared = window.style & WS_CLIPSIBLINGS && !restacked ? Region() : siblingsIn(window, after);
    if (!allNew && shared.empty()) {
        // After a change of size or frame, only the part common to the old and new client area is
        // reused, counted from its upper left corner; the frame is painted anew. From 200 by 100
        // to 300 by 80, that leaves 200 by 80.
        kept = before.seen;
        if (sized || change.flags & SWP_FRAMECHANGED)
            kept &= Region(moved({0, 0, std::min(before.client.width(), window.client.width()),
                                  std::min(before.client.height(), window.client.height())},
                                 before.clientOnSurface.x, before.clientOnSurface.y));
        // From here on the region describes the destination: it is shifted to the new position and
        // cut to what is visible there, and only then handed to the surface together with the
        // distance.
        kept.offset(dx, dy);
        kept &= after;
        WindowTree::topLevel(window).surface->move(kept, dx, dy);
    }
    Region fresh = after;
    fresh -= kept;
    painting.expose(window, fresh);
    // The parent repaints what the window no longer covers, and also the areas shared with
    // siblings, where the pixels of either may be out of date.
    Region bared = before.seen;
    bared -= after;
    bared |= shared;
    exposeParent(window, bared);
}

// Passes a finished change on to the desktop. It relies on apply having set SWP_NOMOVE and
// SWP_NOSIZE for values that stayed the same, and on wasVisible from before the change. Children
// have no surface and return at once.
void tellHost(Window& window, const WINDOWPOS& change, bool wasVisible) {
    if (!window.surface || !window.surface->hasHostSurface()) return;
    uint64_t surface = uint64_t(window.handle);
    if (!(change.flags & SWP_NOMOVE) || !(change.flags & SWP_NOSIZE)) host().place(surface, window.place);
    if (window.visible() == wasVisible) return;
    const bool activate = window.visible() && !window.noActivate && !(change.flags & SWP_NOACTIVATE);
    // While another program is in front, the desktop may leave the window behind it, and not report it.
    window.isComing = activate && !host().isOtherInFront();
    if (window.visible())
        window.surface->showSoon(activate);
    else
        window.surface->hide();
}

// Puts the window in its new position and then each window it owns, recursively. As the owned ones
// are inserted later at the same position, they end up above their owner. At HWND_BOTTOM only the
// window itself moves, so its owned windows stay above it.
void restackWithOwned(Window& window, HWND insertAfter) {
    WindowTree& tree = WindowTree::instance();
    tree.restack(window, insertAfter);
    // Goes through a copy, because restack changes the order of the list during the loop.
    for (const WindowPointer& each : std::vector(tree.topLevels))
        if (each->owner == &window && insertAfter != HWND_BOTTOM) restackWithOwned(*each, insertAfter);
}

// The result tells apply whether the new order calls for repainting. That can only be so for
// children, which share the surface of their top-level.
bool changeOrder(Window& window, HWND insertAfter) {
    if (window.parent) return WindowTree::instance().restack(window, insertAfter);
    bool topMost = insertAfter == HWND_TOPMOST;
    // The desktop is told only if the topmost state really changes, while the bit in exStyle is
    // written each time. Other values of insertAfter leave that state alone.
    if (topMost || insertAfter == HWND_NOTOPMOST) {
        if (bool(window.exStyle & WS_EX_TOPMOST) != topMost && window.surface->hasHostSurface())
            host().setTopMost(uint64_t(window.handle), topMost);
        window.exStyle = topMost ? window.exStyle | WS_EX_TOPMOST : window.exStyle & ~DWORD(WS_EX_TOPMOST);
    }
    if (insertAfter == HWND_BOTTOM && window.surface->hasHostSurface()) host().lower(uint64_t(window.handle));
    WindowTree::instance().restack(window, insertAfter);
    restackWithOwned(window, insertAfter);
    // Window managers raise windows that are clicked without telling, so only the desktop knows what is on top.
    if (insertAfter == HWND_TOP && window.surface->shown()) host().raise(uint64_t(window.handle), false);
    return false; // each top-level has its own pixels
}

enum class Told { ByUs, ByHost };

// Expects a change with all values filled in, since place and size are read even if SWP_NOMOVE or
// SWP_NOSIZE is set. SetWindowPos sees to that. Negative sizes become 0.
void apply(const WindowPointer& window, WINDOWPOS change, Told told) {
    Before before(*window);
    bool wasVisible = window->visible();
    RECT place{change.x, change.y, change.x + std::max(0, change.cx), change.y + std::max(0, change.cy)};
    bool sized = place.width() != before.place.width() || place.height() != before.place.height();
    bool movedAway = place.left != before.place.left || place.top != before.place.top;
    // The flags are narrowed to what really changes, so that the receiver of WM_WINDOWPOSCHANGED
    // and tellHost can rely on them. Setting a window to the place it already has thus counts as
    // neither a move nor a resize.
    if (!movedAway) change.flags |= SWP_NOMOVE;
    if (!sized) change.flags |= SWP_NOSIZE;

    if (sized || change.flags & SWP_FRAMECHANGED)
        adoptPlace(*window, place);
    else {
        // A pure move leaves the client area as it is, because that is relative to the window's
        // corner. So the procedure isn't asked again.
        std::lock_guard guard(WindowTree::instance().lock);
        window->place = place;
    }
    if (!IsWindow(window->handle)) return;
    // Maximized, minimized and full-screen windows keep their earlier normalPlace, to which
    // changeState returns.
    if (isNormal(*window)) window->normalPlace = place;
    bool restacked = !(change.flags & SWP_NOZORDER) && changeOrder(*window, change.hwndInsertAfter);
    // The bit is set only after the order has changed. A top-level that is just being shown is
    // therefore brought to the desktop by tellHost and not by the raise in changeOrder.
    if (change.flags & SWP_SHOWWINDOW) window->style |= WS_VISIBLE;
    if (change.flags & SWP_HIDEWINDOW) window->style &= ~DWORD(WS_VISIBLE);

    bool shownOrHidden = wasVisible != window->visible();
    if (sized || movedAway || restacked || shownOrHidden || change.flags & SWP_FRAMECHANGED) {
        WindowContexts::instance().follow(WindowTree::topLevel(*window));
        // Moving or restacking a top-level changes none of its own pixels, so it needs no repaint.
        // A child shares its surface with others, so for it any change here matters.
        bool pixelsChange = window->parent || sized || shownOrHidden || change.flags & SWP_FRAMECHANGED;
        if (pixelsChange && !(change.flags & SWP_NOREDRAW)) repaint(*window, before, change, restacked);
        InputQueue::instance().refreshPointer();
    }
    // WM_SIZE is sent if this flag is set, so it is cleared when the size hasn't really changed.
    if (window->client.width() == before.client.width() && window->client.height() == before.client.height())
        change.flags &= ~UINT(SWP_FRAMECHANGED);
    SendMessage(window->handle, WM_WINDOWPOSCHANGED, 0, LPARAM(&change));
    if (told == Told::ByUs && IsWindow(window->handle)) tellHost(*window, change, wasVisible);
}

void setBit(Window& window, DWORD bit, bool on) { window.style = on ? window.style | bit : window.style & ~bit; }

// The work area of the screen is only the proposal. The window may answer WM_GETMINMAXINFO with
// another position or size, and that answer is used unchecked by the caller as the new place.
RECT placeWhenZoomed(Window& window) {
    RECT area = GetWorkArea(window.handle);
    MINMAXINFO info{{area.width(), area.height()}, {area.left, area.top}, {0, 0}, {area.width(), area.height()}};
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, LPARAM(&info));
    return {info.ptMaxPosition.x, info.ptMaxPosition.y, info.ptMaxPosition.x + info.ptMaxSize.x,
            info.ptMaxPosition.y + info.ptMaxSize.y};
}

// Switches the state bits first and then the place. Asking for the current state does nothing,
// which also ends the round when the desktop reports back a state that was set from here.
void changeState(const WindowPointer& window, SurfaceState state, Told told) {
    SurfaceState before = window->style & WS_MINIMIZE   ? SurfaceState::Minimized
                          : window->fullScreen          ? SurfaceState::FullScreen
                          : window->style & WS_MAXIMIZE ? SurfaceState::Maximized
                                                        : SurfaceState::Normal;
    if (state == before) return;
    // Remembered so that restoring leads back to the maximized state; stateAfter reads it.
    if (state == SurfaceState::Minimized) window->wasZoomed = before == SurfaceState::Maximized;
    // The bits must change before apply runs, which otherwise would take the maximized place for
    // the normal one. A window of 800 by 600 that is maximized to 1920 by 1040 still has 800 by
    // 600 in normalPlace.
    setBit(*window, WS_MINIMIZE, state == SurfaceState::Minimized);
    setBit(*window, WS_MAXIMIZE, state == SurfaceState::Maximized);
    window->fullScreen = state == SurfaceState::FullScreen;
    if (before == SurfaceState::Minimized) Painting::instance().resume();
    if (told == Told::ByUs && window->surface && window->surface->hasHostSurface())
        host().setState(uint64_t(window->handle), state);

    // Minimizing doesn't touch the stored place. The window only hears that its size is 0 by 0 and
    // then gives up the focus.
    if (state == SurfaceState::Minimized) {
        sendSize(*window);
        if (IsWindow(window->handle)) Focus::instance().leave(*window);
        return;
    }
    RECT place = state == SurfaceState::Maximized    ? placeWhenZoomed(*window)
                 : state == SurfaceState::FullScreen ? screenOf(*window).screen
                                                     : window->normalPlace;
    bool sameSize = place.width() == window->place.width() && place.height() == window->place.height();
    apply(window,
          {window->handle, nullptr, int(place.left), int(place.top), int(place.width()), int(place.height()),
           SWP_NOZORDER | SWP_NOACTIVATE},
          Told::ByHost); // the desktop determines the place of maximized and minimized windows itself
    // If only the state changed and not the size, apply marks the change with SWP_NOSIZE, so the
    // new state is announced here with a WM_SIZE of its own.
    if (sameSize && IsWindow(window->handle)) sendSize(*window);
    // A window that was activated while it was minimised didn't get the focus.
    const bool waits = Focus::instance().active() == window->handle && !Focus::instance().focused();
    if (before == SurfaceState::Minimized && waits) SendMessage(window->handle, WM_ACTIVATE, WA_ACTIVE, 0);
}

} // namespace

void raiseInPile(Window& topLevel) { restackWithOwned(topLevel, HWND_TOP); }

// Moves the window within the tree and swaps its surface: a child draws on that of its top-level,
// a top-level needs its own. The stored place keeps its numbers, which count from the new parent's
// client area or from the screen afterwards.
void changeParent(const WindowPointer& window, const WindowPointer& parent) {
    WindowTree& tree = WindowTree::instance();
    {
        std::lock_guard guard(tree.lock);
        tree.unlink(*window);
        window->parent = parent.get();
        // A child has no owner. A window that becomes a top-level keeps the owner field as it was.
        if (parent) window->owner = nullptr;
        tree.link(window);
        // What belongs to a control in the window goes with it, such as the list of a combo box. It would be destroyed
        // with the old top-level.
        Window& now = WindowTree::topLevel(*window);
        for (const WindowPointer& each : tree.topLevels)
            if (const WindowPointer part = tree.find(each->ownerPart);
                part && each.get() != &now && WindowTree::isAncestor(*window, *part))
                each->owner = &now;
    }
    if (parent && window->surface) {
        window->surface->removeHostSurface();
        window->surface = nullptr;
        WindowContexts::instance().dropSpare();
    } else if (!parent && !window->surface) {
        // The surface gets its size before the desktop's counterpart is made from it.
        window->surface = std::make_shared<Surface>(window->handle);
        window->surface->resize(window->size());
        makeHostSurface(*window);
    }
}

// Only the difference is painted: the parent repaints what the new shape uncovers, and the window
// what it gains. The old region must therefore be worked out before the shape is replaced.
void changeShape(const WindowPointer& window, std::unique_ptr<Region> shape) {
    Region before = WindowTree::visibleRegion(*window, WindowTree::Part::Whole, false);
    {
        std::lock_guard guard(WindowTree::instance().lock);
        window->shape = std::move(shape);
    }
    WindowContexts::instance().follow(WindowTree::topLevel(*window));
    Region after = WindowTree::visibleRegion(*window, WindowTree::Part::Whole, false);
    if (window->parent) {
        Region bared = before;
        bared -= after;
        exposeParent(*window, bared);
    } else if (window->surface->hasHostSurface())
        host().setShape(uint64_t(window->handle), window->shape ? window->shape->rects() : std::span<const RECT>());
    after -= before;
    Painting::instance().expose(*window, after);
    InputQueue::instance().refreshPointer();
}

void makeHostSurface(Window& window) {
    bool popup = window.style & WS_POPUP && window.noActivate;
    HostSurfaceOptions options;
    // The order of the tests matters. A tooltip stays one even if it has an owner, and a popup
    // that takes no activation isn't treated as a dialog because of its owner.
    options.kind = window.windowClass->style & CS_TIP ? SurfaceKind::Tooltip
                   : popup                            ? SurfaceKind::Popup
                   : window.owner                     ? SurfaceKind::Dialog
                                                      : SurfaceKind::Normal;
    options.owner = window.owner ? uint64_t(window.owner->handle) : 0;
    options.place = window.place;
    options.topMost = window.exStyle & WS_EX_TOPMOST;
    options.noActivate = window.noActivate;
    options.ground = themeColor(Color::Face);
    options.title = window.text;
    window.surface->makeHostSurface(options);
}

// Must be called before destroying is set, since SetWindowPos refuses such windows and nothing
// would be hidden.
void hideForDestruction(Window& window) {
    SetWindowPos(window.handle, nullptr, 0, 0, 0, 0,
                 SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void hostPlaced(HWND handle, const RECT& place) {
    WindowPointer window = findWindow(handle);
    // A report of the place the window already has is dropped, so a move made from here doesn't
    // come back as a second one. Reports for minimized windows are ignored to keep the place for
    // restoring.
    if (!window || window->place == place || window->style & WS_MINIMIZE) return;
    apply(window,
          {handle, nullptr, int(place.left), int(place.top), int(place.width()), int(place.height()),
           SWP_NOZORDER | SWP_NOACTIVATE},
          Told::ByHost);
}

void hostStateChanged(HWND handle, SurfaceState state) {
    if (WindowPointer window = findWindow(handle)) changeState(window, state, Told::ByHost);
}

// Fills in the values the flags leave out, lets the window adjust them through
// WM_WINDOWPOSCHANGING, applies them and finally activates the window if that is wanted. Children,
// hidden windows and those with noActivate aren't activated.
bool SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    WindowPointer window = findWindow(handle);
    if (!window || window->destroying) return false;
    WINDOWPOS change{handle, insertAfter, x, y, width, height, flags};
    if (flags & SWP_NOMOVE) {
        // The current values go into the change so that the window sees real numbers in the
        // message and apply finds no difference.
        change.x = window->place.left;
        change.y = window->place.top;
    }
    if (flags & SWP_NOSIZE) {
        change.cx = window->place.width();
        change.cy = window->place.height();
    }
    SendMessage(handle, WM_WINDOWPOSCHANGING, 0, LPARAM(&change));
    if (!IsWindow(handle)) return false;
    apply(window, change, Told::ByUs);
    if (!window->parent && !(flags & SWP_NOACTIVATE) && window->visible() && !window->noActivate && IsWindow(handle))
        Focus::instance().activate(handle);
    return true;
}

bool MoveWindow(HWND window, int x, int y, int width, int height, bool repaint) {
    return SetWindowPos(window, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0u : UINT(SWP_NOREDRAW)));
}

struct HdwpTag {
    std::vector<WINDOWPOS> moves;
};
HDWP BeginDeferWindowPos(int count) {
    auto* moves = new HdwpTag;
    // The count is only a hint for reserving memory, limited to between 0 and 1000. The list grows
    // if more moves follow.
    moves->moves.reserve(size_t(std::clamp(count, 0, 1000)));
    return moves;
}
HDWP DeferWindowPos(HDWP moves, HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    if (moves) moves->moves.push_back({window, insertAfter, x, y, width, height, flags});
    return moves;
}
// Takes over the handle and frees it, so it can't be used again. The moves are carried out one
// after the other; one that fails makes the result false but doesn't stop the rest.
bool EndDeferWindowPos(HDWP handle) {
    std::unique_ptr<HdwpTag> batch(handle);
    if (!batch) return false;
    bool all = true;
    for (const WINDOWPOS& each : batch->moves)
        all &= SetWindowPos(each.hwnd, each.hwndInsertAfter, each.x, each.y, each.cx, each.cy, each.flags);
    return all;
}

// ---- showing and states -------------------------------------------------------------------------------------------

namespace {
constexpr UINT inPlace = SWP_NOMOVE | SWP_NOSIZE;

// Returns whether the window was visible before, which ShowWindow passes on. The focus leaves only
// after hiding, and only if the window has survived the messages.
bool hide(Window& window) {
    if (!window.visible()) return false;
    const HWND handle = window.handle;
    SendMessage(handle, WM_SHOWWINDOW, false, 0);
    SetWindowPos(handle, nullptr, 0, 0, 0, 0, inPlace | SWP_HIDEWINDOW | SWP_NOZORDER | SWP_NOACTIVATE);
    if (IsWindow(handle)) Focus::instance().leave(window);
    return true;
}

std::optional<SurfaceState> stateAfter(int command, const Window& window) { // empty: the state doesn't change
    switch (command) {
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE: return SurfaceState::Minimized;
    case SW_SHOWMAXIMIZED: return SurfaceState::Maximized;
    case SW_RESTORE:
    case SW_SHOWNOACTIVATE:
        // A window minimized while maximized returns to maximized. One that is maximized now
        // becomes normal.
        return window.style & WS_MINIMIZE && window.wasZoomed ? SurfaceState::Maximized : SurfaceState::Normal;
    case SW_SHOWNORMAL: return SurfaceState::Normal;
    default: return {};
    }
}
} // namespace

bool ShowWindow(HWND handle, int command) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    if (command == SW_HIDE) return hide(*window);
    const bool wasVisible = window->visible();
    // The state comes before showing, so a hidden window already has its final size when it
    // appears.
    if (const auto state = stateAfter(command, *window)) changeState(window, *state, Told::ByUs);

    // Activation needs a command that isn't quiet, a top-level, and a window without noActivate.
    // For a hidden window SetWindowPos takes care of it; a visible one is activated directly
    // unless it is minimized.
    const bool isQuiet = command == SW_SHOWNOACTIVATE || command == SW_SHOWNA || command == SW_MINIMIZE;
    const bool activate = !isQuiet && !window->noActivate && !window->parent;
    if (!wasVisible && IsWindow(handle)) {
        SendMessage(handle, WM_SHOWWINDOW, true, 0);
        UINT flags = inPlace | SWP_SHOWWINDOW;
        if (!activate) flags |= SWP_NOACTIVATE;
        if (window->parent) flags |= SWP_NOZORDER;
        SetWindowPos(handle, nullptr, 0, 0, 0, 0, flags);
    } else if (activate && !(window->style & WS_MINIMIZE)) {
        Focus::instance().activate(handle);
    }
    return wasVisible;
}

bool SetFullScreen(HWND handle, bool on) {
    WindowPointer window = findWindow(handle);
    if (!window || window->parent) return false;
    if (on) window->wasZoomed = window->style & WS_MAXIMIZE;
    changeState(window,
                on                  ? SurfaceState::FullScreen
                : window->wasZoomed ? SurfaceState::Maximized
                                    : SurfaceState::Normal,
                Told::ByUs);
    return true;
}

// The place is the one for the normal state, whatever the current state, and can be given back to
// SetWindowPlacement. A full-screen window has neither state bit and is reported as SW_SHOWNORMAL.
bool GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement) {
    WindowPointer window = findWindow(handle);
    if (!window || !placement) return false;
    *placement = {window->style & WS_MINIMIZE   ? SW_SHOWMINIMIZED
                  : window->style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                                                : SW_SHOWNORMAL,
                  {-1, -1},
                  {-1, -1},
                  window->normalPlace};
    return true;
}

namespace {
// The screen may have been removed or become smaller since the place was stored. Moves the window so that both ends of
// its caption are on a screen.
RECT withinReach(const RECT& place) {
    const auto isOnScreen = [](POINT point) { return host().screen(point).screen.contains(point); };
    // The right edge lies just outside the rectangle, so the last pixel of the caption is at right
    // - 1.
    if (isOnScreen({place.left, place.top}) && isOnScreen({place.right - 1, place.top})) return place;
    const RECT area = host().screen({place.left, place.top}).workArea;
    // The size is limited first, because clamp needs a lower bound that isn't above the upper one.
    // In a work area from 0 to 1920, a window 400 wide at 1800 moves to 1520.
    const auto width = std::min(place.width(), area.width()), height = std::min(place.height(), area.height());
    return moved({0, 0, width, height}, std::clamp(place.left, area.left, area.right - width),
                 std::clamp(place.top, area.top, area.bottom - height));
}
} // namespace

bool SetWindowPlacement(HWND handle, const WINDOWPLACEMENT& placement) {
    WindowPointer window = findWindow(handle);
    if (!window) return false;
    RECT place = placement.rcNormalPosition;
    if (!window->parent) place = withinReach(place);
    // Stored in any case. A window that isn't in its normal state doesn't move now, but takes this
    // place when it returns to normal.
    window->normalPlace = place;
    if (isNormal(*window))
        SetWindowPos(handle, nullptr, place.left, place.top, place.width(), place.height(),
                     SWP_NOZORDER | SWP_NOACTIVATE);
    ShowWindow(handle, placement.showCmd);
    return true;
}
