// The tie between the windows, the main thread's queue and the host.
#pragma once

#include "platform/base/message_queue.h"
#include "platform/windows/host.h"

// The queue of the thread that owns the windows: the one that made the first.
MessageQueue& windowQueue();
void openDesktop();     // before the first window; does nothing later
uint64_t windowClock(); // milliseconds; a host in memory has a clock of its own
