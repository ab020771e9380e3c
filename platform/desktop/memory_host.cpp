/*
 * Plays the desktop for the window layer without a real screen. Each top-level is a surface in a
 * map, and a separate list holds their order from bottom to top; both must contain the same
 * numbers. Requests change this state at once, and consequences such as activation or a new place
 * go back through the client. Time and input move on in wait(): pending input comes first, then
 * one step of the script, then a jump of the clock to the next timer, and only then a real wait.
 * The flag for waking is guarded by a lock, the rest is not.
 */
#include "platform/desktop/memory_host.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "platform/base/message_queue.h"
#include "platform/graphics/bitmap.h"
#include "platform/windows/timers.h"

MemoryHost::MemoryHost(HostClient& client)
    : client(client) {}

MemoryHost& memoryHost() {
    static MemoryHost* made = [] {
        // The process owns the host after useHost(), so only a plain pointer is kept here.
        auto host = std::make_unique<MemoryHost>(hostClient());
        MemoryHost* raw = host.get();
        useHost(std::move(host));
        return raw;
    }();
    return *made;
}

// Returns null for a number that isn't known, for example after destroySurface(). The pointer
// stays valid while other surfaces come and go, as entries of a std::map don't move.
MemoryHost::Surface* MemoryHost::find(uint64_t surface) {
    auto found = surfaces.find(surface);
    return found == surfaces.end() ? nullptr : &found->second;
}

const MemoryHost::Surface* MemoryHost::surface(HWND window) const {
    auto found = surfaces.find(surfaceOf(window));
    return found == surfaces.end() ? nullptr : &found->second;
}

uint64_t MemoryHost::surfaceAt(POINT screen) const {
    // Goes from the top down, so the first surface that matches is the one the user would hit. 0
    // means that there is none.
    for (auto each = order.rbegin(); each != order.rend(); ++each) {
        const Surface& surface = surfaces.at(*each);
        if (!surface.visible || surface.state == SurfaceState::Minimized || !surface.place.contains(screen)) continue;
        // The shape is relative to the surface: with its corner at (100, 50), the screen point
        // (110, 60) is tested as (10, 10). An empty shape stands for the whole rectangle.
        POINT inside{screen.x - surface.place.left, screen.y - surface.place.top};
        if (surface.shape.empty() ||
            std::ranges::any_of(surface.shape, [&](const RECT& part) { return part.contains(inside); }))
            return *each;
    }
    return 0;
}

// ---- what windows ask for -----------------------------------------------------------------------------------------

bool MemoryHost::createSurface(uint64_t surface, const HostSurfaceOptions& options) {
    surfaces[surface] = {options, options.place};
    surfaces[surface].title = options.title;
    order.push_back(surface);
    return true;
}

// The number must also leave the order and the two variables, or later lookups would meet a
// surface that no longer exists. The client isn't told of a deactivation here.
void MemoryHost::destroySurface(uint64_t surface) {
    surfaces.erase(surface);
    std::erase(order, surface);
    if (active == surface) active = 0;
    if (pressedOn == surface) pressedOn = 0;
}

void MemoryHost::activate(uint64_t surface) {
    if (keepsOtherInFront) return;
    // Surface 0 means that another program comes to the front. This is set before the comparison
    // below, so it is also right when the active surface doesn't change.
    otherInFront = !surface;
    if (active == surface) return;
    if (active) client.activated(active, false);
    active = surface;
    if (active) client.activated(active, true);
}

void MemoryHost::show(uint64_t surface, bool visible, bool activated) {
    Surface* found = find(surface);
    if (!found) return;
    found->visible = visible;
    if (visible)
        raise(surface, activated && !found->options.noActivate);
    else if (active == surface)
        active = 0; // the window layer activates the next one
}

void MemoryHost::place(uint64_t surface, const RECT& place) {
    // Both places are set: `place` is the current one, and the one in the options is where
    // setState() returns to from a maximized or full screen state.
    if (Surface* found = find(surface)) found->place = found->options.place = place;
}

void MemoryHost::setState(uint64_t surface, SurfaceState state) {
    Surface* found = find(surface);
    if (!found) return;
    found->state = state;
    found->place = state == SurfaceState::Maximized    ? screens.workArea
                   : state == SurfaceState::FullScreen ? screens.screen
                                                       : found->options.place;
    // The client learns the new place, except for a minimized surface, which keeps its normal
    // place without a report.
    if (state != SurfaceState::Minimized) client.placed(surface, found->place);
}

void MemoryHost::setTopMost(uint64_t surface, bool on) {
    if (Surface* found = find(surface)) found->options.topMost = on;
    // Raising sorts the order again, so the changed flag takes effect at once, but without
    // activation.
    raise(surface, false);
}

void MemoryHost::setTitle(uint64_t surface, const std::string& title) {
    if (Surface* found = find(surface)) found->title = title;
}

void MemoryHost::setIcon(uint64_t surface, const HostBuffer& icon) {
    if (Surface* found = find(surface)) found->icon = {icon.width, icon.height};
}

void MemoryHost::setShape(uint64_t surface, std::span<const RECT> shape) {
    if (Surface* found = find(surface)) found->shape.assign(shape.begin(), shape.end());
}

// Surfaces owned by it are raised, too, and topmost ones stay above the others.
void MemoryHost::raise(uint64_t surface, bool activated) {
    // An unknown number must not get into the order, because the code that walks through it
    // expects every number to have a surface.
    if (!find(surface)) return;
    std::erase(order, surface);
    order.push_back(surface);
    // Walks over a copy, as the loop changes the order. If 2 and 3 belong to 1, raising 1 in 1 2 3
    // gives 2 3 1, then 3 1 2 and finally 1 2 3: the owned ones end above it in their old
    // sequence.
    for (uint64_t each : std::vector(order))
        if (find(each)->options.owner == surface) {
            std::erase(order, each);
            order.push_back(each);
        }
    // Moves the topmost surfaces to the end, which is the top, and keeps the sequence within both
    // groups.
    std::ranges::stable_partition(order, [&](uint64_t each) { return !find(each)->options.topMost; });
    // Comes last because it calls the client, which should find the order complete.
    if (activated) activate(surface);
}

