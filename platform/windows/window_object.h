// The data of one window.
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
    // Atomic, since other threads read them to find out whether they may draw.
    std::atomic<DWORD> style = 0, exStyle = 0;
    uintptr_t id = 0;
    intptr_t userData = 0, messageResult = 0;
    std::string text;
    HFONT font = nullptr;
    HICON icon = nullptr;
    std::map<std::string, void*, std::less<>> properties;

    // Parents own their children; pointers to parents and owners don't own anything. Children are ordered from top to
    // bottom.
    Window* parent = nullptr; // only for children
    Window* owner = nullptr;  // only for top-levels
    HWND ownerPart = nullptr; // the window in the owner for which this one was created; may have been destroyed
    std::vector<std::shared_ptr<Window>> children;

    RECT place;  // for children: relative to the parent's client area; for top-levels: on the screen
    RECT client; // relative to the window's upper left corner
    std::unique_ptr<Region> shape;
    std::shared_ptr<Surface> surface; // only for top-levels

    // The area that needs painting, in client coordinates. The frame is always painted as a whole.
    Region invalid;
    bool eraseWanted = false, frameInvalid = false, redrawOff = false;

    struct ScrollBar {
        int minimum = 0, maximum = 100, page = 0, position = 0, trackPosition = 0;
        bool enabled = true;
    };
    ScrollBar horizontal, vertical;

    // Only for top-levels.
    RECT normalPlace; // the place when the window is neither minimized nor maximized
    bool fullScreen = false, wasZoomed = false, noActivate = false;
    bool isComing = false; // shown with the keys, but the desktop hasn't reported yet that it is in front
    HWND lastFocus = nullptr;

    bool created = false, destroying = false;

    bool visible() const { return style & WS_VISIBLE; }
    bool enabled() const { return !(style & WS_DISABLED); }
    SIZE size() const { return {place.width(), place.height()}; }
};
using WindowPointer = std::shared_ptr<Window>;
