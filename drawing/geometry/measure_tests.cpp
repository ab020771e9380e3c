/*
 * Checks lengths, positions, hits, extended ends, reversal and the removal of repeated points on
 * small outlines with known coordinates. Outlines are built from paths and kept in holders, which
 * also free the results that the functions hand over. Several expected values are one unit off the
 * exact ones, because coordinates are rounded by adding a half and cutting: -10 becomes -9.
 */
#include "drawing/geometry/measure.h"

#include <gtest/gtest.h>

#include "drawing/geometry/shapes.h"
#include "drawing/geometry/test_shapes.h"

namespace {
using Points = std::vector<POINT>;

Points extended(const Path& path, int atStart, int atEnd, int index = -1) {
    // The result is a separate outline with its own holder. Only its first polyline is returned,
    // even if `index` names another one.
    const OutlineHolder outline = toOutline(path), result(mpplExtend(outline.get(), index, atStart, atEnd));
    return Points(result->lines->points, result->lines->points + result->lines->count);
}
} // namespace

TEST(Measure, lengths) {
    EXPECT_EQ(400, mpplLength(outlineOf({box(0, 0, 100, 100), box(0, 0, 900, 900)}).get()))
        << "only the first line counts";
    EXPECT_EQ(0, mpplLength(OutlineHolder(new tagMEGAPPLINE).get()));
    const POINT c[] = {{0, 0}, {20000, 0}, {20000, 20000}, {0, 20000}};
    const OutlineHolder circle(CreateMegaPPLineAsCircle(c, c + 1, c + 2, c + 3, 0, 0, 0));
    // The circle has a diameter of 20000, so its length is 20000 * pi = 62832. The tolerance
    // leaves room for flattening it into straight pieces.
    EXPECT_NEAR(62832, mpplLength(circle.get()), 100);
}

TEST(Measure, placesAlongALine) {
    // The repeated points create segments of length 0 in the middle and at the end, which have to
    // be skipped when looking for a position or a direction.
    const OutlineHolder bent = toOutline(polyline({{0, 0}, {100, 0}, {100, 0}, {100, 100}, {100, 100}}));
    const int distances[] = {50, 150, 230, -20};
    POINT points[4];
    float angles[4];
    mpplGeneratePointsOnMPPL(bent.get(), distances, points, angles, 4);
    // 230 is 30 beyond the end at 200 and gives y = 130. -20 gives x = -19.5 after adding the
    // half, cut to -19.
    EXPECT_EQ((Points{{50, 0}, {100, 50}, {100, 130}, {-19, 0}}), Points(points, points + 4))
        << "outside it goes straight on";
    EXPECT_NEAR(0, angles[0], 1e-6);
    EXPECT_NEAR(-1.5707964, angles[1], 1e-6);

    points[0] = {7, 7};
    mpplGeneratePointsOnMPPL(bent.get(), distances, points, angles, 0);
    EXPECT_EQ((POINT{7, 7}), points[0]) << "no places were asked for";
    // The line has no length at all, so distance 50 still gives its only place, with angle 0.
    const OutlineHolder spot = toOutline(polyline({{3, 3}, {3, 3}}));
    mpplGeneratePointsOnMPPL(spot.get(), distances, points, angles, 1);
    EXPECT_EQ((POINT{3, 3}), points[0]);
    EXPECT_EQ(0, angles[0]);
}

TEST(Measure, hitsTellTheSegment) {
    Path curved = polyline({{0, 0}, {100, 0}, {100, 1000}, {900, 1000}, {900, 0}, {2000, 0}});
    // The curve starts at point 1 and ends at point 4, where a straight segment follows. Control
    // points count in the index, so that segment reports 4 as its start.
    curved.flags = {nodeLine, nodeCurve, nodeControl1, nodeControl2, nodeLine, nodeEnd};
    const OutlineHolder outline = outlineOf({polyline({{0, 500}, {50, 500}}), curved});
    const struct {
        POINT at;
        int hit, line, start;
    } cases[] = {
        {{25, 501}, 1, 0, 0}, {{50, 2}, 1, 1, 0}, {{500, 750}, 1, 1, 1}, {{1500, 0}, 1, 1, 4}, {{500, 400}, 0, -1, -1}};
    for (const auto& c : cases) {
        int line, start;
        POINT foot;
        EXPECT_EQ(c.hit, mpplIsPointOnMPPL(outline.get(), &c.at, 5, &line, &start, &foot));
        EXPECT_EQ(std::pair(c.line, c.start), std::pair(line, start)) << c.at.x;
    }
}

