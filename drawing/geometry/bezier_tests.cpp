/*
 * Checks the curve and line functions against values that can be worked out by hand, and against a
 * search or a known circle. BreakBezier() also serves as a yardstick for others: it gives the held
 * point before and after DragBezier(), and the middle of each curve that SmoothIt() returns, so a
 * mistake in it can make those tests fail too. SmoothIt() and FitBezierCurve() fill a line with
 * new arrays, which must be freed with Delete() before the line is filled again.
 */
#include "drawing/geometry/bezier.h"

#include <gtest/gtest.h>

#include <cmath>

#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"

TEST(Bezier, split) {
    const POINT p[] = {{0, 0}, {0, 100}, {100, 100}, {100, 0}};
    POINT a, b, c, d;
    EXPECT_EQ((POINT{50, 75}), BreakBezier(p[0], p[1], p[2], p[3], a, b, c, d, 0.5));
    EXPECT_EQ((std::vector<POINT>{{0, 50}, {25, 75}, {75, 75}, {100, 50}}), (std::vector<POINT>{a, b, c, d}));
    // At 1 the first part is the whole curve and the second shrinks to the end point, so both its
    // control points equal p3.
    EXPECT_EQ(p[3], BreakBezier(p[0], p[1], p[2], p[3], a, b, c, d, 1));
    EXPECT_EQ((std::vector<POINT>{p[3], p[3]}), (std::vector<POINT>{c, d}));

    const std::vector<POINT> thirds = SubdivideBezier(p, 2);
    ASSERT_EQ(10u, thirds.size());
    // At t = 1/3, x is 100 (3 · 2/3 · 1/9 + 1/27) = 25.9 and y is 100 (3 · 4/9 · 1/3 + 3 · 2/3 ·
    // 1/9) = 66.7.
    EXPECT_TRUE(IsOnPoint(thirds[3], {26, 67}, 1));
    EXPECT_EQ(4u, SubdivideBezier(p, 0).size());
}

TEST(Bezier, dragMovesThePointThatIsHeld) {
    const POINT p0 = {0, 0}, p3 = {9000, 0}, by = {300, -600};
    for (float t : {0.1f, 0.5f, 0.8f}) {
        POINT p1 = {1000, 5000}, p2 = {7000, 4000}, a, b, c, d;
        const POINT before = BreakBezier(p0, p1, p2, p3, a, b, c, d, t);
        DragBezier(p1, p2, t, by);
        const POINT after = BreakBezier(p0, p1, p2, p3, a, b, c, d, t);
        // The control points are whole numbers, so rounding can shift the point slightly; hence
        // the tolerance of 2.
        EXPECT_TRUE(IsOnPoint({before.x + by.x, before.y + by.y}, after, 2)) << t;
    }
    for (float t : {0.f, 1.f}) {
        POINT p1 = {1, 2}, p2 = {3, 4};
        DragBezier(p1, p2, t, by);
        EXPECT_EQ((std::vector<POINT>{{1, 2}, {3, 4}}), (std::vector<POINT>{p1, p2}))
            << "the ends don't hang on the control points";
    }
}

TEST(Bezier, pointsOnLines) {
    POINT foot;
    ToLine({0, 0}, {20, 0}, {10, 10}, foot);
    EXPECT_EQ((POINT{10, 0}), foot);
    ToLine({5, 0}, {5, 9}, {10, 10}, foot);
    EXPECT_EQ((POINT{5, 10}), foot);
    // The foot lies at (0 · 100 + 100 · 50) / (100² + 50²) = 0.4 of the way from a to b.
    ToLine({0, 0}, {100, 50}, {0, 100}, foot);
    EXPECT_EQ((POINT{40, 20}), foot);
    EXPECT_EQ((POINT{6, 8}), DilateLine({0, 0}, {30, 40}, 10));
    // Equal points give no direction, so the distance goes along x: 3 + 7 = 10.
    EXPECT_EQ((POINT{10, 3}), DilateLine({3, 3}, {3, 3}, 7));
    EXPECT_EQ((POINT{60, 80}), DilateLine({0, 0}, {30, 40}, 2.0));
}

