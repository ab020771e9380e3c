// All windows of the process and their positions. The main thread changes the tree while holding its lock, and never
// calls a window procedure under that lock. Other threads hold the lock while they determine where they may draw.
#pragma once

#include <functional>
#include <mutex>

#include "platform/base/handle_table.h"
#include "platform/windows/window_object.h"

class WindowTree {
public:
    static WindowTree& instance();

    std::recursive_mutex lock;
    std::vector<WindowPointer> topLevels; // ordered from top to bottom

    WindowPointer find(HWND handle) const { return handle ? handles.find(handle) : nullptr; }
    HWND add(const WindowPointer& window);
    void remove(Window& window); // from its siblings and from the table of handles

    std::vector<WindowPointer>& siblings(const Window& window);
    void unlink(const Window& window); // from its siblings only
    void link(const WindowPointer& window);
    // insertAfter has the meaning of SetWindowPos(). Topmost windows stay above the others.
    bool restack(const Window& window, HWND insertAfter); // true: the order has changed

    static Window& topLevel(Window& window);
    static bool isAncestor(const Window& ancestor, const Window& window); // also true if both are the same
    static bool shown(const Window& window);                              // whether it and all its parents are visible

    // Positions of the window's corner and of its client area on the surface.
    static POINT cornerOnSurface(const Window& window);
    static POINT clientOnSurface(const Window& window);
    static POINT cornerOnScreen(const Window& window);
    static POINT clientOnScreen(const Window& window);

    // The visible part of the window, in coordinates of its surface. Children are excluded only if the window has
    // WS_CLIPCHILDREN.
    enum class Part { Client, Whole };
    static Region visibleRegion(const Window& window, Part part, bool clipChildren);

    // Calls the function for the window and its descendants.
    static void forEachBelow(Window& window, const std::function<void(Window&)>& each);

private:
    HandleTable<HWND, Window> handles;
};

struct HostScreen screenOf(Window& window); // the screen that shows most of its top-level window

inline WindowPointer findWindow(HWND handle) { return WindowTree::instance().find(handle); }
