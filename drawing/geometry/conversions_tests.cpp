/*
 * Checks conversions between integer outlines, float outlines, arrays of points and polygons, as
 * well as the flattening of curves and the comparison of outlines. The shapes are small enough
 * that the expected counts, flags and points can be worked out by hand. The holders keep the
 * created outlines while a test looks into them.
 */
#include "drawing/geometry/conversions.h"

#include <gtest/gtest.h>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/test_shapes.h"

TEST(Conversions, copiesDropPolylinesWithoutSegments) {
    const OutlineHolder outline = outlineOf({Path(), polyline({{1, 1}}), polyline({{1, 1}, {2, 2}, {3, 3}})});
    const OutlineHolder copy(CopyMegaPPLine(outline.get()));
    ASSERT_EQ(1, copy->count);
    EXPECT_EQ(3, copy->lines[0].count);
    EXPECT_EQ(nullptr, CopyMegaPPLine(nullptr));
}

TEST(Conversions, floatsAreRoundedByAddingAHalf) {
    // After adding 0.5 the fraction is cut off towards zero: -2.5 becomes -2, and -1.7 becomes
    // -1.2 and then -1, where rounding to the nearest number would give -2.
    const tagFPOINT points[] = {{2.5f, -2.5f}, {2.49f, -1.7f}};
    const FOutlineHolder exact(CreateFMegaPPLineFromFPoints(points, 2));
    const OutlineHolder whole(FMegaPPLineToMegaPPLine(exact.get()));
    EXPECT_EQ((POINT{3, -2}), whole->lines[0].points[0]);
    EXPECT_EQ((POINT{2, -1}), whole->lines[0].points[1]);
}

TEST(Conversions, outlinesFromPoints) {
    const POINT points[] = {{0, 0}, {10, 0}, {0, 0}, {5, 5}, {9, 9}};
    // The first three points return to their start and so make a closed polyline; the other two
    // form an open one.
    const int counts[] = {3, 2};
    const FOutlineHolder outline(CreateFMegaPPLineFromPolyPoints(points, counts, 2));
    ASSERT_EQ(2, outline->count);
    EXPECT_EQ(1, outline->lines[0].closed);
    EXPECT_EQ(0, outline->lines[1].closed);
    EXPECT_EQ((tagFPOINT{5, 5}), outline->lines[1].points[0]);
    EXPECT_EQ(nodeLine, outline->lines[1].flags[0]);
    EXPECT_EQ(nodeEnd, outline->lines[1].flags[1]);
}

TEST(Conversions, flattenedCurvesHaveAsManyPointsAsTheirSizeNeeds) {
    // `most` is the limit returned for a null `out`, which is 32 / step + 1. Size 5 gives step 16
    // and thus 3 points; size 21 gives step 1 and 33, but a line of 21 units has just 22 whole
    // places.
    const struct {
        POINT curve[4];
        int most, written;
    } cases[] = {{{{0, 0}, {1, 0}, {2, 0}, {5, 0}}, 3, 3},     // size 5
                 {{{0, 0}, {7, 0}, {14, 0}, {21, 0}}, 33, 22}, // size 21; repeated points are written once
                 {{{0, 0}, {7000, 0}, {14000, 0}, {21000, 0}}, 33, 33},
                 {{{4, 4}, {4, 4}, {4, 4}, {4, 4}}, 3, 1}};
    for (const auto& c : cases) {
        POINT out[maxCurvePoints];
        EXPECT_EQ(c.most, flattenCubic(c.curve, static_cast<POINT*>(nullptr)));
        EXPECT_EQ(c.written, flattenCubic(c.curve, out));
    }
    POINT out[maxCurvePoints];
    // The legs add up to 16, so the step is 2 and 32 / 2 + 1 = 17 points are written. Index 8
    // belongs to t = 0.5.
    EXPECT_EQ(17, flattenQuadratic(POINT{0, 0}, POINT{8, 0}, POINT{8, 8}, out));
    EXPECT_EQ((POINT{6, 2}), out[8]);
}

TEST(Conversions, polygonsFromLinesAndCurves) {
    Path path = polyline({{0, 0}, {0, 0}, {0, 9000}, {9000, 9000}, {9000, 0}, {0, 0}}, false);
    path.flags = {nodeLine, nodeCurve, nodeControl1, nodeControl2, nodeLine, nodeEnd};
    const tagMEGAPLINE line = path.line();
    // 33 points of the curve, its end again as the start of a line, and the last corner make 35.
    EXPECT_EQ(35u, MEGAPLINEToPOLYGON(&line).points.size()) << "the curve's start once, its end twice";

    Path chain = polyline({{0, 0}, {3000, 3000}, {6000, 0}, {9000, 3000}});
    chain.flags = {nodeQuadratic, nodeQuadraticControl, nodeQuadraticControl, nodeEnd};
    const tagMEGAPLINE quadratic = chain.line();
    const std::vector<POINT> points = MEGAPLINEToPOLYGON(&quadratic).points;
    // Two curves of 33 points each; the place where they meet is at index 32 and again at 33.
    ASSERT_EQ(66u, points.size());
    EXPECT_EQ((POINT{4500, 1500}), points[32]) << "the curves meet halfway between their control points";

    // The flags announce more points than there are; these mustn't be read.
    for (int32_t flag : {nodeCurve, nodeQuadratic, nodeQuadraticControl}) {
        Path cut = polyline({{0, 0}, {10, 10}});
        cut.flags = {flag, flag};
        const tagMEGAPLINE broken = cut.line();
        EXPECT_LE(MEGAPLINEToPOLYGON(&broken).points.size(), 33u);
    }
}

TEST(Conversions, floatPolygons) {
    const tagFPOINT points[] = {{0.1f, 0}, {0.2f, 0}, {0.3f, 0}};
    const FOutlineHolder spot(CreateFMegaPPLineFromFPoints(points, 3));
    EXPECT_TRUE(FMegaPPLineToFPPOLY(spot.get()).polygons[0].empty()) << "everything rounds to one place";
    // The empty polygon is dropped, and the second shrinks to one point because both its points
    // round to the same place.
    const MSPPOLY rounded = FloatPolysToMSPPOLY({{{}, {{0.1f, 0}, {0.2f, 0}}, {{1, 1}, {5, 5}}}});
    EXPECT_EQ((std::vector<int32_t>{1, 2}), rounded.counts);
}

TEST(Conversions, comparison) {
    const OutlineHolder a = toOutline(polyline({{0, 0}, {3, 3}})), near = toOutline(polyline({{0, 0}, {4, 3}})),
                        far = toOutline(polyline({{0, 0}, {5, 3}})), closed = toOutline(polyline({{0, 0}, {3, 3}}));
    // The points equal those of `a`, so the comparison can fail only because of this flag.
    closed->lines[0].closed = 1;
    EXPECT_TRUE(ComparePPLines(a.get(), near.get(), 2));
    EXPECT_FALSE(ComparePPLines(a.get(), near.get(), 0));
    EXPECT_FALSE(ComparePPLines(a.get(), far.get(), 2)) << "the difference must be smaller than the tolerance";
    EXPECT_FALSE(ComparePPLines(a.get(), closed.get(), 2));
}