TEST(Measure, endsGrowAndShrink) {
    const Path line = polyline({{0, 0}, {100, 0}});
    EXPECT_EQ((Points{{0, 0}, {110, 0}}), extended(line, 0, 10));
    EXPECT_EQ((Points{{10, 0}, {90, 0}}), extended(line, -10, -10));
    EXPECT_EQ((Points{{0, 0}, {100, 0}}), extended(line, -200, 0)) << "more than there is: the start stays";
    EXPECT_EQ((Points{{0, 0}, {0, 0}}), extended(line, 0, -200)) << "the end falls onto the start";
    EXPECT_EQ((Points{{110, 0}, {0, 0}}), extended(polyline({{100, 0}, {0, 0}}), 10, 0));
    EXPECT_EQ((Points{{0, 0}, {100, 0}}), extended(line, 10, 10, 1)) << "another line was meant";
    EXPECT_EQ((Points{{5, 5}, {5, 5}}), extended(polyline({{5, 5}, {5, 5}}), 10, 10)) << "no direction to grow in";
    // A closed polyline has no ends, so it comes back unchanged.
    EXPECT_EQ(box(0, 0, 9, 9).points, extended(box(0, 0, 9, 9), 10, 10));

    Path curve = polyline({{0, 0}, {100, 0}, {200, 100}, {200, 200}});
    curve.flags = {nodeCurve, nodeControl1, nodeControl2, nodeEnd};
    // Each end gets a new straight segment while the curve's own points stay. The exact ends would
    // be -10 and 210; rounding gives -9 and 209.
    EXPECT_EQ((Points{{-9, 0}, {0, 0}, {100, 0}, {200, 100}, {200, 200}, {200, 209}}), extended(curve, 10, 10));
    EXPECT_EQ(curve.points, extended(curve, -10, -10)) << "curves don't shrink";
}

TEST(Measure, reversal) {
    Path path = polyline({{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}});
    path.flags = {nodeCurve, nodeControl1, nodeControl2, nodeLine, nodeEnd};
    const OutlineHolder outline = toOutline(path);
    ReverseMegaPPLine(outline.get());
    const Path reversed(outline->lines[0]);
    EXPECT_EQ((Points{{4, 4}, {3, 3}, {2, 2}, {1, 1}, {0, 0}}), reversed.points);
    // The curve came first and now comes second, and its control points are numbered in the new
    // direction. Reversing again has to restore the flags.
    EXPECT_EQ((std::vector<int32_t>{nodeLine, nodeCurve, nodeControl1, nodeControl2, nodeEnd}), reversed.flags);
    ReverseMegaPPLine(outline.get());
    EXPECT_EQ(path.flags, Path(outline->lines[0]).flags);
}

TEST(Measure, repeatedPointsGoButCurvesKeepTheirEnds) {
    OutlineHolder outline = toOutline(polyline({{0, 0}, {1, 1}, {1, 1}, {1, 1}, {2, 2}}));
    EXPECT_TRUE(RemoveRepeatedLinePoints(outline->lines));
    EXPECT_EQ((Points{{0, 0}, {1, 1}, {2, 2}}), Path(outline->lines[0]).points);
    EXPECT_FALSE(RemoveRepeatedLinePoints(outline->lines));
    Path curve = polyline({{0, 0}, {5, 0}, {9, 9}, {9, 9}, {20, 9}});
    // The second (9, 9) equals the control point before it but ends the curve. Without it the
    // curve would lose its last point.
    curve.flags = {nodeCurve, nodeControl1, nodeControl2, nodeLine, nodeEnd};
    outline = toOutline(curve);
    EXPECT_FALSE(RemoveRepeatedLinePoints(outline->lines));
}
