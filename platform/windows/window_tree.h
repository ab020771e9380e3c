// All windows of the process and where they lie. The main thread changes the tree with its lock held, and no window
// procedure ever runs under that lock; other threads hold it while they find out where they may draw.
#pragma once

#include <functional>
#include <mutex>

#include "platform/base/handle_table.h"
#include "platform/windows/window_object.h"

class WindowTree {
public:
    static WindowTree& instance();

    std::recursive_mutex lock;
    std::vector<WindowPointer> topLevels; // from the top of the pile downwards

    WindowPointer find(HWND handle) const { return handle ? handles.find(handle) : nullptr; }
    HWND add(const WindowPointer& window);
    void remove(Window& window); // from its siblings and from the table

    std::vector<WindowPointer>& siblings(const Window& window);
    void unlink(const Window& window); // from its siblings only
    void link(const WindowPointer& window);
    // insertAfter as SetWindowPos takes it. Top-most windows stay above the others.
    bool restack(const Window& window, HWND insertAfter); // true: the order has changed

    static Window& topLevel(Window& window);
    static bool isAncestor(const Window& ancestor, const Window& window); // also of itself
    static bool shown(const Window& window);                              // it and all its parents

    // Offsets of the window's own corner and of its client area.
    static POINT cornerOnSurface(const Window& window);
    static POINT clientOnSurface(const Window& window);
    static POINT cornerOnScreen(const Window& window);
    static POINT clientOnScreen(const Window& window);

    // What of the window can be seen, on its surface. The children cover it only when it has WS_CLIPCHILDREN.
    enum class Part { Client, Whole };
    static Region visibleRegion(const Window& window, Part part, bool clipChildren);

    // The children that are to be drawn over, and the siblings that hide a window.
    static void forEachBelow(Window& window, const std::function<void(Window&)>& each); // it and its descendants

private:
    HandleTable<HWND, Window> handles;
};

inline WindowPointer findWindow(HWND handle) { return WindowTree::instance().find(handle); }
