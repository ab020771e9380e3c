// Sizes of memory, in bytes.
#pragma once

#include <cstddef>

#pragma GCC visibility push(default)

size_t memoryInUse();   // allocated by this process and not freed yet
size_t machineMemory(); // installed in this machine

#pragma GCC visibility pop
