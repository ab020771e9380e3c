// Compares regions with a simple grid of pixels.
#include <bitset>
#include <gtest/gtest.h>
#include <random>

#include "platform/graphics/gdi.h"

namespace {

// Corners may lie at 24 itself, but right and bottom are excluded, so the last pixel is 23 and
// fits in the grid.
constexpr int side = 24;
using Grid = std::bitset<side * side>;

Grid gridOf(HRGN region) {
    Grid grid;
    RECT last{};
    for (const RECT& rect : GetRgnRects(region)) {
        // Within a band there must be a gap between rectangles: touching ones, such as 2-5 and
        // 5-8, have to be joined.
        EXPECT_TRUE(rect.top >= last.bottom || (rect.top == last.top && rect.left > last.right))
            << "bands from the top";
        last = rect;
        for (int y = rect.top; y < rect.bottom; ++y)
            for (int x = rect.left; x < rect.right; ++x)
                grid.set(size_t(y * side + x));
    }
    return grid;
}

HRGN randomRegion(std::mt19937& random) {
    auto place = [&] { return int(random() % (side + 1)); };
    if (random() % 2) return CreateRectRgn(place(), place(), place(), place());
    std::vector<POINT> corners(3 + random() % 5);
    for (POINT& corner : corners)
        corner = {place(), place()};
    return CreatePolygonRgn(corners, random() % 2 ? ALTERNATE : WINDING);
}

TEST(Regions, CombineAndAnswerLikeTheirPixels) {
    std::mt19937 random(4);
    for (int round = 0; round < 500; ++round) {
        HRGN first = randomRegion(random), second = randomRegion(random), result = CreateRectRgn(0, 0, 0, 0);
        // Taken before the call, because in even rounds the result replaces the first region.
        Grid a = gridOf(first), b = gridOf(second);
        // In the order of the mode values from RGN_AND to RGN_COPY, so that mode - RGN_AND is the
        // index.
        const Grid expected[] = {a & b, a | b, a ^ b, a & ~b, a};
        // The mode changes each round and the destination every second one, so ten rounds run each
        // mode both with a separate destination and with the first source as destination.
        int mode = RGN_AND + round % 5;
        int kind = CombineRgn(round % 2 ? result : first, first, second, mode);
        HRGN combined = round % 2 ? result : first;
        Grid found = gridOf(combined);
        ASSERT_EQ(found, expected[mode - RGN_AND]) << "mode " << mode;
        size_t rects = GetRgnRects(combined).size();
        EXPECT_EQ(kind, rects == 0 ? NULLREGION : rects == 1 ? SIMPLEREGION : COMPLEXREGION);
        int x = int(random() % side), y = int(random() % side);
        EXPECT_EQ(PtInRegion(combined, x, y), found[size_t(y * side + x)]);
        // A rectangle of one pixel must give the same answer as the point.
        EXPECT_EQ(RectInRegion(combined, {x, y, x + 1, y + 1}), found[size_t(y * side + x)]);
        for (HRGN region : {first, second, result})
            EXPECT_TRUE(DeleteObject(region));
    }
    EXPECT_EQ(CombineRgn(nullptr, nullptr, nullptr, RGN_OR), ERRORREGION);
}

} // namespace
