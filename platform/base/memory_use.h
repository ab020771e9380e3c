// Memory in bytes.
#pragma once

#include <cstddef>

#pragma GCC visibility push(default)

size_t memoryInUse();   // that this process has taken and not given back
size_t machineMemory(); // that the machine has

#pragma GCC visibility pop
