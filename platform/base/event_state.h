// The inner state of Event, shared with MessageQueue, which waits for events and messages together.
#pragma once

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

#include "platform/base/events.h"

class MessageQueue;

struct Event::State {
    std::mutex lock;
    std::condition_variable changed;
    std::vector<MessageQueue*> queues; // of threads that also wait for messages
    bool manual = false, signalled = false;

    bool take() {
        std::lock_guard guard(lock);
        return takeLocked();
    }
    bool takeLocked() {
        bool was = signalled;
        if (!manual) signalled = false;
        return was;
    }
};

// Wakes the queue when the event is signalled, for as long as this object exists.
class EventWaiter {
public:
    EventWaiter(std::shared_ptr<Event::State> event, MessageQueue* queue);
    EventWaiter(EventWaiter&&) = default;
    ~EventWaiter();

private:
    std::shared_ptr<Event::State> event;
    MessageQueue* queue;
};
