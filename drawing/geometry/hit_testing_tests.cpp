/*
 * Compares the geometry functions with results worked out by hand. Several tests run through a
 * local table of inputs and expected values, so a further case is one more row. The cases favour
 * boundaries: distances equal to the tolerance, rays through corners, parallel lines, lines
 * without length and coordinates at the ends of the 32-bit range. The tests share no state and can
 * run in any order; the one for pixels creates its own bitmap and device context and releases
 * them.
 */
#include "drawing/geometry/hit_testing.h"

#include <gtest/gtest.h>

#include <numbers>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/styles.h"
#include "platform/graphics/gdi.h"

TEST(HitTesting, segments) {
    const struct {
        POINT a, b, q;
        int tolerance, hit;
    } cases[] = {
        {{0, 0}, {100, 0}, {50, 4}, 5, 1},
        {{0, 0}, {100, 0}, {50, 4}, 4, 0}, // the distance must be smaller than the tolerance
        {{0, 0}, {100, 0}, {105, 0}, 5, 0},
        {{0, 0}, {100, 0}, {105, 0}, 6, 1},
        {{0, 0}, {65536, 65536}, {65536, 0}, 10, 0}, // the product of the distances needs more than 32 bits
        // The product needs more than 64 bits.
        {{INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}, {INT32_MAX, INT32_MIN}, 10, 0},
        {{INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}, {7, 0}, 10, 1},
    };
    // A polyline of two points must give the same answer as the single segment, so both functions
    // run on the same row.
    for (const auto& c : cases) {
        EXPECT_EQ(c.hit, IsOnLine(c.a, c.b, c.q, c.tolerance, nullptr)) << c.q.x << ", " << c.q.y;
        const POINT line[] = {c.a, c.b};
        EXPECT_EQ(c.hit, mrIsOnPolyLine(line, 2, c.q, c.tolerance)) << c.q.x << ", " << c.q.y;
    }
    POINT foot;
    IsOnLine({0, 0}, {100, 0}, {50, 4}, 5, &foot);
    EXPECT_EQ((POINT{50, 0}), foot);
    // The point (3, -3) is about 4.2 away but is accepted with tolerance 3, so the tolerance
    // applies to each coordinate by itself. A difference equal to it still counts, unlike for
    // segments.
    EXPECT_TRUE(IsOnPoint({0, 0}, {3, -3}, 3));
    EXPECT_FALSE(IsOnPoint({0, 0}, {3, -4}, 3));
}

TEST(HitTesting, curves) {
    EXPECT_TRUE(IsOnBezier({0, 0}, {10, 10}, {20, 10}, {30, 0}, {1, 1}, 2, nullptr, nullptr));
    // The curve passes (15, 7.5), so q is 6.5 away from it. The chord between the end points is
    // only 1 away, so testing that instead would wrongly report a hit.
    EXPECT_FALSE(IsOnBezier({0, 0}, {10, 10}, {20, 10}, {30, 0}, {15, 1}, 2, nullptr, nullptr));
    float parameter = 0;
    POINT place;
    // At parameter 0.5 the curve is at x = (3 * 10000 + 10000) / 8 = 5000 and y = (3 * 10000 + 3 *
    // 10000) / 8 = 7500. q lies 10 beyond that, and `place` must be the point on the curve, not q.
    EXPECT_TRUE(IsOnBezier({0, 0}, {0, 10000}, {10000, 10000}, {10000, 0}, {5000, 7510}, 20, &parameter, &place));
    EXPECT_NEAR(0.5, parameter, 1e-6);
    EXPECT_EQ((POINT{5000, 7500}), place);
}

