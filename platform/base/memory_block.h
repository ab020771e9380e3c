// Memory as handles: blocks that move when they grow, change owner with clipboard and streams, and know their exact
// size. A freed handle finds nothing. Callable from any thread.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

constexpr UINT GMEM_FIXED = 0; // an address only comes from GlobalLock here, also for fixed blocks
constexpr UINT GMEM_MOVEABLE = 0x2;
constexpr UINT GMEM_ZEROINIT = 0x40;
constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

HGLOBAL GlobalAlloc(UINT flags, size_t size); // null when there is no memory
// Keeps the content and the handle. Null, with the old block untouched, when it is locked and can't grow in place or
// there is no memory.
HGLOBAL GlobalReAlloc(HGLOBAL block, size_t size, UINT flags);
void* GlobalLock(HGLOBAL block);   // null for a freed handle; a block of size 0 has an address as well
bool GlobalUnlock(HGLOBAL block);  // true while other locks remain
HGLOBAL GlobalFree(HGLOBAL block); // null = freed, else the handle as it came
size_t GlobalSize(HGLOBAL block);

// Gives the system back what was freed, in any way, and is kept for later. Takes milliseconds: for quiet moments.
void releaseFreeMemory();
// Threads share a few heaps from now on. Else each keeps one, as large as it ever was, and a program with many workers
// grows all day long. To be called before there are any.
void shareFreeMemory();

#pragma GCC visibility pop

// Locks for a scope.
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
