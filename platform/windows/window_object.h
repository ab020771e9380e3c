// What the layer knows of one window.
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/region.h"
#include "platform/windows/window.h"

class Surface;

struct WindowClass : WNDCLASS {};

struct Window {
    HWND handle = nullptr;
    std::shared_ptr<const WindowClass> windowClass;
    WNDPROC procedure = nullptr;
    std::atomic<DWORD> style = 0, exStyle = 0; // other threads ask whether they may draw
    uintptr_t id = 0;
    intptr_t userData = 0, messageResult = 0;
    std::string text;
    HFONT font = nullptr;
    HICON icon = nullptr;
    std::map<std::string, void*, std::less<>> properties;

    // The tree holds its windows from above; the way up is borrowed. Children lie from the top of the pile downwards.
    Window* parent = nullptr; // of a child
    Window* owner = nullptr;  // of a top-level
    std::vector<std::shared_ptr<Window>> children;

    RECT place;  // of a child: in its parent's client area; of a top-level: on the screen
    RECT client; // relative to the window's own corner
    std::unique_ptr<Region> shape;
    std::shared_ptr<Surface> surface; // of a top-level

    // What needs painting, in client coordinates. The frame is painted as a whole.
    Region invalid;
    bool eraseWanted = false, frameInvalid = false, redrawOff = false;

    struct ScrollBar {
        int minimum = 0, maximum = 100, page = 0, position = 0, trackPosition = 0;
        bool enabled = true;
    };
    ScrollBar horizontal, vertical;

    // Top-levels only.
    RECT normalPlace; // where it goes when it is restored
    bool fullScreen = false, wasZoomed = false, noActivate = false;
    HWND lastFocus = nullptr;

    bool created = false, destroying = false;

    bool visible() const { return style & WS_VISIBLE; }
    bool enabled() const { return !(style & WS_DISABLED); }
    SIZE size() const { return {place.width(), place.height()}; }
};
using WindowPointer = std::shared_ptr<Window>;
