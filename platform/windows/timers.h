// Timers of windows. WM_TIMER is produced when there are no other messages. Missed ticks aren't repeated.
#pragma once

#include <vector>

#include "platform/base/message_queue.h"

class Timers : public MessageSource {
public:
    static Timers& instance();

    // A timer without a window gets a new id, which is returned.
    uintptr_t set(HWND window, uintptr_t id, UINT milliseconds);
    bool kill(HWND window, uintptr_t id);
    void forget(HWND window);

    bool next(const MessageFilter& filter, bool remove, MSG& message) override;
    int timeUntilNext() override;

private:
    struct Timer {
        HWND window;
        uintptr_t id;
        uint64_t period, due;
    };
    std::vector<Timer> timers;
    uintptr_t lastId = 0x7F00;
};
