// Memory blocks behind handles: they may move when they grow, can be handed over to the clipboard or to streams, and
// know their exact size. A freed handle finds nothing. All functions may be called from any thread.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

constexpr UINT GMEM_FIXED = 0; // even for fixed blocks, only GlobalLock() gives the address
constexpr UINT GMEM_MOVEABLE = 0x2;
constexpr UINT GMEM_ZEROINIT = 0x40;
constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

HGLOBAL GlobalAlloc(UINT flags, size_t size); // null if there is no memory
// Keeps the content and the handle. Returns null and leaves the block unchanged if there is no memory, or if the block
// is locked and can't grow in place.
HGLOBAL GlobalReAlloc(HGLOBAL block, size_t size, UINT flags);
void* GlobalLock(HGLOBAL block);   // null for a freed handle; blocks of size 0 have an address, too
bool GlobalUnlock(HGLOBAL block);  // true if the block is still locked by others
HGLOBAL GlobalFree(HGLOBAL block); // null if it was freed, otherwise the same handle
size_t GlobalSize(HGLOBAL block);

// Returns free heap memory to the system. This takes milliseconds, so call it when the program is idle.
void releaseFreeMemory();
// Makes all threads share a few heaps. By default, each thread keeps a heap of its own that never shrinks, so a program
// with many workers would grow all day. Call it before the first thread is started.
void shareFreeMemory();

#pragma GCC visibility pop

// Locks a block for a scope.
template <typename T = uint8_t>
class BlockLock {
public:
    explicit BlockLock(HGLOBAL block)
        : held(block)
        , start(static_cast<T*>(GlobalLock(block))) {}
    ~BlockLock() {
        if (start) GlobalUnlock(held);
    }
    BlockLock(const BlockLock&) = delete;
    BlockLock& operator=(const BlockLock&) = delete;
    T* get() const { return start; }
    T* operator->() const { return start; }
    explicit operator bool() const { return start; }
    size_t size() const { return GlobalSize(held); } // in bytes

private:
    HGLOBAL held;
    T* start;
};
