// Brings what was drawn to the screen: when a loop has no input and no paints left, and at once after a drawing outside
// of them, unless there are so many that only every few milliseconds is worth it.
#pragma once

#include <atomic>

#include "platform/base/message_queue.h"

class Presenter : public MessageSource {
public:
    static Presenter& instance();

    void drawn();      // outside of a paint; any thread
    void painted();    // by a paint that others may follow
    void presentAll(); // main thread
    void showAll();    // with the windows that waited for their first picture

    // No message comes from here; being asked means that the loop has run dry.
    bool next(const MessageFilter&, bool, MSG&) override {
        showAll();
        return false;
    }
    int timeUntilNext() override { return waitForever; }

private:
    std::atomic<bool> asked = false; // by another thread
    uint64_t since = 0, paintingSince = 0;
    int presented = 0;
};
