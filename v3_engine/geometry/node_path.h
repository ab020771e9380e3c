// The outlines of shapes as nodes with links, and as flattened points. A shape that is converted to curves looks the
// same as before, since both forms are made from the same nodes. These classes exist besides Outline because files
// store the links.
#pragma once

#include <functional>
#include <vector>

#include "drawing/geometry/conversions.h"
#include "v3_engine/geometry/points.h"

// How a node is joined to its neighbour. Both ends of a link have the same value.
enum class NodeLink : int32_t { none, straight, firstLeg, middleLeg, lastLeg };

struct PathNode {
    POINT point;
    NodeLink in = NodeLink::none, out = NodeLink::none;
    bool operator==(const PathNode&) const = default;
};

// One contour. A curve consists of four nodes: its start, its two control points, and its end.
class NodePath {
public:
    void moveTo(POINT point) { nodes = {{point}}; }
    void lineTo(POINT point) { link(point, NodeLink::straight); }
    void curveTo(POINT control1, POINT control2, POINT end);
    // Adds a quarter of an ellipse around a corner of its frame.
    void arcTo(POINT corner, POINT end);

    std::vector<PathNode> nodes;
    bool closed = false;

private:
    void link(POINT point, NodeLink kind);
};

// Converts one contour; `place` converts each of its points.
NodePath nodePathOf(const Outline::Contour& contour, const std::function<POINT(const RealPoint&)>& place,
                    EmptyLines emptyLines);

// Flattens a path. Curves become 31 points, and a point equal to the previous one is left out. Ends at the first
// invalid link.
std::vector<POINT> flattened(const std::vector<PathNode>& nodes);

// Rounds halves up, also for negative coordinates, so that a closed curve ends exactly where it starts.
std::array<POINT, 31> flattenedCubic(POINT start, POINT control1, POINT control2, POINT end);

// The kinds of corners of a rectangle, with their values in files.
enum class CornerStyle : int32_t { sharp = 1, rounded, inward, chamfered };

// The radius is limited to half the shortest side. Unknown styles have sharp corners.
NodePath rectanglePath(const Frame& frame, CornerStyle style = CornerStyle::sharp, int radius = 0);
// The ellipse that touches the middles of the frame's sides. With two different angles (in whole degrees) only the part
// from the first to the second, in the order of the frame's corners: clockwise unless the frame is mirrored.
NodePath ellipsePath(const Frame& frame, uint32_t angle1 = 0, uint32_t angle2 = 0, bool pie = false);
// These are empty if the centre and the vertex are equal.
NodePath polygonPath(POINT center, POINT vertex, uint32_t corners);
NodePath starPath(POINT center, POINT vertex, uint32_t tips, uint32_t innerPercent);
