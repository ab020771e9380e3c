// The pixel buffer of a top-level window, which exists as long as the window. All windows inside of it draw into this
// buffer, and the host copies the changed parts. Any thread may draw and mark changes; only the main thread resizes and
// presents it.
#pragma once

#include <array>
#include <mutex>

#include "platform/graphics/pixels.h"
#include "platform/graphics/region.h"
#include "platform/windows/host.h"

class Surface {
public:
    explicit Surface(HWND window);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    // 32 bits, top row first. The memory grows in steps, so it may be larger than the window. It is replaced when the
    // window outgrows it.
    Pixels pixels() const;
    SIZE size() const { return extent; }
    bool resize(SIZE size); // keeps the content; true: the memory was replaced

    void touch(const RECT& drawn);
    // Copies pixels into `target` from an area that lies (dx, dy) before it.
    void move(const Region& target, int dx, int dy);
    bool present(); // false: there were no changes
    bool dirty() const;
    HostBuffer buffer() const;

    void makeHostSurface(const HostSurfaceOptions& options);
    // Shows the window when its first paint messages were handled, so that it never appears empty.
    void showSoon(bool activate);
    void showNow(); // if it is waiting to be shown
    void hide();
    bool shown() const { return onScreen; }
    bool hasHostSurface() const { return onHost; }
    void removeHostSurface(); // contexts that still exist continue to draw into memory without being displayed

    const std::shared_ptr<std::recursive_mutex>& lock() const { return drawing; }

private:
    const HWND window;
    const std::shared_ptr<std::recursive_mutex> drawing = std::make_shared<std::recursive_mutex>();
    Pixels memory;
    SIZE extent;
    bool onHost = false, onScreen = false;
    enum class Waiting { No, Yes, ToActivate } waiting = Waiting::No;

    // A short list of rectangles; if there are too many, they are merged into one.
    mutable std::mutex changesLock;
    std::array<RECT, 16> changes;
    size_t changeCount = 0;
};
