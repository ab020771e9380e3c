// Network disks that don't answer: threads that have asked one hang, maybe for good. Who waits for threads looks here.
#pragma once

#include <atomic>

inline std::atomic<int> silentDisks = 0; // how many; platform/shell/volumes.cpp counts them
