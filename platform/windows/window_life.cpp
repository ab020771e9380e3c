// Creates and destroys windows.
#include <algorithm>

#include "platform/graphics/scale.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/focus.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/painting.h"
#include "platform/windows/surface.h"
#include "platform/windows/theme.h"
#include "platform/windows/timers.h"
#include "platform/windows/window_classes.h"
#include "platform/windows/window_contexts.h"
#include "platform/windows/window_place.h"

namespace {

// The default position of new windows: each is moved a little from the previous one.
RECT firstPlace(int x, int y, int width, int height, bool child) {
    static int count = 0;
    if (child) {
        // Only x and width are tested for the default, and each decides for its partner too: a
        // default x discards the given y. After this, a child can't reach the defaults for
        // top-levels below.
        if (x == CW_USEDEFAULT) x = y = 0;
        if (width == CW_USEDEFAULT) width = height = 0;
    }
    RECT area = child ? RECT{} : GetWorkArea();
    if (x == CW_USEDEFAULT) {
        // The steps repeat after eight windows: if px(24) is 24, the offsets are 24, 48 and so on
        // up to 192, then 24 again.
        int offset = px(24) * (1 + count++ % 8);
        x = area.left + offset;
        y = area.top + offset;
    }
    if (width == CW_USEDEFAULT) {
        width = area.width() * 3 / 4;
        height = area.height() * 3 / 4;
    }
    return {x, y, x + std::max(0, width), y + std::max(0, height)};
}

void forget(Window& window) {
    HWND handle = window.handle;
    Focus::instance().forget(handle);
    InputQueue::instance().forget(handle);
    Timers::instance().forget(handle);
    WindowContexts::instance().forget(handle);
    // Messages still waiting for this handle would otherwise be taken after the window is gone.
    windowQueue().removeMessages({handle});
    WindowTree::instance().remove(window);
    if (window.surface) {
        window.surface->removeHostSurface();
        // A spare context may still hold this surface through its drawing callback, which would
        // keep the pixels in memory.
        WindowContexts::instance().dropSpare();
    }
    std::lock_guard guard(WindowTree::instance().lock);
    // Owners are plain pointers, so those that remain must be cleared before this object can be
    // freed.
    for (const WindowPointer& each : WindowTree::instance().topLevels)
        if (each->owner == &window) each->owner = nullptr;
    window.parent = window.owner = nullptr;
}

// WM_DESTROY is sent to the window before its children, WM_NCDESTROY after them.
void end(const WindowPointer& window) {
    // Set before the first message, so that a handler of WM_DESTROY that calls DestroyWindow for
    // the same window gets false instead of starting over.
    window->destroying = true;
    SendMessage(window->handle, WM_DESTROY);
    // Takes the first child anew each time, because handlers may destroy or add children
    // meanwhile. The copied pointer keeps the child alive while forget() takes it out of the tree.
    while (!window->children.empty()) {
        WindowPointer child = window->children.front();
        end(child);
    }
    if (!IsWindow(window->handle)) return;
    SendMessage(window->handle, WM_NCDESTROY);
    forget(*window);
}

bool build(const WindowPointer& window, const CREATESTRUCT& details) {
    HWND handle = window->handle;
    // Each message may run a handler that destroys the window, so its existence is checked again
    // after every step. A result of 0 for WM_NCCREATE or -1 for WM_CREATE refuses the creation.
    if (!SendMessage(handle, WM_NCCREATE, 0, LPARAM(&details)) || !IsWindow(handle)) return false;
    adoptPlace(*window, window->place);
    if (SendMessage(handle, WM_CREATE, 0, LPARAM(&details)) == -1 || !IsWindow(handle)) return false;
    window->created = true;
    sendSize(*window);
    // WM_MOVE reports the corner of the client area, not that of the frame: a window at 100 whose
    // client area begins 4 further in sends 104.
    SendMessage(handle, WM_MOVE, 0,
                MAKELPARAM(window->place.left + window->client.left, window->place.top + window->client.top));
    return IsWindow(handle);
}

// Tips and menus don't count, since they close before anything else is shown.
bool isAnyWindowOnTop() {
    return std::ranges::any_of(WindowTree::instance().topLevels, [](const WindowPointer& each) {
        return each->visible() && each->exStyle & WS_EX_TOPMOST && !each->noActivate;
    });
}

} // namespace

