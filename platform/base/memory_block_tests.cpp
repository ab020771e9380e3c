#include "platform/base/memory_block.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {
TEST(MemoryBlock, KeepsItsExactSizeWhenItMoves) {
    HGLOBAL block = GlobalAlloc(GHND, 13);
    EXPECT_EQ(GlobalSize(block), 13u);
    void* start = GlobalLock(block);
    std::memcpy(start, "exact content", 13);
    EXPECT_EQ(GlobalReAlloc(block, 1 << 20, GHND), nullptr); // somebody holds its address
    EXPECT_EQ(GlobalReAlloc(block, 5, 0), block);
    EXPECT_FALSE(GlobalUnlock(block));
    ASSERT_EQ(GlobalReAlloc(block, 1 << 20, GHND), block);
    BlockLock<char> content(block);
    EXPECT_EQ(std::string(content.get(), 7), std::string("exact\0\0", 7));
    EXPECT_EQ(content.size(), 1u << 20);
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
    EXPECT_EQ(GlobalAlloc(GMEM_MOVEABLE, size_t(-1) / 2), nullptr);
    GlobalFree(next);
}
} // namespace
