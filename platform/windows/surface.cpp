/*
 * Holds the pixels of a window, gathers the rectangles that changed, and passes them to the host.
 * Drawing goes into the memory from pixels() and is reported with touch(); present() later takes
 * the whole list and hands it on. `drawing` is locked while the memory is replaced, moved or
 * presented, and `changesLock` protects only the list. Where both are held, as in move(),
 * `drawing` comes first. A window appears in two stages: showSoon() notes the wish, and showNow()
 * carries it out.
 */
#include "platform/windows/surface.h"

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

#include "platform/geometry/plane.h"
#include "platform/graphics/bitmap.h"
#include "platform/windows/window.h"

namespace {

// Growing in steps means that a window dragged larger replaces its memory only now and then: a
// length of 257 gives 512, and 256 stays 256.
constexpr int step = 256;
// At least one step, since tooltips initially have no size.
int inSteps(int length) { return std::max(1, (length + step - 1) / step * step); }

} // namespace

Surface::Surface(HWND window)
    : window(window) {}

Surface::~Surface() { removeHostSurface(); }

void Surface::removeHostSurface() {
    onScreen = false;
    // std::exchange() clears the flag, so the destructor does nothing more if the surface was
    // removed before.
    if (std::exchange(onHost, false)) host().destroySurface(uint64_t(window));
}

Pixels Surface::pixels() const {
    std::lock_guard guard(*drawing);
    return memory;
}

bool Surface::resize(SIZE size) {
    std::lock_guard guard(*drawing);
    extent = {std::max<LONG>(0, size.cx), std::max<LONG>(0, size.cy)};
    if (memory && extent.cx <= memory->width && extent.cy <= memory->height) return false;
    // Neither side ever shrinks. If the memory is 512 by 512 and the window becomes 600 by 300,
    // the new shape is 768 by 512.
    PixelShape shape{inSteps(std::max<int>(extent.cx, memory ? memory->width : 0)),
                     inSteps(std::max<int>(extent.cy, memory ? memory->height : 0)), 32, true};
    Pixels larger = createPixels(shape);
    if (!larger) { // there isn't enough memory for such a large window, so only a part of it is displayed
        extent =
            memory ? SIZE{std::min<LONG>(extent.cx, memory->width), std::min<LONG>(extent.cy, memory->height)} : SIZE{};
        return false;
    }
    // Hidden windows are repainted completely when they appear.
    for (int y = 0; onScreen && memory && y < memory->height; ++y)
        std::memcpy(larger->row(y), memory->row(y), size_t(memory->width) * 4);
    memory = std::move(larger);
    return true;
}

void Surface::touch(const RECT& drawn) {
    RECT part = intersection(drawn, {0, 0, extent.cx, extent.cy});
    if (part.empty()) return;
    std::lock_guard guard(changesLock);
    for (size_t i = 0; i < changeCount; ++i) {
        if (holds(changes[i], part)) return;
        // The last entry fills the gap, and i-- makes the loop examine it too. At i = 0 the
        // unsigned index wraps around and ++i brings it back to 0.
        if (holds(part, changes[i])) changes[i--] = changes[--changeCount];
    }
    if (changeCount == changes.size()) {
        for (size_t i = 1; i < changeCount; ++i)
            changes[0] = boxAround(changes[0], changes[i]);
        changes[0] = boxAround(changes[0], part);
        changeCount = 1;
        return;
    }
    changes[changeCount++] = part;
}

void Surface::move(const Region& target, int dx, int dy) {
    std::lock_guard guard(*drawing);
    if (!memory || (dx == 0 && dy == 0)) return;
    std::vector<RECT> parts(target.rects().begin(), target.rects().end());
    // Sorted so that no part is overwritten before it was read.
    std::ranges::sort(parts, [&](const RECT& a, const RECT& b) {
        // When the pixels move down, each row is read from above, so the lowest parts go first.
        // Parts with the same top are ordered by dx in the same way.
        if (a.top != b.top) return dy > 0 ? a.top > b.top : a.top < b.top;
        return dx > 0 ? a.left > b.left : a.left < b.left;
    });
    RECT all{0, 0, memory->width, memory->height};
    for (const RECT& part : parts) {
        // Both the target and its source must lie within the memory. With dx = 20, `to` starts at
        // column 20 or later, so `to.left - dx` can't be negative.
        RECT to = intersection(part, intersection(all, {dx, dy, all.right + dx, all.bottom + dy}));
        for (int i = 0; i < to.height(); ++i) {
            int y = dy > 0 ? to.bottom - 1 - i : to.top + i;
            // With dy = 0 the source and the target can overlap within one row, which memmove()
            // allows and memcpy() doesn't.
            std::memmove(memory->row(y) + ptrdiff_t(to.left) * 4, memory->row(y - dy) + ptrdiff_t(to.left - dx) * 4,
                         size_t(to.width()) * 4);
        }
        touch(to);
    }
}

bool Surface::dirty() const {
    std::lock_guard guard(changesLock);
    return changeCount > 0;
}

bool Surface::present() {
    std::array<RECT, 16> taken;
    size_t count;
    {
        std::lock_guard guard(changesLock);
        taken = changes;
        count = std::exchange(changeCount, 0);
    }
    // The list is already emptied here, so changes of a hidden window are dropped. showNow() makes
    // up for it by marking the whole window.
    if (count == 0 || !onScreen) return false;
    std::lock_guard guard(*drawing); // locked, so that the host copies no unfinished drawing
    RECT now{0, 0, extent.cx, extent.cy};
    // The clipped parts are written back into the same array. `kept` never exceeds `i`, so no
    // entry is overwritten before it was read.
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i)
        if (RECT part = intersection(taken[i], now); !part.empty()) taken[kept++] = part;
    if (kept > 0) host().present(uint64_t(window), std::span(taken).first(kept));
    return true;
}

HostBuffer Surface::buffer() const {
    std::lock_guard guard(*drawing);
    if (!memory) return {};
    // The memory can be wider than the window, so rows lie rowBytes apart, not four times the
    // given width.
    return {memory->row(0), memory->rowBytes, extent.cx, extent.cy};
}

void Surface::showSoon(bool activate) {
    if (onHost && !onScreen) waiting = activate ? Waiting::ToActivate : Waiting::Yes;
}

void Surface::showNow() {
    Waiting how = std::exchange(waiting, Waiting::No);
    if (how == Waiting::No) return;
    onScreen = true;
    // Focus::activate() doesn't tell the host while the window is waiting.
    host().show(uint64_t(window), true, how == Waiting::ToActivate || GetForegroundWindow() == window);
    touch({0, 0, extent.cx, extent.cy});
}

void Surface::hide() {
    // This also cancels a showSoon() that wasn't carried out yet.
    waiting = Waiting::No;
    if (std::exchange(onScreen, false)) host().show(uint64_t(window), false, false);
}

void Surface::makeHostSurface(const HostSurfaceOptions& options) {
    onHost = host().createSurface(uint64_t(window), options);
}
