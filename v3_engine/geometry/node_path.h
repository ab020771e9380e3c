// Outlines of the old shapes as nodes with links, and as the points that are drawn. What turns into curves shows the
// same outline as before, since both are made of the same nodes. They are apart from Outline because files keep their
// links.
#pragma once

#include <functional>
#include <vector>

#include "drawing/geometry/conversions.h"
#include "v3_engine/geometry/points.h"

// What joins a node to its neighbour; the two ends of a link name the same.
enum class NodeLink : int32_t { none, straight, firstLeg, middleLeg, lastLeg };

struct PathNode {
    POINT point;
    NodeLink in = NodeLink::none, out = NodeLink::none;
    bool operator==(const PathNode&) const = default;
};

// One row of nodes. A curve takes four: where it starts, its two control points, and where it ends.
class NodePath {
public:
    void moveTo(POINT point) { nodes = {{point}}; }
    void lineTo(POINT point) { link(point, NodeLink::straight); }
    void curveTo(POINT control1, POINT control2, POINT end);
    // A quarter of an ellipse around a corner of its frame.
    void arcTo(POINT corner, POINT end);

    std::vector<PathNode> nodes;
    bool closed = false;

private:
    void link(POINT point, NodeLink kind);
};

// One contour, each of whose points the caller places.
NodePath nodePathOf(const Outline::Contour& contour, const std::function<POINT(const RealPoint&)>& place,
                    EmptyLines emptyLines);

// Curves become 31 points, and no point emptyLines the one before it. Stops where the links make no sense.
std::vector<POINT> flattened(const std::vector<PathNode>& nodes);

// Rounded down after adding a half, so that a closed curve ends where it starts on either side of the origin.
std::array<POINT, 31> flattenedCubic(POINT start, POINT control1, POINT control2, POINT end);

// The kinds of corners that a rectangle can have, as files name them.
enum class CornerStyle : int32_t { sharp = 1, rounded, inward, chamfered };

// The radius is at most half the shortest side. A style that isn't known has sharp corners.
NodePath rectanglePath(const Frame& frame, CornerStyle style = CornerStyle::sharp, int radius = 0);
// The ellipse that touches the middles of the sides. With two different angles (whole degrees) only its part from the
// first to the second, in the order of the corners: clockwise while the frame isn't mirrored.
NodePath ellipsePath(const Frame& frame, uint32_t angle1 = 0, uint32_t angle2 = 0, bool pie = false);
// Empty when the first corner lies on the centre.
NodePath polygonPath(POINT center, POINT vertex, uint32_t corners);
NodePath starPath(POINT center, POINT vertex, uint32_t tips, uint32_t innerPercent);
