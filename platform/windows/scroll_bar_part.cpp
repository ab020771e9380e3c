/*
 * Converts between scroll positions and pixels along a bar, and runs the modal loop that follows a
 * press on it. thumb() and positionAt() are inverse to each other up to rounding, and both take
 * their measures from trackOf(). track() never changes the range itself: it reports steps through
 * the callback, and the owner is expected to update the position, from which the next thumb()
 * follows.
 */
#include "platform/windows/scroll_bar_part.h"

#include <algorithm>

#include "platform/base/message_queue.h"
#include "platform/graphics/scale.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/style.h"

// The last page must still be full: 0 to 99 with a page of 10 ends at 90. A page larger than the
// range gives the minimum, so clamp() always has ordered bounds.
int ScrollRange::last() const { return std::max(minimum, maximum - std::max(page - 1, 0)); }
int ScrollRange::clamp(int wished) const { return std::clamp(wished, minimum, last()); }

namespace {

constexpr int shortestThumb = 24, gap = 2;

struct Track {
    int start, length, thumb;
};
Track trackOf(const ScrollBarPart& part) {
    int start = (part.vertical ? part.place.top : part.place.left) + px(gap);
    int length = std::max(0, int(part.vertical ? part.place.height() : part.place.width()) - 2 * px(gap));
    // In 64 bits, because the number of positions can exceed an int.
    int64_t all = int64_t(part.range.maximum) - part.range.minimum + 1;
    int thumb = part.range.page > 0 ? int(int64_t(length) * part.range.page / std::max<int64_t>(all, 1)) : 0;
    // In a track shorter than the shortest thumb, the lower bound shrinks to the track's length;
    // otherwise it would lie above the upper one.
    return {start, length, std::clamp(thumb, std::min(px(shortestThumb), length), length)};
}

} // namespace

RECT ScrollBarPart::thumb() const {
    // Without this, steps could be 0 in the division below.
    if (!hasThumb()) return {};
    Track track = trackOf(*this);
    int64_t steps = int64_t(range.last()) - range.minimum;
    // Half of the divisor is added to round to the nearest pixel: 100 pixels of room, 90 steps and
    // position 45 give 4545 / 90 = 50.
    int start =
        track.start + int((int64_t(track.length - track.thumb) * (range.position - range.minimum) + steps / 2) / steps);
    return vertical ? RECT{place.left, start, place.right, start + track.thumb}
                    : RECT{start, place.top, start + track.thumb, place.bottom};
}

int ScrollBarPart::positionAt(int thumbStart) const {
    Track track = trackOf(*this);
    int64_t room = track.length - track.thumb, steps = int64_t(range.last()) - range.minimum;
    // The thumb fills the track, so there is no way to divide by.
    if (room <= 0) return range.minimum;
    int64_t way = std::clamp<int64_t>(thumbStart - track.start, 0, room);
    return range.minimum + int((way * steps + room / 2) / room);
}

void ScrollBarPart::draw(HDC dc, bool hot) const { Style::scrollThumb(dc, place, thumb(), vertical, hot); }

void ScrollBarPart::track(HWND window, POINT screen, POINT partOnScreen,
                          const std::function<void(ScrollCode, int)>& tell) {
    auto along = [&](POINT point) {
        return vertical ? point.y - partOnScreen.y + place.top : point.x - partOnScreen.x + place.left;
    };
    RECT bar = thumb();
    if (bar.empty()) return;
    int thumbStart = vertical ? bar.top : bar.left, thumbEnd = vertical ? bar.bottom : bar.right;
    // The grip is the distance from the thumb's start to the pointer; it stays constant while
    // dragging, so the thumb does not jump.
    int at = along(screen), grip = at - thumbStart;
    bool drags = at >= thumbStart && at < thumbEnd;
    int direction = at < thumbStart ? -1 : 1, sent = range.position;
    constexpr uintptr_t repeatTimer = 0x5342;
    constexpr UINT firstWait = 300, laterWait = 50;
    auto page = [&] {
        RECT now = thumb();
        int from = vertical ? now.top : now.left, to = vertical ? now.bottom : now.right;
        // Paging stops once the thumb has reached the pointer, and goes on if the pointer moves
        // further in the same direction.
        if (direction < 0 ? at < from : at >= to) tell(direction < 0 ? SB_PAGEUP : SB_PAGEDOWN, 0);
    };

    SetCapture(window);
    if (!drags) {
        page();
        SetTimer(window, repeatTimer, firstWait);
    }
    // The press may have ended the editing of a name, which has waited for the disk until after the release.
    bool released = GetKeyState(VK_LBUTTON) >= 0;
    ModalLoop loop;
    // Losing the capture to another window ends the loop like a release.
    loop.done = [&] { return released || GetCapture() != window; };
    loop.translate = [&](MSG& message) {
        if (message.message == WM_LBUTTONUP) released = true;
        if (message.message == WM_MOUSEMOVE) {
            at = along(message.pt);
            // Small movements within the same position are not reported again.
            if (drags && positionAt(at - grip) != sent) tell(SB_THUMBTRACK, sent = positionAt(at - grip));
        } else if (message.message == WM_TIMER && message.wParam == repeatTimer && message.hwnd == window) {
            page();
            SetTimer(window, repeatTimer, laterWait);
        } else
            return message.message == WM_LBUTTONUP || (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST);
        return true;
    };
    loop.run();
    KillTimer(window, repeatTimer);
    if (GetCapture() == window) ReleaseCapture();
    if (drags) tell(SB_THUMBPOSITION, sent);
    tell(SB_ENDSCROLL, sent);
}
