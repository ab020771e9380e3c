/*
 * A handle table leads from a handle to a malloc() block, so a block can move when it grows while
 * its handle stays. The functions look up the handle first and then hold the block's own mutex
 * while they use its address, size and lock count. As long as that count is above 0, the address
 * doesn't change.
 */
#include "platform/base/memory_block.h"

#include <malloc.h>

#include <cstdlib>
#include <cstring>

#include "platform/base/handle_table.h"

namespace {
// Much more than any picture or text needs: larger sizes come from damaged numbers.
constexpr size_t largestBlock = size_t(1) << 36;

struct Block {
    ~Block() { std::free(start); }
    std::mutex lock;
    void* start = nullptr;
    size_t size = 0;
    int locks = 0;
};

HandleTable<HGLOBAL, Block>& blocks() {
    // Never destroyed: other static objects may still free their blocks later.
    static auto* table = new HandleTable<HGLOBAL, Block>;
    return *table;
}
} // namespace

HGLOBAL GlobalAlloc(UINT flags, size_t size) {
    if (size > largestBlock) return nullptr;
    auto block = std::make_shared<Block>();
    // malloc(0) may return null, which would look like a lack of memory. An empty block therefore
    // gets one byte, while its size stays 0.
    size_t room = size ? size : 1;
    block->start = flags & GMEM_ZEROINIT ? std::calloc(room, 1) : std::malloc(room);
    if (!block->start) return nullptr;
    block->size = size;
    return blocks().add(std::move(block));
}

HGLOBAL GlobalReAlloc(HGLOBAL handle, size_t size, UINT flags) {
    auto block = blocks().find(handle);
    if (!block || size > largestBlock) return nullptr;
    std::lock_guard guard(block->lock);
    if (block->locks > 0 && size > block->size) return nullptr; // the block must not move while its address is in use
    // A locked block that shrinks keeps its whole allocation, and just the recorded size falls.
    if (block->locks == 0) {
        void* moved = std::realloc(block->start, size ? size : 1);
        if (!moved) return nullptr;
        block->start = moved;
    }
    // Clears the added bytes alone: growth from 5 to 8 zeroes bytes 5 to 7, even if they still
    // hold content from before the block shrank.
    if (flags & GMEM_ZEROINIT && size > block->size)
        std::memset(static_cast<char*>(block->start) + block->size, 0, size - block->size);
    block->size = size;
    return handle;
}

void* GlobalLock(HGLOBAL handle) {
    auto block = blocks().find(handle);
    if (!block) return nullptr;
    std::lock_guard guard(block->lock);
    ++block->locks;
    return block->start;
}

bool GlobalUnlock(HGLOBAL handle) {
    auto block = blocks().find(handle);
    if (!block) return false;
    std::lock_guard guard(block->lock);
    // A surplus unlock leaves the count at 0, so it can't cancel a later lock.
    if (block->locks > 0) --block->locks;
    return block->locks > 0;
}

HGLOBAL GlobalFree(HGLOBAL handle) { return blocks().remove(handle) ? nullptr : handle; }

size_t GlobalSize(HGLOBAL handle) {
    auto block = blocks().find(handle);
    if (!block) return 0;
    std::lock_guard guard(block->lock);
    return block->size;
}

void releaseFreeMemory() { malloc_trim(0); }

void shareFreeMemory() { mallopt(M_ARENA_MAX, 4); }
