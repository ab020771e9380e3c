// Network disks that don't answer: a thread that accesses one may hang for good. Code that joins threads checks this
// count, so that it doesn't wait for such a thread.
#pragma once

#include <atomic>

inline std::atomic<int> silentDisks = 0; // the number of such disks; platform/shell/volumes.cpp updates it
