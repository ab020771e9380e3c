/*
 * Decides when the surfaces of the top-level windows are copied to the screen. painted() and
 * drawn() may be called far more often than the screen needs, so both hold back presentAll() by
 * the shared times since and paintingSince. showAll() ends a series of paint messages, and the
 * next painted() starts another.
 */
#include "platform/windows/presenter.h"

#include <algorithm>
#include <ranges>

#include "platform/base/time.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/surface.h"
#include "platform/windows/window_tree.h"

Presenter& Presenter::instance() {
    static Presenter presenter;
    return presenter;
}

namespace {
constexpr uint64_t interval = 16;
}

void Presenter::painted() {
    if (!isMainThread()) return;
    constexpr uint64_t patience = 100; // milliseconds after which a window is shown even if it never stops painting
    uint64_t now = GetTickCount64();
    if (paintingSince == 0) paintingSince = now;
    // For a series that began at 1000, a call at 1016 can present what is there so far, and one at
    // 1100 shows all windows.
    if (now - paintingSince >= patience)
        showAll();
    else if (now - std::max(since, paintingSince) >= interval)
        drawn();
}

void Presenter::drawn() {
    if (!isMainThread()) {
        if (!asked.exchange(true))
            windowQueue().postCall([this] {
                // Cleared before presenting, so that a thread that draws during presentAll() posts
                // another call.
                asked = false;
                presentAll();
            });
        return;
    }
    constexpr int burst = 4;
    uint64_t now = GetTickCount64();
    if (now - since >= interval) {
        since = now;
        presented = 0;
    }
    // The first four calls within 16 ms present at once. A fifth leaves its drawing to a later
    // presentAll().
    if (presented++ < burst) presentAll();
}

void Presenter::presentAll() {
    for (const WindowPointer& window : WindowTree::instance().topLevels)
        if (window->surface && window->visible()) window->surface->present();
}

void Presenter::showAll() {
    paintingSince = 0;
    // A copy, so the loop stays valid even if showing a window reorders the list.
    const std::vector<WindowPointer> pile = WindowTree::instance().topLevels;
    // From bottom to top, since each new window is shown above the others.
    for (const WindowPointer& window : std::views::reverse(pile))
        if (window->surface) window->surface->showNow();
    presentAll();
}
