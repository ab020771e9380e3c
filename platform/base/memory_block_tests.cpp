/*
 * Uses blocks through their handles to check size and content across growth and locks, the answers
 * for freed handles, and the reuse of freed memory between threads. The last test changes malloc()
 * settings for the whole process, so tests that run after it have them, too.
 */
#include "platform/base/memory_block.h"

#include <gtest/gtest.h>

#include <malloc.h>

#include <barrier>
#include <cstring>
#include <mutex>
#include <thread>
#include <vector>

namespace {
TEST(MemoryBlock, KeepsItsExactSizeWhenItMoves) {
    HGLOBAL block = GlobalAlloc(GHND, 13);
    EXPECT_EQ(GlobalSize(block), 13u);
    void* start = GlobalLock(block);
    std::memcpy(start, "exact content", 13);
    EXPECT_EQ(GlobalReAlloc(block, 1 << 20, GHND), nullptr); // a locked block can't move
    // Shrinking works under a lock because the address stays.
    EXPECT_EQ(GlobalReAlloc(block, 5, 0), block);
    EXPECT_FALSE(GlobalUnlock(block));
    ASSERT_EQ(GlobalReAlloc(block, 1 << 20, GHND), block);
    BlockLock<char> content(block);
    // Bytes 5 and 6 held " c" before the block shrank to 5; growing with GHND has zeroed them.
    EXPECT_EQ(std::string(content.get(), 7), std::string("exact\0\0", 7));
    EXPECT_EQ(content.size(), 1u << 20);
    // The block is still locked here. The destructor of content then unlocks a freed handle, which
    // just returns false.
    EXPECT_EQ(GlobalFree(block), nullptr);
}

TEST(MemoryBlock, AFreedHandleFindsNothing) {
    HGLOBAL freed = GlobalAlloc(GMEM_MOVEABLE, 0);
    EXPECT_NE(GlobalLock(freed), nullptr);
    EXPECT_EQ(GlobalFree(freed), nullptr);
    HGLOBAL next = GlobalAlloc(GMEM_MOVEABLE, 1);
    EXPECT_NE(next, freed);
    EXPECT_EQ(GlobalLock(freed), nullptr);
    EXPECT_EQ(GlobalFree(freed), freed);
    EXPECT_EQ(GlobalSize(freed), 0u);
    // Far above the largest size allowed, so it is refused before malloc() is asked.
    EXPECT_EQ(GlobalAlloc(GMEM_MOVEABLE, size_t(-1) / 2), nullptr);
    GlobalFree(next);
}

// Each of several workers, which exist as long as the program, has once needed a large block.
TEST(MemoryBlock, ThreadsWorkInTheMemoryThatOthersHaveFreed) {
    constexpr size_t workers = 16, pieces = 64, pieceSize = 100'000;
    shareFreeMemory();
    std::free(std::malloc(30 << 20)); // since now freed blocks of this size are kept for reuse
    // The test's own thread takes part, hence the + 1. The second barrier keeps the workers alive
    // while the free memory is measured.
    std::barrier worked(workers + 1), seen(workers + 1);
    std::mutex turn;
    std::vector<std::thread> threads;
    for (size_t i = 0; i < workers; ++i)
        threads.emplace_back([&] {
            {
                const std::lock_guard mine(turn);
                // Declared after the guard and so destroyed before it: the next worker starts when
                // this memory is free again.
                std::vector<std::vector<char>> work;
                for (size_t piece = 0; piece < pieces; ++piece)
                    work.emplace_back(pieceSize, 'x');
            }
            worked.arrive_and_wait();
            seen.arrive_and_wait();
        });
    worked.arrive_and_wait();
    // A worker frees 6.4 MB. Sixteen separate heaps would keep about 102 MB, four shared ones
    // about 26 MB; the limit is 51.2 MB.
    EXPECT_LT(mallinfo2().fordblks, workers / 2 * pieces * pieceSize);
    seen.arrive_and_wait();
    for (std::thread& thread : threads)
        thread.join();
}
} // namespace
