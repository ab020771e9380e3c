// Copies what was drawn to the screen: when a message loop has no input and no paint messages left, and immediately
// after drawing outside of a paint message. If that happens very often, it presents only every few milliseconds.
#pragma once

#include <atomic>

#include "platform/base/message_queue.h"

class Presenter : public MessageSource {
public:
    static Presenter& instance();

    void drawn();      // after drawing outside of a paint message; may be called from any thread
    void painted();    // after a paint message, which others may follow
    void presentAll(); // on the main thread only
    void showAll();    // also shows windows that were waiting for their first paint

    // It never produces a message: being asked means that there are no others.
    bool next(const MessageFilter&, bool, MSG&) override {
        showAll();
        return false;
    }
    int timeUntilNext() override { return waitForever; }

private:
    std::atomic<bool> asked = false; // set by other threads
    uint64_t since = 0, paintingSince = 0;
    int presented = 0;
};
