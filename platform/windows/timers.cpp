/*
 * Keeps all timers in one list and produces a WM_TIMER message when next() finds one that is due.
 * timeUntilNext() tells how long a wait may last. Setting a timer again with the same window and
 * id replaces it and restarts its period.
 */
#include "platform/windows/timers.h"

#include <algorithm>

#include "platform/windows/desktop_link.h"
#include "platform/windows/window.h"

Timers& Timers::instance() {
    static Timers timers;
    return timers;
}

uintptr_t Timers::set(HWND window, uintptr_t id, UINT milliseconds) {
    if (window && !IsWindow(window)) return 0;
    auto found =
        std::ranges::find_if(timers, [&](const Timer& each) { return each.window == window && each.id == id; });
    if (!window && found == timers.end()) id = ++lastId;
    uint64_t period = std::max<UINT>(milliseconds, 10); // a shorter period would leave no time for other messages
    Timer timer{window, id, period, windowClock() + period};
    if (found != timers.end())
        *found = timer;
    else
        timers.push_back(timer);
    // 0 means failure, so a window's timer with the id 0 returns 1, although it is stored and
    // killed as 0.
    return window ? std::max<uintptr_t>(id, 1) : id;
}

bool Timers::kill(HWND window, uintptr_t id) {
    return std::erase_if(timers, [&](const Timer& each) { return each.window == window && each.id == id; }) > 0;
}

void Timers::forget(HWND window) {
    std::erase_if(timers, [&](const Timer& each) { return each.window == window; });
}

bool Timers::next(const MessageFilter& filter, bool remove, MSG& message) {
    uint64_t now = windowClock();
    Timer* first = nullptr;
    // The timer that has been due longest wins, so one with a short period can't hold up the
    // others.
    for (Timer& each : timers)
        if (each.due <= now && (!first || each.due < first->due) && filter.matches({each.window, WM_TIMER}))
            first = &each;
    if (!first) return false;
    message = {first->window, WM_TIMER, first->id, 0, uint32_t(now)};
    // Counted from now: a timer of 10 ms that was due at 100 and is fetched at 135 comes next at
    // 145.
    if (remove) first->due = now + first->period;
    return true;
}

int Timers::timeUntilNext() {
    if (timers.empty()) return waitForever;
    uint64_t first = std::ranges::min(timers, {}, &Timer::due).due, now = windowClock();
    return first <= now ? 0 : int(std::min<uint64_t>(first - now, 0x7FFFFFFF));
}

uintptr_t SetTimer(HWND window, uintptr_t id, UINT milliseconds) {
    return Timers::instance().set(window, id, milliseconds);
}
bool KillTimer(HWND window, uintptr_t id) { return Timers::instance().kill(window, id); }
