// Connects the windows with the main thread's message queue and the host.
#pragma once

#include "platform/base/message_queue.h"
#include "platform/windows/host.h"

// The queue of the thread that created the first window. All windows belong to that thread.
MessageQueue& windowQueue();
void openDesktop();     // called before the first window is created; later calls do nothing
uint64_t windowClock(); // in milliseconds; hosts in memory have their own clock
