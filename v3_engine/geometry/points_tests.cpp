/*
 * Compares the point functions with tables of fixed results. Truncated results have to match
 * exactly, because old drawings depend on the last unit; distortion and intersections are allowed
 * a small tolerance through expectNear. y grows downwards, so an angle of 90 degrees points to
 * negative y.
 */
#include "v3_engine/geometry/points.h"

#include <gtest/gtest.h>

namespace {
void expectNear(POINT expected, POINT point, int tolerance) {
    EXPECT_NEAR(expected.x, point.x, tolerance);
    EXPECT_NEAR(expected.y, point.y, tolerance);
}
POINT stays(POINT point) { return point; }
} // namespace

TEST(Points, angles) {
    const std::pair<POINT, double> cases[] = {{{10, 0}, 0},   {{0, -10}, 90},  {{-10, 0}, 180},
                                              {{0, 10}, 270}, {{10, 10}, 315}, {{0, 0}, 0}};
    for (const auto& [to, angle] : cases)
        EXPECT_DOUBLE_EQ(angle, pointAngle({0, 0}, to));
    // The exact direction is about 359.94 degrees; the result is 360 and isn't wrapped to 0.
    EXPECT_EQ(360, mrGetIAngle({0, 0}, {1000, 1}));
}

TEST(Points, transforms) {
    EXPECT_EQ((POINT{15, 60}), mapPointBetweenRects({0, 0, 100, 100}, {0, 0, 50, 200}, {30, 30}));
    EXPECT_EQ((POINT{30, 60}), mapPointBetweenRects({9, 0, 9, 100}, {0, 0, 50, 200}, {30, 30}));
    EXPECT_EQ((POINT{0, 5}), reflectAcrossLine({0, 0}, {10, 10}, {5, 0}));
    EXPECT_EQ((POINT{17, 7}), reflectAcrossLine({10, 0}, {10, 50}, {3, 7}));
    EXPECT_EQ((POINT{3, 93}), reflectAcrossLine({0, 50}, {10, 50}, {3, 7}));
    EXPECT_EQ((POINT{3, 7}), reflectAcrossLine({4, 4}, {4, 4}, {3, 7}));

    const RECT box = {0, 0, 100, 100};
    // One coordinate of one corner decides each skew: 120, 140, 150 and 160 shift the top, bottom,
    // right and left sides by 20, 40, 50 and 60. A point halfway to the opposite side gets half of
    // that.
    const Frame slanted = {{{20, 30}, {120, 30}, {140, 150}, {20, 160}}};
    struct {
        SkewSide side;
        POINT point, result;
    } const skews[] = {
        {SkewSide::top, {50, 0}, {70, 0}},     {SkewSide::top, {50, 50}, {60, 50}},
        {SkewSide::top, {50, 100}, {50, 100}}, {SkewSide::bottom, {50, 100}, {90, 100}},
        {SkewSide::bottom, {50, 0}, {50, 0}},  {SkewSide::right, {100, 10}, {100, 60}},
        {SkewSide::right, {0, 10}, {0, 10}},   {SkewSide::left, {0, 10}, {0, 70}},
    };
    for (const auto& [side, point, result] : skews)
        EXPECT_EQ(result, skewPoint(side, box, slanted, point)) << int(side);
    EXPECT_EQ((POINT{5, 5}), skewPoint(SkewSide::top, {0, 7, 100, 7}, slanted, {5, 5}));

    EXPECT_EQ((POINT{0, -100}), rotatePointAround({0, 0}, 90, {100, 0}));
    EXPECT_EQ((POINT{110, 10}), rotatePointAround({10, 10}, 90, {10, 110}));
    // The x of 86.6 is cut to 86, but y has to be exactly -50, not -49.
    EXPECT_EQ((POINT{86, -50}), rotatePointAround({0, 0}, 30, {100, 0}));
}

