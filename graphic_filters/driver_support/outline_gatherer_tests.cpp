/*
 * Checks outlines at chosen points only: arcs by where they begin, pass their middle and end,
 * which also tells the direction they turn in, and curves by the points they must meet or the box
 * they must keep to. courseOf() reduces an operation's outline to such a Course, and expectNear()
 * compares two points with a tolerance for rounding. The name of each case goes along so that a
 * failure tells which entry it belongs to.
 */
#include "graphic_filters/driver_support/outline_gatherer.h"

#include <gtest/gtest.h>

namespace {
// Points of a contour: its start, the end of the first half of its curves, and its end.
struct Course {
    RealPoint start, middle, end;
    bool isClosed = false;
};

// Relies on the curves coming first in the contour: each adds three points after the start, so
// curve n ends at points[3 * n]. With four curves the middle is points[6], with two it is
// points[3]. Any number of contours but one gives an empty Course, which then differs from the
// expected start.
Course courseOf(const Operation& operation) {
    const Outline outline = outlineOf(operation);
    if (outline.countContours() != 1) return {};
    const size_t curves = size_t(std::ranges::count(outline.steps, Outline::Curve));
    return {outline.points.front(), outline.points[curves / 2 * 3], outline.points.back(),
            outline.contours().begin()->isClosed};
}

void expectNear(const RealPoint& a, const RealPoint& b, const char* name) {
    EXPECT_NEAR(a.x, b.x, 1e-6) << name;
    EXPECT_NEAR(a.y, b.y, 1e-6) << name;
}
} // namespace

TEST(OutlineGatherer, arcsTurnAsTheyAreToldTo) {
    struct Case {
        const char* name;
        Operation operation;
        Course course;
    };
    // The radii are 20 along x and 10 along y, so the point opposite (30, 10) is (-10, 10), and
    // half of the pie's arc ends at (10, 20).
    const Points upright{{10, 10}, {30, 10}, {10, 20}}; // the centre, and the ends of two radii
    for (const Case& each :
         {Case{"circle",
               {Element::Circle, ArcPiece{.points = {{10, 10}}, .radius = 5}},
               {{15, 10}, {5, 10}, {15, 10}, true}},
          Case{"half a circle",
               {Element::ArcCenter,
                ArcPiece{.points = {{0, 0}}, .radius = 5, .startVector = {1, 0}, .endVector = {-1, 0}}},
               {{5, 0}, {0, 5}, {-5, 0}}},
          Case{"through three points",
               {Element::Arc3Point, ArcPiece{.points = {{5, 0}, {0, 5}, {-5, 0}}}},
               {{5, 0}, {0, 5}, {-5, 0}}},
          Case{"the other way round",
               {Element::Arc3Point, ArcPiece{.points = {{5, 0}, {0, -5}, {-5, 0}}}},
               {{5, 0}, {0, -5}, {-5, 0}}},
          Case{"ellipse", {Element::Ellipse, ArcPiece{.points = upright}}, {{30, 10}, {-10, 10}, {30, 10}, true}},
          Case{"half an ellipse, as a pie",
               {Element::EllipticalArcClose,
                ArcPiece{.points = upright, .startVector = {1, 0}, .endVector = {-1, 0}, .close = ArcPiece::Pie}},
               {{30, 10}, {10, 20}, {10, 10}, true}}}) {
        const Course course = courseOf(each.operation);
        expectNear(course.start, each.course.start, each.name);
        expectNear(course.middle, each.course.middle, each.name);
        expectNear(course.end, each.course.end, each.name);
        EXPECT_EQ(course.isClosed, each.course.isClosed) << each.name;
    }
}

TEST(OutlineGatherer, curvesGoThroughTheirPoints) {
    const Points points{{0, 0}, {10, 10}, {20, 0}, {30, 10}};
    const Outline smooth = outlineOf({Element::Primitive, Shape{.kind = Shape::SmoothCurve, .points = points}});
    ASSERT_EQ(smooth.countContours(), 1u);
    // Four points are joined by three curves, which makes 1 + 3 * 3 = 10 points, and every third
    // one is a given point.
    ASSERT_EQ(smooth.points.size(), 10u);
    for (size_t i = 0; i < points.size(); ++i)
        EXPECT_EQ(smooth.points[i * 3], points[i]);

    const Outline corners =
        outlineOf({Element::Primitive,
                   Shape{.kind = Shape::RoundRectangle, .points = {{0, 0}, {20, 10}}, .radiusX = 4, .radiusY = 2}});
    ASSERT_EQ(corners.countContours(), 1u);
    // This covers the control points too, not just the ends of the curves.
    for (const RealPoint& point : corners.points)
        EXPECT_TRUE(point.x >= 0 && point.x <= 20 && point.y >= 0 && point.y <= 10) << point.x << ' ' << point.y;

    // Two triangles. The points behind the last closing one belong to no polygon.
    constexpr auto close = EdgedPolygons::CloseVisible;
    const EdgedPolygons set{{{{0, 0}}, {{1, 0}}, {{0, 1}, close}, {{5, 5}}, {{6, 5}}, {{5, 6}, close}, {{9, 9}}}};
    EXPECT_EQ(outlineOf({Element::PolygonSet, set}).countContours(), 2u);
}