void MemoryHost::lower(uint64_t surface) {
    std::erase(order, surface);
    order.insert(order.begin(), surface);
}

void MemoryHost::present(uint64_t surface, std::span<const RECT> dirty) {
    Surface* found = find(surface);
    HostBuffer buffer = client.buffer(surface);
    if (!found || !buffer.pixels || buffer.width <= 0 || buffer.height <= 0) return;
    Pixels& shown = found->shown;
    // After a change of size, the part common to both sizes is kept, since only the dirty
    // rectangles are copied below. On the first call there is nothing to keep.
    if (!shown || shown->width != buffer.width || shown->height != buffer.height) {
        Pixels fresh = createPixels({buffer.width, buffer.height, 32, true});
        for (int y = 0; shown && y < std::min(shown->height, fresh->height); ++y)
            std::memcpy(fresh->row(y), shown->row(y), size_t(std::min(shown->width, fresh->width)) * 4);
        shown = fresh;
    }
    ++found->presented;
    for (const RECT& each : dirty) {
        // Clipping keeps the copy within both pictures, and only clipped pixels are counted: {-10,
        // 0, 20, 10} adds 20 * 10 = 200. Overlapping rectangles count twice.
        RECT part = intersection(each, {0, 0, buffer.width, buffer.height});
        found->presentedPixels += size_t(part.width()) * size_t(part.height());
        // Copies row by row, because rowBytes of the client's buffer needn't be the width times 4.
        for (int y = part.top; y < part.bottom; ++y)
            std::memcpy(shown->row(y) + ptrdiff_t(part.left) * 4,
                        buffer.pixels + buffer.rowBytes * size_t(y) + ptrdiff_t(part.left) * 4,
                        size_t(part.width()) * 4);
    }
}

void MemoryHost::setPointer(POINT screen) {
    pointerPlace = screen;
    pointerEvent(PointerAction::Move, 0, 0, 0);
}

bool MemoryHost::keyDown(int key) {
    if (key == VK_LBUTTON) return buttons & MK_LBUTTON;
    if (key == VK_RBUTTON) return buttons & MK_RBUTTON;
    if (key == VK_MBUTTON) return buttons & MK_MBUTTON;
    // A key that was never pressed has no entry and counts as up; at() alone would throw.
    return keys.contains(key) && keys.at(key);
}

void MemoryHost::setClipboard(std::shared_ptr<HostData> data) {
    // Stored before the client is told, so that it already finds the new data when it asks.
    clipboardData = std::move(data);
    client.clipboardChanged();
}

// A drag in the script: the following steps determine where it goes.
unsigned MemoryHost::dragOut(uint64_t, std::shared_ptr<HostData> data, unsigned allowed, const HostBuffer&,
                             const std::function<bool()>& idle) {
    dragged = std::move(data);
    // Lets wait() call the source's idle function while the script drags. The pointer refers to
    // the caller's object and must be cleared before this call returns.
    dragTick = &idle;
    if (whileDragging) whileDragging();
    dragTick = nullptr;
    // If the source returns false, the drag is cancelled, whatever the script has set as the
    // answer.
    if (idle && !idle()) return DropNone;
    return dropAnswer & allowed;
}

// ---- waiting ------------------------------------------------------------------------------------------------------

void MemoryHost::wake() {
    std::lock_guard guard(wakeLock);
    // The flag remembers a call that comes while nobody is waiting, so the next wait() returns at
    // once.
    wakeAsked = true;
    woken.notify_all();
}

void MemoryHost::wait(int milliseconds) {
    // Called in nested message loops, too, as on a real desktop.
    if (const auto* tick = std::exchange(dragTick, nullptr)) {
        if (*tick) (*tick)();
        dragTick = tick;
    }
    // A wait of 0 only polls: it starts no input or step and leaves the clock alone.
    if (milliseconds == 0) return;
    {
        std::lock_guard guard(wakeLock);
        if (std::exchange(wakeAsked, false)) return;
    }
    if (nextInput()) return;
    // A step that waits, for example in a dialog it opened, doesn't start the next one inside
    // itself. Each step leaves the queue before it runs, so it can add others.
    if (!steps.empty() && !inStep) {
        auto step = std::move(steps.front());
        steps.pop_front();
        inStep = true;
        step();
        inStep = false;
        // The step may have ended a modal loop without any input, so its state must be checked.
        MessageQueue::current().post(nullptr, WM_NULL);
        return;
    }
    // If nothing but a timer is pending, the clock advances to its time.
    if (int timer = Timers::instance().timeUntilNext(); timer >= 0 && (milliseconds < 0 || timer <= milliseconds)) {
        clock += uint64_t(timer);
        return;
    }
    constexpr auto patience = std::chrono::seconds(100);
    std::unique_lock guard(wakeLock);
    auto limit = milliseconds < 0 ? patience : std::chrono::milliseconds(milliseconds);
    // The condition also catches a wake() that came since the check above. Running out of time is
    // normal for a limited wait; an endless one would hang the test, so it aborts with a message.
    if (!woken.wait_for(guard, limit, [&] { return wakeAsked; }) && milliseconds < 0) {
        std::fputs("The program waits for input, and the script brings nothing more.\n", stderr);
        std::abort();
    }
    wakeAsked = false;
}
