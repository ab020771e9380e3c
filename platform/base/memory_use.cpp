/*
 * malloc() counts the large blocks that it maps separately in hblkhd and not in uordblks, hence
 * the sum.
 */
#include "platform/base/memory_use.h"

#include <malloc.h>
#include <unistd.h>

size_t memoryInUse() {
    const auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

size_t machineMemory() { return size_t(sysconf(_SC_PHYS_PAGES)) * size_t(sysconf(_SC_PAGESIZE)); }
