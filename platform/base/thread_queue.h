// Creates and removes the message queue of a thread.
#pragma once

#include <memory>

#include "platform/base/thread.h"

class MessageQueue;

struct OwnQueue {
    static std::shared_ptr<MessageQueue> make();            // called before the thread is started
    static void adopt(std::shared_ptr<MessageQueue> queue); // the first call on the new thread
    static void end();                                      // the last call on that thread
};
