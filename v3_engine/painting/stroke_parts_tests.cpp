/*
 * Checks how strokeParts() turns a path and a pen into lines, which hold the dashes or the solid
 * path, and areas, which hold the shapes at its ends. The tests pass points, a pen from penOf()
 * and the size of a pixel, and compare the result with worked-out coordinates. One test also
 * passes a box, which limits the dashes to those near it.
 */
#include <gtest/gtest.h>

#include "v3_engine/painting/stroke_parts.h"

namespace {
CV3Pen penOf(int32_t style, int32_t width, int32_t start = 0, int32_t end = 0) {
    CV3Pen pen;
    pen.style = style;
    pen.width = width;
    pen.startArrow = start;
    pen.endArrow = end;
    return pen;
}

// The lengths of dashes and gaps are multiples of half the pen's width, or of a pixel if that is larger.
TEST(OldStrokes, dashesFollowThePen) {
    // With style 1 and width 1000, half the width is 500: a dash of 4 halves ends at 2000, and
    // after a gap of 4 the next runs from 4000 to 6000. Style 3 alternates dashes of 8 and 4
    // halves. At width 0 the pixel of 100 takes the place of the half, so the first dash ends at
    // 400.
    const POINT line[] = {{0, 0}, {10000, 0}};
    struct Case {
        int32_t style, width;
        double pixel;
        LONG firstEnd, secondStart, secondEnd;
    };
    for (const Case& each : {Case{1, 1000, 100, 2000, 4000, 6000}, Case{2, 1000, 100, 3000, 6000, 9000},
                             Case{3, 500, 100, 2000, 4000, 5000}, Case{1, 0, 100, 400, 800, 1200},
                             Case{1, 250, 100, 500, 1500, 2000}}) { // gaps of thin lines are twice as wide
        const V3StrokeParts parts = strokeParts(line, penOf(each.style, each.width), each.pixel);
        // Must stop the test on failure, as the next lines index the second dash.
        ASSERT_GE(parts.lines.size(), 2) << each.style << ' ' << each.width;
        EXPECT_EQ(parts.lines[0].back().x, each.firstEnd);
        EXPECT_EQ(parts.lines[1].front().x, each.secondStart);
        EXPECT_EQ(parts.lines[1].back().x, each.secondEnd);
    }
}

TEST(OldStrokes, dashesGoRoundCorners) {
    const POINT corner[] = {{0, 0}, {1000, 0}, {1000, 5000}};
    const V3StrokeParts parts = strokeParts(corner, penOf(1, 1000), 100);
    // The dash of 2000 spends 1000 before the corner and 1000 after it, and keeps the corner as a
    // point.
    const std::vector<POINT> first = {{0, 0}, {1000, 0}, {1000, 1000}};
    EXPECT_EQ(parts.lines[0], first);
}

// Lines in damaged files can be hundreds of metres long, with dashes of a pixel.
TEST(OldStrokes, dashesStandWhereTheyAreSeen) {
    const POINT zigzag[] = {{-90000, 300}, {50000, 300}, {50000, 90000}, {700, 90000}, {700, -90000}};
    const RealBox box{{0, 0}, {10000, 10000}};
    // Keeps only dashes strictly within the box, so that the comparison doesn't depend on what
    // happens to dashes at its edge.
    const auto seen = [&](const V3StrokeParts& parts) {
        std::vector<std::vector<POINT>> inside;
        for (const auto& dash : parts.lines)
            if (std::ranges::all_of(dash, [&](POINT p) { return p.x > 0 && p.y > 0 && p.x < 10000 && p.y < 10000; }))
                inside.push_back(dash);
        return inside;
    };
    for (const int32_t style : {1, 3, 4}) {
        const V3StrokeParts all = strokeParts(zigzag, penOf(style, 200), 30),
                            some = strokeParts(zigzag, penOf(style, 200), 30, box);
        EXPECT_GT(seen(all).size(), 10);
        // Skipping the path outside the box must not shift the pattern: the first segment starts
        // 90000 before it, and the last one crosses it after two segments outside.
        EXPECT_EQ(seen(some), seen(all)) << style;
        EXPECT_LT(some.lines.size(), all.lines.size() / 4);
    }
    constexpr int32_t far = 500'000'000;
    const POINT endless[] = {{-far, 500}, {far, 500}};
    // A dash and a gap of 4 pixels each repeat every 8 units, so about 1250 of them fit into the
    // box.
    EXPECT_NEAR(double(strokeParts(endless, penOf(1, 0), 1, box).lines.size()), 10000 / 8, 2);
    // Without the box, this length would take 125 million dashes. The path is expected back as one
    // solid line.
    const V3StrokeParts solid = strokeParts(endless, penOf(1, 0), 1);
    ASSERT_EQ(solid.lines.size(), 1);
    EXPECT_TRUE(std::ranges::equal(solid.lines[0], endless));
}

TEST(OldStrokes, endsOfAnyWidthStayWithinReach) {
    const POINT line[] = {{0, 0}, {90000, 0}};
    constexpr int32_t circle = 1, farthest = 500'000'000;
    // Twice the width plus 635, the reach of the ends in the next test, would not fit into 32 bits
    // here.
    const V3StrokeParts parts = strokeParts(line, penOf(0, INT32_MAX, circle), 100);
    ASSERT_EQ(parts.areas.size(), 1);
    for (const POINT point : parts.areas[0])
        EXPECT_LE(std::max(std::abs(point.x), std::abs(point.y)), farthest + 10);
}

// The tip of an arrow is where the line ended, and the line is shortened. Repeated points at its end are ignored.
TEST(OldStrokes, endsStandOnOpenLines) {
    const POINT line[] = {{0, 0}, {90000, 0}, {100000, 0}, {100000, 0}};
    constexpr int32_t width = 365, size = width + 635, arrow = 104, circle = 1;
    const V3StrokeParts parts = strokeParts(line, penOf(0, width, circle, arrow), 100);
    ASSERT_EQ(parts.areas.size(), 2);
    ASSERT_EQ(parts.lines.size(), 1);
    EXPECT_EQ(parts.lines[0].front(), (POINT{0, 0}));
    // With a size of 1000, the line stops at 98000, between the base of the triangle at 96000 and
    // its tip at 100000. The circle at the start doesn't shorten it.
    EXPECT_EQ(parts.lines[0].back(), (POINT{100000 - 2 * size, 0}));
    const std::vector<POINT> triangle = {
        {100000 - 4 * size, 2 * size}, {100000, 0}, {100000 - 4 * size, -2 * size}, {100000 - 4 * size, 2 * size}};
    EXPECT_EQ(parts.areas[1], triangle);
    for (const POINT point : parts.areas[0])
        EXPECT_NEAR(std::hypot(double(point.x), double(point.y)), 2 * size, 5);

    const POINT closed[] = {{0, 0}, {9000, 0}, {0, 9000}, {0, 0}}, point[] = {{5, 5}, {5, 5}};
    // A closed path has no ends, and a path without length has no direction.
    EXPECT_TRUE(strokeParts(closed, penOf(0, width, circle, arrow), 100).areas.empty());
    EXPECT_TRUE(strokeParts(point, penOf(1, width, circle, arrow), 100).areas.empty());
}
} // namespace
