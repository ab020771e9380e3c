/*
 * Tests places on paths, glyph positions, shortening and the polygon functions with short, simple
 * lines whose results can be followed by eye. Several paths repeat points, since pieces without
 * length and closing points need their own treatment in the tested code.
 */
#include "v3_engine/geometry/polylines.h"

#include <gtest/gtest.h>

using Points = std::vector<POINT>;

TEST(Polylines, placesAlongThem) {
    const Points line = {{0, 0}, {100, 0}, {100, 0}};
    // The pieces are 50, 0 and 60 long. A distance of 50 is therefore at the corner, where the
    // angle is already that of the last piece, 270.
    const Points bent = {{0, 0}, {30, 40}, {30, 40}, {30, 100}};
    struct {
        const Points& points;
        double total, wanted;
        POINT place;
        double angle;
    } const cases[] = {
        {line, 100, 25, {25, 0}, 0},    {line, 100, 150, {150, 0}, 0},    {line, 100, -10, {-10, 0}, 0},
        {bent, 110, 50, {30, 40}, 270}, {bent, 110, 120, {30, 110}, 270},
    };
    for (const auto& [points, total, wanted, place, angle] : cases) {
        const PathPlace found = pointAtLength(points, total, wanted);
        EXPECT_EQ(place, found.point) << wanted;
        EXPECT_DOUBLE_EQ(angle, found.angle) << wanted;
    }
}

TEST(Polylines, glyphs) {
    const Points line = {{0, 0}, {100, 0}};
    // Together the glyphs need 20 of 100 units, so they start at 0, 80 or 40; justified, each
    // takes 50.
    const int widths[] = {10, 10};
    const std::tuple<PathAlignment, int, int> cases[] = {{PathAlignment::left, 5, 15},
                                                         {PathAlignment::right, 85, 95},
                                                         {PathAlignment::centered, 45, 55},
                                                         {PathAlignment::justified, 25, 75}};
    for (const auto& [alignment, first, second] : cases) {
        const auto places = placeGlyphsOnPath(line, widths, alignment);
        ASSERT_EQ(2u, places.size());
        EXPECT_EQ(first, places[0].point.x);
        EXPECT_EQ(second, places[1].point.x);
    }
    // 0x3000 has the bits of left and right together, which matches no alignment.
    EXPECT_TRUE(placeGlyphsOnPath(line, widths, PathAlignment(0x3000)).empty());
}

TEST(Polylines, roomForArrows) {
    const Points line = {{0, 0}, {50, 0}, {95, 0}, {100, 0}};
    EXPECT_EQ((Points{{0, 0}, {50, 0}, {80, 0}}), shortened(line, {20, 0}, PathEnd::end));
    // The vector points outwards from the start, so subtracting -20 moves the start to 20.
    EXPECT_EQ((Points{{20, 0}, {50, 0}, {95, 0}, {100, 0}}), shortened(line, {-20, 0}, PathEnd::start));
    // Even an end moved past the first point leaves a line of two points.
    EXPECT_EQ((Points{{0, 0}, {-10, 0}}), shortened(Points{{0, 0}, {5, 0}}, {15, 0}, PathEnd::end));
    EXPECT_TRUE(shortened({}, {5, 0}, PathEnd::end).empty());
}

TEST(Polylines, polygons) {
    Points square = {{0, 10}, {0, 0}, {10, 0}, {10, 10}, {0, 10}};
    EXPECT_EQ((POINT{5, 5}), polygonCentroid(square));
    EXPECT_TRUE(isPointInPath(square, {5, 5}));
    // Points on the top and right sides count as inside, the one on the left side doesn't.
    EXPECT_TRUE(isPointInPath(square, {5, 0}));
    EXPECT_TRUE(isPointInPath(square, {10, 5}));
    EXPECT_FALSE(isPointInPath(square, {0, 5}));
    // The tested point is at the height of the repeated first point.
    EXPECT_TRUE(isPointInPath(Points{{0, 5}, {5, 0}, {10, 5}, {5, 10}, {0, 5}}, {5, 5}));
    EXPECT_FALSE(isPointInPath({}, {5, 5}));

    EXPECT_EQ(1, polygonOrientation(square));
    EXPECT_EQ(-1, polygonOrientation(Points(square.rbegin(), square.rend())));
    // The first point is the topmost one.
    EXPECT_EQ(1, polygonOrientation(Points{{10, 0}, {10, 10}, {0, 10}, {10, 0}}));
    EXPECT_EQ(0, polygonOrientation(Points{{0, 0}, {5, 0}, {9, 0}}));

    rotateToTopPoint(square);
    // Two points share the smallest y; the right one comes first, and the direction stays.
    EXPECT_EQ((Points{{10, 0}, {10, 10}, {0, 10}, {0, 0}, {10, 0}}), square);
    EXPECT_TRUE(hasArea(square));
    EXPECT_FALSE(hasArea(Points{{1, 1}, {1, 5}, {1, 9}}));

    EXPECT_EQ((Points{{0, 0}, {10, 0}, {20, 0}, {30, 0}, {30, 10}, {30, 20}, {30, 30}}),
              resampled(Points{{0, 0}, {30, 0}, {30, 30}}, 7));
    EXPECT_EQ((Points{{0, 0}, {15, 0}, {30, 0}, {30, 30}}), resampled(Points{{0, 0}, {30, 0}, {30, 30}}, 4));
}
