/*
 * Checks dragHandle() on small frames whose results can be worked out by hand. One test compares
 * the new corners for each kind of handle and drag, the other expects no result where sides would
 * cross or coincide.
 */
#include "v3_engine/editing/drag_rule.h"

#include <gtest/gtest.h>

namespace {
constexpr Frame box = {{{0, 0}, {100, 0}, {100, 50}, {0, 50}}};
constexpr Frame diamond = {{{50, 0}, {100, 50}, {50, 100}, {0, 50}}};
constexpr Frame slanted = {{{20, 0}, {120, 0}, {100, 50}, {0, 50}}};

TEST(DragRule, handlesLeadTheirCornersAndSides) {
    // In "slanted", the right side falls 50 while going 20 to the left, so from (140, 100) it
    // reaches the top at 180. In "to its end", the pointer lies beyond the diagonal from (0, 50)
    // to (100, 0), at 2.2 times its length, so the corner stops at (100, 0).
    const struct {
        const char* what;
        Frame frame;
        int handle;
        POINT to;
        FrameDrag drag;
        Frame corners;
    } cases[] = {
        {"corner", box, 5, {150, 80}, FrameDrag::parallel, {{{0, 0}, {150, 0}, {150, 80}, {0, 80}}}},
        {"first corner", box, 1, {-20, 10}, FrameDrag::parallel, {{{-20, 10}, {100, 10}, {100, 50}, {-20, 50}}}},
        {"slanted", slanted, 5, {140, 100}, FrameDrag::parallel, {{{20, 0}, {180, 0}, {140, 100}, {-20, 100}}}},
        {"over the opposite corner",
         box,
         5,
         {-60, -30},
         FrameDrag::parallel,
         {{{0, 0}, {-60, 0}, {-60, -30}, {0, -30}}}},
        {"corner alone", box, 5, {150, 80}, FrameDrag::free, {{{0, 0}, {100, 0}, {150, 80}, {0, 50}}}},
        {"to the diagonal", diamond, 1, {60, 80}, FrameDrag::free, {{{60, 50}, {100, 50}, {50, 100}, {0, 50}}}},
        {"to its end", box, 1, {300, 100}, FrameDrag::free, {{{100, 0}, {100, 0}, {100, 50}, {0, 50}}}},
        {"side", box, 2, {60, -20}, FrameDrag::free, {{{10, -20}, {110, -20}, {100, 50}, {0, 50}}}},
        {"side that slides", box, 2, {60, -20}, FrameDrag::parallel, {{{0, -20}, {100, -20}, {100, 50}, {0, 50}}}},
        {"last side", box, 8, {-30, 90}, FrameDrag::parallel, {{{-30, 0}, {100, 0}, {100, 50}, {-30, 50}}}},
        {"over the opposite side", box, 2, {50, 80}, FrameDrag::parallel, {{{0, 80}, {100, 80}, {100, 50}, {0, 50}}}},
        {"centre", box, 9, {80, 45}, FrameDrag::free, {{{30, 20}, {130, 20}, {130, 70}, {30, 70}}}},
    };
    for (const auto& [what, frame, handle, to, drag, corners] : cases)
        EXPECT_EQ(dragHandle(frame, handle, to, drag), corners) << what;
}

TEST(DragRule, sidesNeverCrossNorMeet) {
    // The right side ends at 50 and the left one at 90. A top side dragged to 70 is past the first
    // but not the second, so it would cross the bottom side.
    constexpr Frame uneven = {{{0, 0}, {100, 0}, {100, 50}, {0, 90}}};
    for (const FrameDrag drag : {FrameDrag::parallel, FrameDrag::free})
        EXPECT_FALSE(dragHandle(uneven, 2, {50, 70}, drag));
    EXPECT_FALSE(dragHandle(box, 2, {50, 50}, FrameDrag::parallel)) << "nobody could find it again";
    // All four corners would fall on one point.
    EXPECT_FALSE(dragHandle(box, 5, {0, 0}, FrameDrag::parallel));
    // Corners 1 and 2 coincide, as do 3 and 0, so the sides between them have no direction that
    // could be kept.
    constexpr Frame flat = {{{0, 0}, {100, 0}, {100, 0}, {0, 0}}};
    for (const int handle : {1, 2, 5})
        EXPECT_FALSE(dragHandle(flat, handle, {30, 40}, FrameDrag::parallel)) << handle;
}
} // namespace
