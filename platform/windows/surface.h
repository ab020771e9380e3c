// The lasting picture of a top-level window. Everything in the window draws into it, and the host copies from it what
// has changed. Any thread may draw and mark; the main thread resizes and presents.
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

    // 32 bits, the top row first. Memory is made in steps, so it may be larger than the window, and it changes when the
    // window outgrows it.
    Pixels pixels() const;
    SIZE size() const { return extent; }
    bool resize(SIZE size); // keeps the picture; true: the memory is another one now

    void touch(const RECT& drawn);
    void move(const Region& target, int dx, int dy); // pixels that come from there minus the distance
    bool present();                                  // false: nothing has changed
    bool dirty() const;
    HostBuffer buffer() const;

    void makeHostSurface(const HostSurfaceOptions& options);
    // A window appears with its first picture, so showing waits until its paints are done.
    void showSoon(bool activate);
    void showNow(); // if it waits
    void hide();
    bool shown() const { return onScreen; }
    bool hasHostSurface() const { return onHost; }
    void removeHostSurface(); // contexts that are still about draw on into nowhere

    const std::shared_ptr<std::recursive_mutex>& lock() const { return drawing; }

private:
    const HWND window;
    const std::shared_ptr<std::recursive_mutex> drawing = std::make_shared<std::recursive_mutex>();
    Pixels memory;
    SIZE extent;
    bool onHost = false, onScreen = false;
    enum class Waiting { No, Yes, ToActivate } waiting = Waiting::No;

    // Few enough to be looked through; when there are more, one box takes them all.
    mutable std::mutex changesLock;
    std::array<RECT, 16> changes;
    size_t changeCount = 0;
};