// Includes points at the height of a corner, where counting edges is error-prone.
TEST(HitTesting, polygons) {
    // The ray from (-20, 10) touches only the lowest corner of `tip`, and the one from (-5, 0)
    // runs along both horizontal edges of `flatTop`. Either must give an even number of crossings,
    // or the point would count as inside.
    const std::vector<POINT> square = {{0, 0}, {10, 0}, {10, 10}, {0, 10}}, tip = {{0, 0}, {10, 0}, {5, 10}},
                             flatTop = {{0, 0}, {5, 0}, {10, 0}, {10, 10}, {0, 10}};
    const struct {
        const std::vector<POINT>& polygon;
        POINT q;
        int inside;
    } cases[] = {{square, {5, 5}, 1},  {square, {15, 5}, 0},  {square, {10, 5}, 1},
                 {square, {5, -1}, 0}, {tip, {5, 5}, 1},      {tip, {-20, 10}, 0},
                 {tip, {-20, 0}, 0},   {flatTop, {-5, 0}, 0}, {flatTop, {5, 5}, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(c.inside, IsPointInPolygon(c.polygon.data(), int(c.polygon.size()), &c.q)) << c.q.x << ", " << c.q.y;
}

TEST(HitTesting, crossingsOfSegmentsAndLines) {
    const struct {
        POINT a, b, c, d;
        int meet;
        POINT at;
    } cases[] = {
        {{0, 0}, {10, 10}, {0, 10}, {10, 0}, 1, {5, 5}}, {{0, 0}, {10, 0}, {5, 5}, {0, 5}, 0, noPoint},
        {{0, 0}, {10, 10}, {5, 5}, {20, 0}, 1, {5, 5}},  {{0, 0}, {10, 0}, {20, 5}, {20, -5}, 0, {20, 0}},
        {{2, 0}, {2, 10}, {5, 5}, {0, 5}, 1, {2, 5}},    {{1, 1}, {1, 1}, {0, 5}, {5, 0}, 0, noPoint},
        {{1, 1}, {9, 9}, {9, 9}, {5, 0}, 1, {9, 9}},
    };
    // The segments of the fourth row don't meet, yet `at` is (20, 0), where the infinite lines
    // cross. A segment without length, as in the sixth row, counts as parallel and gives noPoint.
    for (const auto& c : cases) {
        POINT at;
        EXPECT_EQ(c.meet, GetIntersect(c.a, c.b, c.c, c.d, &at));
        EXPECT_EQ(c.at, at) << at.x << ", " << at.y;
        EXPECT_EQ(c.at.y, IntersectLines(&c.a, &c.b, &c.c, &c.d, &at));
    }
}

TEST(HitTesting, directions) {
    const double pi = std::numbers::pi;
    const struct {
        POINT to;
        double angle;
    } cases[] = {{{0, 0}, 0},    {{10, 0}, 0},        {{0, -10}, pi / 2},
                 {{-10, 0}, pi}, {{0, 10}, 1.5 * pi}, {{10, 10}, 1.75 * pi}};
    // y grows downwards, so (0, -10) is a quarter turn and (10, 10) is at 315 degrees, 1.75 pi.
    // Equal points have the direction 0.
    for (const auto& c : cases)
        EXPECT_NEAR(c.angle, mrGetAngleRad({0, 0}, c.to), 1e-6) << c.to.x << ", " << c.to.y;
    EXPECT_EQ(45, mrGetIAngle({0, 0}, {10, -10}));
}

TEST(HitTesting, polygonsSeenFromAGradientsCentre) {
    tagVNXFILLSTYLEDATA fill;
    fill.centerX = fill.centerY = 0.5f;
    const RECT area = {0, 0, 100, 100};
    const MSPPOLY round = {{{0, 0}, {0, 100}, {100, 100}, {100, 0}}, {4}};
    // Seen from (50, 50), the middle of the area, the corners go from 135 to 225 degrees and back
    // to 135 at (10, 10), so this outline turns back.
    const MSPPOLY folded = {{{0, 0}, {0, 100}, {10, 10}, {100, 100}, {40, 90}, {100, 0}}, {6}};
    EXPECT_TRUE(IsAngularlyMonotonic(&round, &fill, &area));
    EXPECT_FALSE(IsAngularlyMonotonic(&folded, &fill, &area));
}

TEST(HitTesting, rectanglesAndSizes) {
    // `touching` has its corners in reverse order and must be treated as 10 to 20. It shares only
    // the point (10, 10) with `a`, so the intersection has no size but still counts.
    const RECT a = {0, 0, 10, 10}, touching = {20, 20, 10, 10}, apart = {11, 0, 20, 10};
    RECT common;
    EXPECT_TRUE(IntersectRects(&common, &a, &touching));
    EXPECT_EQ((RECT{10, 10, 10, 10}), common);
    EXPECT_FALSE(IntersectRects(&common, &a, &apart));
    int width = 50, height = 50;
    Size2SizeRatio(200, 100, width, height);
    EXPECT_EQ(std::pair(50, 25), std::pair(width, height));
    // Only the proportions of the first two arguments matter: 20 x 10 is enlarged to fill the
    // width of 100.
    width = height = 100;
    Size2SizeRatio(20, 10, width, height);
    EXPECT_EQ(std::pair(100, 50), std::pair(width, height));
}

TEST(HitTesting, placesAlongPolylines) {
    const POINT line[] = {{0, 0}, {100, 0}, {100, 100}};
    const std::vector<float> lengths = SegmentLengths(line, 3);
    // The line is 200 long, so 230 is 30 after a restart, and 1030 is 30 after five rounds.
    for (auto [distance, place] :
         {std::pair(0.f, POINT{0, 0}), {100.f, {100, 0}}, {150.f, {100, 50}}, {230.f, {30, 0}}, {1030.f, {30, 0}}})
        EXPECT_EQ(place, PointAtDistanceCyclic(line, 3, lengths.data(), distance)) << distance;
    const POINT spot[] = {{7, 7}, {7, 7}};
    EXPECT_EQ(spot[0], PointAtDistanceCyclic(spot, 2, SegmentLengths(spot, 2).data(), 5)) << "a line without length";
    const RealPoint exact[] = {{0, 0}, {100, 0}, {100, 100}};
    // The point is 100 + 50 along a length of 200. Segment 1 is the second one, as they count from
    // 0.
    EXPECT_DOUBLE_EQ(0.75, PolylineParamAt(exact, {100, 50}, 1));
}

TEST(HitTesting, colourOfAPixel) {
    // A row has 3 pixels of 3 bytes, and CreateBitmap expects rows padded to an even number of
    // bytes, hence 10.
    const std::vector<uint8_t> black(3 * 10);
    const HBITMAP bitmap = CreateBitmap(3, 3, 24, black.data());
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP old = SelectObject(dc, bitmap);
    SetPixel(dc, 1, 1, RGB(255, 0, 100));
    EXPECT_EQ(RGB(255, 0, 100), SuckColorHard(dc, {1, 1}));
    // The pixel itself has a quarter of the weight. In the corner the weights 4, 2, 2 and 1
    // remain, and the coloured pixel is the diagonal neighbour with 1 of 9.
    EXPECT_EQ(RGB(255 / 4, 0, 25), averageColor(dc, {1, 1}));
    EXPECT_EQ(RGB(255 / 9, 0, 11), averageColor(dc, {0, 0})) << "five of the nine pixels lie outside";
    EXPECT_EQ(CLR_INVALID, averageColor(dc, {50, 50}));
    // A bitmap can't be deleted while it is selected into a device context, so the old one goes
    // back first.
    SelectObject(dc, old);
    DeleteDC(dc);
    DeleteObject(bitmap);
}