TEST(Points, distortionTakesCornersToCorners) {
    const Frame from = {{{0, 0}, {1000, 0}, {1000, 600}, {0, 600}}};
    // The lines between opposite middles halve each other, so the centre expected below is the
    // mean of these corners: x is (50 + 1200 + 900 - 100) / 4 = 512.5.
    const Frame to = {{{50, -40}, {1200, 30}, {900, 800}, {-100, 500}}};
    for (size_t i = 0; i < 4; ++i)
        expectNear(to[i], distortPoint(from, to, from[i]), 2);
    // The centre is where the lines between the middles of opposite sides intersect.
    expectNear({512, 322}, distortPoint(from, to, {500, 300}), 2);
    expectNear({500, 300}, distortPoint(to, from, {512, 322}), 40); // a frame whose sides aren't parallel
}

TEST(Points, angleSteps) {
    struct {
        POINT point;
        int angle;
        POINT result;
    } const cases[] = {{{100, 10}, 0, {100, 0}}, {{100, -15}, 15, {97, -26}}, {{-3, 100}, 270, {0, 100}}};
    for (const auto& [point, angle, result] : cases) {
        // snapAngle15 changes its argument, and the table is constant. The distance is kept:
        // (100,-15) is 101.1 from the centre, so at 15 degrees x is 97.7, cut to 97.
        POINT turned = point;
        EXPECT_EQ(angle, snapAngle15({0, 0}, turned));
        EXPECT_EQ(result, turned);
    }
    EXPECT_EQ((POINT{100, 0}), constrainToAngle({0, 0}, {100, 10}, stays));
    // Moved along the diagonal until one coordinate is where `snap` has put it.
    EXPECT_EQ((POINT{75, -75}), constrainToAngle({0, 0}, {71, -71}, [](POINT p) { return POINT{p.x + 4, p.y + 1}; }));
    EXPECT_EQ((POINT{100, -26}), constrainToAngle({0, 0}, {100, -15}, [](POINT p) { return POINT{100, p.y}; }));
}

// The expected intersections are from another library.
TEST(Points, segmentsMeet) {
    struct {
        POINT a, b, c, d;
        bool meet;
        POINT place;
    } const cases[] = {
        {{275, -477}, {519, -266}, {628, 414}, {930, 723}, false, {}},
        {{931, -490}, {329, -894}, {845, -679}, {-769, -239}, true, {705, -641}},
        {{264, -89}, {-741, -730}, {-997, 991}, {784, -990}, true, {79, -206}},
        {{-572, 584}, {-559, 966}, {-661, 786}, {-660, -408}, false, {}},
        {{-216, -389}, {-956, -261}, {-151, -661}, {916, -702}, false, {}},
        {{0, 0}, {10, 0}, {10, 0}, {10, 10}, true, {10, 0}},
        {{0, 0}, {10000, 0}, {10005, -5}, {10005, 5}, true, {10005, 0}}, // within the tolerance
    };
    for (const auto& [a, b, c, d, meet, place] : cases) {
        POINT out;
        EXPECT_EQ(meet, segmentIntersection(a, b, c, d, out)) << a.x;
        // If the segments don't meet, `out` may still hold the intersection of their lines, for
        // which the table has no value.
        if (meet) expectNear(place, out, 1);
    }
    POINT out;
    // The lines cross at (5,0), a ninth of the second segment's length before its start.
    EXPECT_FALSE(segmentIntersection({0, 0}, {10, 0}, {5, 1}, {5, 10}, out));
    EXPECT_EQ((POINT{5, 0}), out);
    EXPECT_FALSE(segmentIntersection({0, 0}, {10, 0}, {0, 1}, {10, 1}, out));
    EXPECT_EQ(noPoint, out);
}

TEST(Points, frames) {
    // The odd width shows the truncation: the middle of 101 is 50. Handle 0 doesn't exist and
    // gives (0,0).
    const Frame frame = {{{0, 0}, {101, 0}, {101, 60}, {0, 60}}};
    const POINT handles[] = {{0, 0},    {0, 0},   {50, 0}, {101, 0}, {101, 30},
                             {101, 60}, {50, 60}, {0, 60}, {0, 30},  {50, 30}};
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(handles[i], handlePoint(frame, i)) << i;
    EXPECT_TRUE(isConvexQuad(frame));
    EXPECT_TRUE(isConvexQuad({{frame[3], frame[2], frame[1], frame[0]}}));
    // With two corners exchanged, two sides cross, so the outline turns both left and right.
    EXPECT_FALSE(isConvexQuad({{frame[0], frame[2], frame[1], frame[3]}}));
}
