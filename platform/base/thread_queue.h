// How a thread gets its queue.
#pragma once

#include <memory>

#include "platform/base/thread.h"

class MessageQueue;

struct OwnQueue {
    static std::shared_ptr<MessageQueue> make();            // of a thread that is about to start
    static void adopt(std::shared_ptr<MessageQueue> queue); // by that thread, first of all
    static void end();                                      // by that thread, last of all
};
