/*
 * Checks the outlines built for rectangles, ellipses, polygons and stars, and how they are
 * flattened. Small shapes are written as strings of coordinates and link numbers and compared
 * exactly. Large ones are flattened and compared by area, where the rounding of single points
 * hardly matters. The other tests cover the direction of arcs, rounding at negative coordinates,
 * and paths with invalid links.
 */
#include "v3_engine/geometry/node_path.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {
constexpr Frame small = {{{0, 0}, {100, 0}, {100, 40}, {0, 40}}};
constexpr Frame wide = {{{0, 0}, {100000, 0}, {100000, 60000}, {0, 60000}}};
constexpr Frame slanted = {{{-50000, -40000}, {40000, -20000}, {60000, 50000}, {-30000, 30000}}};

std::string text(const std::vector<POINT>& points) {
    std::string text;
    for (const POINT point : points)
        text += std::to_string(point.x) + "," + std::to_string(point.y) + " ";
    return text;
}
// A node is written as its place and its two link values, first inward, then outward. So 80,0:12
// is reached by a straight line (1) and starts a curve (2).
std::string text(const NodePath& path) {
    std::string text;
    for (const PathNode& node : path.nodes)
        text += std::to_string(node.point.x) + "," + std::to_string(node.point.y) + ":" + std::to_string(int(node.in)) +
                std::to_string(int(node.out)) + " ";
    return text;
}

// The shoelace formula: the cross products of successive points add up to twice the area, and the
// absolute value makes the direction irrelevant. The path has to repeat its first point, or the
// closing edge would be missing. The products are doubles, since 100000 times 60000 doesn't fit
// into 32 bits.
double area(const NodePath& path) {
    const std::vector<POINT> points = flattened(path.nodes);
    double twice = 0;
    for (size_t i = 0; i + 1 < points.size(); ++i)
        twice += double(points[i].x) * points[i + 1].y - double(points[i + 1].x) * points[i].y;
    return std::abs(twice) / 2;
}
} // namespace

TEST(NodePath, nodes) {
    const Frame ellipse = {{{0, 0}, {100, 0}, {100, 60}, {0, 60}}};
    // 360 and 0 degrees are the same direction, so that case gives the whole ellipse. Style 9 is
    // unknown and gets sharp corners in spite of its radius.
    const std::pair<std::string, NodePath> cases[] = {
        {"0,0:01 100,0:11 100,40:11 0,40:11 0,0:10 ", rectanglePath(small)},
        {"0,0:01 100,0:11 100,40:11 0,40:11 0,0:10 ", rectanglePath(small, CornerStyle(9), 10)},
        {"10,0:01 90,0:11 100,10:11 100,30:11 90,40:11 10,40:11 0,30:11 0,10:11 10,0:10 ",
         rectanglePath(small, CornerStyle::chamfered, 10)},
        // The radius is limited to half the height.
        {"20,0:01 80,0:12 91,0:23 100,9:34 100,20:41 100,20:12 100,31:23 91,40:34 80,40:41 20,40:12 9,40:23 0,31:34 "
         "0,20:41 0,20:12 0,9:23 9,0:34 20,0:40 ",
         rectanglePath(small, CornerStyle::rounded, 30)},
        {"50,0:02 78,0:23 100,13:34 100,30:42 100,47:23 78,60:34 50,60:42 22,60:23 0,47:34 0,30:42 0,13:23 22,0:34 "
         "50,0:40 ",
         ellipsePath(ellipse, 360, 0)},
        {"100,0:01 0,100:11 -100,0:11 0,-100:11 100,0:10 ", polygonPath({0, 0}, {100, 0}, 4)},
        {"100,0:01 0,50:11 -100,0:11 0,-50:11 100,0:10 ", starPath({0, 0}, {100, 0}, 2, 50)},
        {"", polygonPath({5, 5}, {5, 5}, 4)},
    };
    for (const auto& [nodes, path] : cases) {
        EXPECT_EQ(nodes, text(path));
        EXPECT_TRUE(path.closed);
    }
}

