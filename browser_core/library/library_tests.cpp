/*
 * Tests that starts and stops are counted, and that the function table is filled only for a
 * matching size and version.
 */
#include "browser_core/library.h"

#include <gtest/gtest.h>

#include "browser_core/interface.h"

namespace {
TEST(Library, StartsOnceAndStopsWithTheLastUser) {
    KpxDone(); // a superfluous call must be harmless
    EXPECT_NE(KpxInit(), 0);
    // Further calls return the count, the first one the result of the loader.
    EXPECT_EQ(KpxInit(), 2);
    KpxDone();
    const KpxContext context = KpxContextCreate(nullptr, 1);
    EXPECT_EQ(KpxCheckForEvents(0), 0);
    EXPECT_EQ(KpxContextClose(context), 1);
    KpxDone();
    EXPECT_EQ(KpxInit(), 1);
    KpxDone();
}

TEST(Library, GivesItsFunctionsAsATable) {
    KpxInterface table;
    table.version = 1;
    EXPECT_FALSE(KpxGetInterface(&table));
    table.version = 0;
    // The version fits again, so only the size can cause the refusal.
    table.size -= 1;
    EXPECT_FALSE(KpxGetInterface(&table));
    EXPECT_EQ(table.KpxInit, nullptr);
    table.size += 1;
    ASSERT_TRUE(KpxGetInterface(&table));
    EXPECT_EQ(table.KpxGetInterface, &KpxGetInterface); // the first and the last function
    EXPECT_EQ(table.KpxUtilCreateDirectoryRecursive, &KpxUtilCreateDirectoryRecursive);
}
} // namespace