HWND CreateWindowEx(DWORD exStyle, std::string_view className, std::string_view text, DWORD style, int x, int y,
                    int width, int height, HWND parentHandle, uintptr_t id, void* createParam) {
    openDesktop();
    WindowPointer parent = findWindow(parentHandle);
    // With both WS_CHILD and WS_POPUP set, the window counts as a top-level, and `parent` becomes
    // its owner.
    bool child = (style & (WS_CHILD | WS_POPUP)) == WS_CHILD;
    auto windowClass = WindowClasses::instance().find(className);
    if (!windowClass || (parentHandle && !parent) || (child && !parent)) return nullptr;

    if (windowClass->style & CS_TIP) exStyle |= WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW;
    // A topmost window would hide the questions of the others, and the program would seem to hang.
    if (!child && parent && isAnyWindowOnTop()) exStyle |= WS_EX_TOPMOST;
    auto window = std::make_shared<Window>();
    window->windowClass = windowClass;
    window->procedure = windowClass->lpfnWndProc;
    // The window starts hidden and in its normal size, whatever was asked for. ShowWindow applies
    // these three styles at the end, when the handlers of WM_CREATE have finished.
    window->style = style & ~(WS_VISIBLE | WS_MINIMIZE | WS_MAXIMIZE);
    if (!child) window->style |= WS_CLIPSIBLINGS;
    window->exStyle = exStyle;
    window->id = id;
    window->text = text;
    window->noActivate = exStyle & WS_EX_NOACTIVATE;
    window->place = window->normalPlace = firstPlace(x, y, width, height, child);
    if (child)
        window->parent = parent.get();
    else if (parent) {
        // Only top-levels can own windows, so a child given as parent is replaced by its
        // top-level; `ownerPart` remembers the one that was given.
        window->owner = &WindowTree::topLevel(*parent);
        window->ownerPart = parentHandle;
    }
    // From here on the handle is valid. The surface needs it, and so do the messages that build()
    // sends.
    HWND handle = WindowTree::instance().add(window);
    if (!child) {
        window->surface = std::make_shared<Surface>(handle);
        makeHostSurface(*window);
    }

    CREATESTRUCT details{createParam,
                         parentHandle,
                         int(window->place.left),
                         int(window->place.top),
                         int(window->place.width()),
                         int(window->place.height()),
                         style,
                         exStyle,
                         window->text,
                         windowClass->lpszClassName,
                         id};
    // When creation is refused, the window gets WM_NCDESTROY but no WM_DESTROY, and children that
    // its handlers have already made are ended too. If a handler has destroyed the window itself,
    // nothing is left to do.
    if (!build(window, details)) {
        if (IsWindow(handle)) {
            SendMessage(handle, WM_NCDESTROY);
            while (!window->children.empty())
                end(WindowPointer(window->children.front()));
            forget(*window);
        }
        return nullptr;
    }
    // Maximizing wins if both states are requested. Showing sends messages as well, so the window
    // may be gone afterwards and null is returned.
    if (style & WS_VISIBLE)
        ShowWindow(handle, style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED : style & WS_MINIMIZE ? SW_SHOWMINIMIZED : SW_SHOW);
    return IsWindow(handle) ? handle : nullptr;
}

bool DestroyWindow(HWND handle) {
    WindowPointer window = findWindow(handle);
    if (!window || window->destroying) return false;
    // Owned windows are destroyed first. Each may destroy others, so the search begins anew every time.
    for (bool again = true; again;) {
        again = false;
        // Walks through a copy, since destroying a window changes the list of top-levels.
        for (const WindowPointer& each : std::vector(WindowTree::instance().topLevels))
            if (each->owner == window.get() && !each->destroying) {
                DestroyWindow(each->handle);
                again = true;
                break;
            }
    }
    // Handlers of the owned windows, and then hiding and the loss of the focus, may destroy this
    // window or begin to. Each check stops here in that case, so that end() doesn't run twice; the
    // result is still true.
    if (!IsWindow(handle)) return true;
    if (window->visible()) hideForDestruction(*window);
    if (!IsWindow(handle) || window->destroying) return true;
    Focus::instance().leave(*window);
    if (!IsWindow(handle) || window->destroying) return true;
    end(window);
    return true;
}