// The expected areas of the exact shapes are from another library.
TEST(NodePath, areas) {
    // The order of the angles decides which part remains: 10 to 5 is a thin slice, 5 to 10 the
    // rest, and together they have the area of the whole ellipse.
    struct {
        NodePath path;
        double area;
    } const cases[] = {
        {rectanglePath(wide, CornerStyle::rounded, 10000), 5914159235},
        {rectanglePath(wide, CornerStyle::inward, 10000), 5685840765},
        {ellipsePath(wide), 4712388518},
        {ellipsePath(slanted), 4633848710},
        {ellipsePath(wide, 30, 200, true), 2521863143},
        {ellipsePath(wide, 10, 5, true), 105777845},
        {ellipsePath(wide, 5, 10, true), 4606610674},
        {ellipsePath(wide, 20, 340, true), 817906094},
        {ellipsePath(wide, 90, 0, true), 1178097130},
        {ellipsePath(wide, 0, 90, true), 3534291389},
        {ellipsePath(wide, 47, 46, true), 11272603},
        {ellipsePath(slanted, 30, 200, true), 2408394681},
        {ellipsePath(slanted, 5, 10, true), 4572391842},
        {ellipsePath(slanted, 47, 46, true), 7460694},
        {starPath({0, 0}, {50000, 0}, 7, 50), 3796482717},
        {polygonPath({0, 0}, {50000, 0}, 6), 6495190528},
    };
    for (const auto& [path, expected] : cases) {
        // The quotient makes the tolerance relative: 0.6 percent for a thin slice as well as for a
        // whole ellipse.
        EXPECT_NEAR(1, area(path) / expected, 0.006) << text(path);
        EXPECT_TRUE(path.closed);
    }
}

TEST(NodePath, arcsRunFromTheFirstAngleToTheSecond) {
    // From the top (90) clockwise to the right (0) is a quarter, so one curve of four nodes is
    // enough.
    const NodePath open = ellipsePath(wide, 90, 0);
    EXPECT_EQ((POINT{50000, 0}), open.nodes.front().point);
    EXPECT_EQ((POINT{100000, 30000}), open.nodes.back().point);
    EXPECT_EQ(4u, open.nodes.size());
    EXPECT_FALSE(open.closed);
    EXPECT_EQ(31u, flattened(open.nodes).size());

    const NodePath pie = ellipsePath(wide, 90, 0, true);
    // Nodes 0 to 3 are the curve, so the centre comes next, before the return to the start.
    EXPECT_EQ((POINT{50000, 30000}), pie.nodes[4].point);
    EXPECT_EQ(pie.nodes.front().point, pie.nodes.back().point);

    // For a frame without height, angles are ignored.
    EXPECT_EQ(13u, ellipsePath({{{0, 0}, {100, 0}, {100, 0}, {0, 0}}}, 90, 0).nodes.size());
}

TEST(NodePath, curvesCloseLeftOfTheOrigin) {
    const Frame left = {{{-300, -300}, {-201, -300}, {-201, -201}, {-300, -201}}};
    const std::vector<POINT> points = flattened(ellipsePath(left).nodes);
    EXPECT_EQ(points.front(), points.back());

    // A curve has the same points relative to its start, wherever it is.
    const auto here = flattenedCubic({0, 0}, {0, 31}, {33, 47}, {50, 0});
    const auto there = flattenedCubic({-70, -80}, {-70, -49}, {-37, -33}, {-20, -80});
    for (size_t i = 0; i < here.size(); ++i)
        EXPECT_EQ(here[i], (POINT{there[i].x + 70, there[i].y + 80})) << i;
    // Evenly spaced control points make x grow evenly, 30 units in 30 steps, so point 7 is at 7.
    // Truncating a value slightly below it would give 6.
    EXPECT_EQ((POINT{7, 0}), flattenedCubic({0, 0}, {10, 0}, {20, 0}, {30, 0})[7]);
}

TEST(NodePath, flatteningStopsAtBadLinks) {
    const auto straight = NodeLink::straight, curve = NodeLink::firstLeg;
    // The second node starts a curve, but a curve needs three more nodes and one is left, so the
    // path ends at 9,0.
    EXPECT_EQ("0,0 9,0 ", text(flattened({{{0, 0}, {}, straight}, {{9, 0}, straight, curve}, {{9, 9}, curve, {}}})));
    EXPECT_EQ("0,0 ", text(flattened({{{0, 0}, {}, NodeLink(77)}, {{9, 0}, straight, {}}})));
    EXPECT_EQ("", text(flattened({})));
}
