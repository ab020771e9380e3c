/*
 * Checks that the visible range, hits and scrolling limits stay right while columns are widened
 * and removed.
 */
#include <gtest/gtest.h>

#include "photo_browser/slides/strip_columns.h"

TEST(StripColumns, WidenWithoutMovingTheOneThatIsKept) {
    StripColumns columns;
    EXPECT_EQ(columns.GetFirst(), -1);
    EXPECT_EQ(columns.GetEnd(), 0);
    columns.Reset(10, 100);
    columns.SetViewWidth(250);
    EXPECT_EQ(columns.GetFirst(), 0);
    EXPECT_EQ(columns.GetEnd(), 3);
    columns.ScrollBy(450); // columns 4 to 6 are visible, the first one half
    EXPECT_EQ(columns.GetFirst(), 4);
    EXPECT_EQ(columns.GetEnd(), 7);
    const int left = columns.GetLeft(5);
    // Columns 0 and 4 lie left of the kept one, so each moves the offset by 40, from 450 to 530.
    // The others leave it alone.
    for (const int column : {0, 4, 5, 6, 9}) {
        columns.SetWidth(column, 140, 5);
        EXPECT_EQ(columns.GetLeft(5), left) << column;
    }
    EXPECT_EQ(columns.HitTest(left + 139), 5);
    EXPECT_EQ(columns.HitTest(left + 140), 6);

    columns.ScrollBy(10'000);
    EXPECT_EQ(columns.GetLeft(9) + columns.GetWidth(9), 250);
    columns.Remove(9);
    EXPECT_EQ(columns.GetLeft(8) + columns.GetWidth(8), 250);
    // The column that remains is 100 wide in a view of 250, so the offset must return to 0.
    while (columns.GetCount() > 1)
        columns.Remove(0);
    EXPECT_EQ(columns.GetLeft(0), 0);
    EXPECT_EQ(columns.HitTest(columns.GetWidth(0)), -1);
}
