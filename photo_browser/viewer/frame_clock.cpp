/*
 * Advances a frame index by elapsed time; the unsigned differences stay right when the tick count
 * wraps.
 */
#include "photo_browser/viewer/frame_clock.h"

#include <algorithm>

namespace {
// After a longer interruption, continues with the current frame instead of catching up.
constexpr uint32_t longestDelay = 1000;
} // namespace

int FrameClock::next() {
    if (current + 1 < GetCount()) return current + 1;
    if (loopsLeft > 0) --loopsLeft;
    return loopsLeft == 0 ? current : 0;
}

bool FrameClock::Tick(uint32_t now) {
    if (!isTiming) shownAt = now;
    isTiming = true;
    const int before = current;
    while (!IsFinished()) {
        // At least 1 ms, since a delay of 0 would let an endless animation loop here forever.
        const auto delay = uint32_t(std::max(delays[size_t(current)], 1));
        if (now - shownAt < delay) break;
        // With a delay of 100, a tick after 130 ms leaves 30 ms counted for the next frame.
        shownAt = now - shownAt > delay + longestDelay ? now : shownAt + delay;
        current = next();
    }
    return current != before;
}

bool FrameClock::Show(int frame) {
    frame = std::clamp(frame, 0, GetCount() - 1);
    isTiming = false;
    if (frame == current) return false;
    current = frame;
    return true;
}

void FrameClock::Rewind() {
    Show(0);
    loopsLeft = loops;
}