TEST(Bezier, nearestPointAgreesWithASearch) {
    const POINT curves[][4] = {{{0, 0}, {0, 9000}, {9000, 9000}, {9000, 0}},
                               {{0, 0}, {12000, 5000}, {-4000, 5000}, {8000, 0}}, // with a loop
                               {{0, 0}, {3000, 0}, {6000, 0}, {9000, 0}}};
    for (const auto& curve : curves)
        for (int x = -2000; x <= 10000; x += 1500)
            for (int y = -2000; y <= 10000; y += 1500) {
                // Measures with doubles, since a point rounded to whole units could be off by more
                // than the 1e-6 allowed below.
                auto distance = [&](double t) {
                    const RealPoint at = curvePoint({toPoint<RealPoint>(curve[0]), toPoint<RealPoint>(curve[1]),
                                                     toPoint<RealPoint>(curve[2]), toPoint<RealPoint>(curve[3])},
                                                    t);
                    return std::hypot(at.x - x, at.y - y);
                };
                double best = INFINITY;
                for (int i = 0; i <= 1000; ++i)
                    best = std::min(best, distance(i / 1000.0));
                // The search tries steps of 0.001, so the function may get nearer than the best of
                // them, but not stay farther away.
                EXPECT_LE(distance(NearestBezierParam(x, y, curve)), best + 1e-6) << x << ", " << y;
            }
}

TEST(Bezier, freehandStrokesBecomeSmooth) {
    std::vector<POINT> circle;
    // The 201 points go round once, so the last coincides with the first and the line has to
    // become closed.
    for (int i = 0; i <= 200; ++i)
        circle.push_back(
            {LONG(std::lround(5000 * std::cos(i * 0.031415926))), LONG(std::lround(5000 * std::sin(i * 0.031415926)))});
    tagMEGAPLINE line;
    SmoothIt(circle.data(), int(circle.size()), 20, &line);
    EXPECT_TRUE(line.closed);
    EXPECT_LT(line.count, 40) << "few curves instead of many points";
    for (int i = 0; i + 3 < line.count; i += segmentLength(line, i)) {
        ASSERT_EQ(nodeCurve, line.flags[i]);
        POINT a, b, c, d;
        const POINT* p = line.points + i;
        const POINT middle = BreakBezier(p[0], p[1], p[2], p[3], a, b, c, d, 0.5);
        EXPECT_NEAR(5000, std::hypot(middle.x, middle.y), 25);
    }
    Delete(line);

    // Both gaps are below the tolerance of 20, yet only the smaller one closes the line. Its last
    // point then moves onto the first, from (3, 0) to (0, 0).
    for (int gap : {3, 6}) {
        const POINT stroke[] = {{0, 0}, {5000, 0}, {5000, 5000}, {gap, 0}};
        SmoothIt(stroke, 4, 20, &line);
        EXPECT_EQ(gap == 3, line.closed != 0);
        EXPECT_EQ((POINT{gap == 3 ? 0 : 6, 0}), line.points[line.count - 1]);
        Delete(line);
    }
    SmoothIt(circle.data(), 0, 20, &line);
    EXPECT_EQ(0, line.count);
    Delete(line);
}

// A zigzag stroke must be split at nearly every point.
TEST(Bezier, longStrokesNeedNoDeepStack) {
    std::vector<double> zigzag;
    for (int i = 0; i < 20000; ++i)
        zigzag.insert(zigzag.end(), {i * 10.0, i % 2 * 1000.0});
    tagMEGAPLINE line;
    FitBezierCurve(&line, zigzag.data(), 20000, 1);
    EXPECT_EQ((POINT{199990, 1000}), line.points[line.count - 1]);
    Delete(line);
}

TEST(Bezier, curvesThatRunAlongEachOther) {
    const DCurve whole = {{{0, 0}, {0, 900000}, {900000, 900000}, {900000, 0}}};
    auto reversed = [](DCurve curve) {
        std::reverse(curve.begin(), curve.end());
        return curve;
    };
    // The last pair shares both ends but not the way between them: at 0.5 one curve is at y =
    // 675000 and the other at 900000, far more than 2500 apart. Both argument orders are tried, as
    // either curve may be the one that contains the other.
    const struct {
        DCurve a, b;
        bool together;
    } cases[] = {{whole, whole, true},
                 {whole, reversed(whole), true},
                 {whole, curvePart(whole, 0.2, 0.7), true},
                 {whole, reversed(curvePart(whole, 0.2, 0.7)), true},
                 {curvePart(whole, 0, 0.6), curvePart(whole, 0.3, 1), true},
                 {reversed(curvePart(whole, 0, 0.6)), curvePart(whole, 0.3, 1), true},
                 {whole, {{{0, 0}, {0, 1200000}, {900000, 1200000}, {900000, 0}}}, false}};
    for (const auto& c : cases) {
        RealPoint start, end;
        EXPECT_EQ(c.together, BezierOverlapD(c.a, c.b, start, end, 2500)) << &c - cases;
        EXPECT_EQ(c.together, BezierOverlapD(c.b, c.a, start, end, 2500)) << &c - cases;
    }
}
