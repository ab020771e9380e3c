#include "platform/base/memory_use.h"

#include <malloc.h>

size_t memoryInUse() {
    const auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
}
