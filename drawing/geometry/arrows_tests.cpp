/*
 * Tests the arrow functions and the conversion of dash lengths to bit patterns. The arrow test
 * applies the operations to a built-in triangle and builds another arrow from a square, comparing
 * all points in order. The dash test converts lengths into a pen pattern and reads the runs back.
 */
#include <gtest/gtest.h>

#include "drawing/geometry/arrows.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/path.h"

namespace {
using Points = std::vector<std::pair<float, float>>;
Points pointsOf(const tagFMEGAPPLINE* outline) {
    Points points;
    for (const tagFMEGAPLINE& line : *outline)
        for (int i = 0; i < line.count; ++i)
            points.emplace_back(line.points[i].x, line.points[i].y);
    return points;
}

TEST(Arrows, AreMirroredCentredAndMadeOfAnyOutline) {
    // Index 1 is a triangle with its tip at (0, 0) and its back at x = 6. ModifyArrow changes its
    // argument, so cases that need the original shape fetch a new one.
    auto triangle = [] {
        int index = 1;
        return FOutlineHolder(CreateDefaultArrows(index, nullptr));
    };
    auto arrow = triangle();
    ModifyArrow(arrow.get(), mirrorHorizontally);
    EXPECT_EQ(pointsOf(arrow.get()), (Points{{6, 0}, {0, -3}, {0, 3}, {6, 0}}));
    arrow = triangle();
    ModifyArrow(arrow.get(), centerOnTip);
    EXPECT_EQ(pointsOf(arrow.get()), (Points{{-3, 0}, {3, -3}, {3, 3}, {-3, 0}}));
    // Continues with the centred triangle, which spans -3 to 3 on both axes: x is doubled and y is
    // halved.
    ModifyArrow(arrow.get(), tagFRECT{0, 0, 12, 3});
    EXPECT_EQ(pointsOf(arrow.get()), (Points{{0, 1.5f}, {12, 0}, {12, 3}, {0, 1.5f}}));

    Path square;
    square.closed = true;
    for (const POINT corner : {POINT{100, 100}, {300, 100}, {300, 300}, {100, 300}})
        square.add(corner, nodeLine);
    square.add({100, 100}, nodeEnd);
    const OutlineHolder outline = toOutline(square);
    const FOutlineHolder made(CreateArrowFromMEGAPPLINE(outline.get()));
    // The side of 200 becomes 10, so the corners end up 5 from the origin.
    EXPECT_EQ(pointsOf(made.get()), (Points{{-5, -5}, {5, -5}, {5, 5}, {-5, 5}, {-5, -5}}));
}

TEST(Dashes, BecomeBitsAndComeBack) {
    // Lengths and the expected runs in bits, at 254 per bit: 762 and 508 give 3 and 2. Fractions
    // are dropped, so 1000 gives 3.
    const std::vector<std::pair<std::vector<int>, std::vector<int>>> cases = {
        {{762, 508}, {3, 2}},
        {{254 * 20, 254 * 20, 254 * 20}, {20, 20, 10}}, // cut off after 50 bits
        {{10, 254, 1000, 254}, {1, 1, 3, 1}},           // a dash is at least one bit long
        {{254 * 30, 254 * 10}, {30, 10}},               // needs both words
    };
    for (const auto& [lengths, runs] : cases) {
        tagVNXPENSTYLEDATA pen;
        PatternFromDashes(&pen, lengths.data(), int(lengths.size()), 0);
        EXPECT_FALSE(isSolid(pen));
        // The first call only returns the number of runs, the second one fills the array.
        std::vector<int> found(size_t(CreatePatternArray(&pen, nullptr)));
        CreatePatternArray(&pen, found.data());
        EXPECT_EQ(found, runs);
    }
    tagVNXPENSTYLEDATA pen;
    // This would take 80 bits. Unlike the 60 bits above, it isn't cut off but gives a solid line.
    const int tooLong[] = {254 * 40, 254 * 40};
    PatternFromDashes(&pen, tooLong, 2, 0);
    EXPECT_TRUE(isSolid(pen));
}
} // namespace
