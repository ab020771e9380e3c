#include "platform/windows/lost_presses.h"

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/window.h"

namespace {
constexpr uint32_t pauseAfterLoss = 2000, pauseAfterKey = 1000; // milliseconds

// Times wrap around, so only their difference tells which comes first.
bool isBefore(uint32_t time, uint32_t other) { return int32_t(time - other) < 0; }

bool isButton(HWND window) { return SendMessage(window, WM_GETDLGCODE) & DLGC_BUTTON; }
} // namespace

void LostPresses::ignoreUntil(uint32_t time) {
    if (!ignoredUntil || isBefore(*ignoredUntil, time)) ignoredUntil = time;
}

void LostPresses::add(uint32_t time) {
    arrowsIgnoredUntil = time + pauseAfterLoss;
    ignoreUntil(arrowsIgnoredUntil);
}

bool LostPresses::ignores(HWND target, Press press, uint32_t time) {
    const ModalLoop* work = RunningWork();
    if (work && (!target || GetTopLevel(target) == work->idleSender)) {
        // The progress window itself must get Escape, and the keys and clicks for its button.
        if (press != Press::Other && (!target || !isButton(target))) add(time);
        return false;
    }
    if (!ignoredUntil) return false;
    const uint32_t end = press == Press::Arrow ? arrowsIgnoredUntil : *ignoredUntil;
    if (press == Press::PlainClick || !isBefore(time, end)) {
        forget();
        return false;
    }
    if (press == Press::MarkingClick) add(time);
    if (press == Press::Key) ignoreUntil(time + pauseAfterKey);
    return true;
}
