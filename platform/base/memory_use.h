// How much memory this process has taken and not given back, in bytes.
#pragma once

#include <cstddef>

#pragma GCC visibility push(default)

size_t memoryInUse();

#pragma GCC visibility pop
