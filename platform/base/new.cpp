// Replaces the global `operator new` of the whole process, so that large vectors and strings use huge pages.
#include <malloc.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstdlib>
#include <new>

#include "platform/base/huge_pages.h"

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // sanitizers bring their own operators

// Keeps freed memory up to this size in the heap. Otherwise, each time thousands of objects are created, their memory
// would have to come from the system again.
[[maybe_unused]] static const bool keepsSmallBlocks =
    mallopt(M_MMAP_THRESHOLD, hugePage) && mallopt(M_TRIM_THRESHOLD, 8 * hugePage);

static void* allocate(size_t size) {
    if (size < hugePage || size > PTRDIFF_MAX) return std::malloc(std::max<size_t>(size, 1));
    const size_t asked = sizeInHugePages(size);
    void* block = std::aligned_alloc(hugePage, asked);
    if (block) madvise(block, asked, MADV_HUGEPAGE);
    return block;
}

void* operator new(size_t size) {
    for (;;) {
        if (void* block = allocate(size)) return block;
        const std::new_handler freeSome = std::get_new_handler();
        if (!freeSome) throw std::bad_alloc();
        freeSome();
    }
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }

#endif
