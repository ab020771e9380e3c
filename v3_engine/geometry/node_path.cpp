/*
 * Builds the node paths of shapes and flattens curves into points. A path has to begin with
 * moveTo(), because link() and arcTo() read its last node. A cubic curve adds three nodes, two
 * control points and the end, and flattened() steps through the nodes on that assumption. Rounded
 * corners and whole ellipses are made by arcTo(), parts of an ellipse are cut from the quarters in
 * FrameEllipse, and polygons and stars share regularPath().
 */
#include "v3_engine/geometry/node_path.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <span>

#include "drawing/geometry/bezier.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// flattenedCubic() returns 31 points, one more than this, to include both ends. The two numbers
// must change together.
constexpr int steps = 30; // the number of straight pieces of a flattened curve
// The distance of a quarter ellipse's control points from its ends, as a part of the way to the corner.
constexpr double arcReach = 0.5547219;
// Limits the nodes that regularPath() creates. A star has two corners for each tip, so it can
// still reach 200001 nodes.
constexpr uint32_t mostCorners = 100000; // a damaged file can contain any number

POINT operator+(POINT a, POINT b) { return moved(a, b); }
// Subtracts as doubles, since the difference of two large coordinates of opposite sign can
// overflow an int.
POINT operator-(POINT a, POINT b) { return {cut(double(a.x) - b.x), cut(double(a.y) - b.y)}; }

// Halves go up whatever the sign: 2.5 gives 3 and -2.5 gives -2.
int roundedDown(double value) { return cut(std::floor(value + 0.5)); }

POINT towards(POINT from, POINT corner) {
    return {cutHalf((double(corner.x) - from.x) * arcReach + from.x),
            cutHalf((double(corner.y) - from.y) * arcReach + from.y)};
}

// A point on the circle around the centre; the angle counts from +x towards +y.
POINT onCircle(POINT center, double radius, double angle) {
    return {cut(center.x + radius * std::cos(angle)), cut(center.y + radius * std::sin(angle))};
}

// The ellipse in a frame, as four curves. Positions on it count from the middle of the first side; each quarter is 1.
class FrameEllipse {
public:
    // Quarter i runs from the middle of side i to the middle of the next side, bending towards the
    // corner between them. Neighbouring quarters compute their common end from the same two
    // corners, so they meet exactly.
    explicit FrameEllipse(const Frame& frame) {
        for (size_t i = 0; i < 4; ++i) {
            const POINT corner = frame[(i + 1) % 4];
            const POINT from = halfway(frame[i], corner), to = halfway(corner, frame[(i + 2) % 4]);
            const POINT curve[] = {from, towards(from, corner), towards(to, corner), to};
            std::ranges::transform(curve, quarters[i].begin(), [](POINT p) { return toPoint<RealPoint>(p); });
        }
    }

    // Where the ray from the centre in this direction intersects the ellipse; nullopt if the frame is flat.
    std::optional<double> place(POINT center, uint32_t degrees) const {
        const double angle = degrees % 360 * std::numbers::pi / 180;
        // y is negated, so angles turn from +x towards -y, the opposite of onCircle(): 90 degrees
        // is the direction (0, -1).
        const double x = std::cos(angle), y = -std::sin(angle);
        // The cross product of the direction and the vector from the centre to p. It is 0 on the
        // line through the centre and changes its sign across it.
        auto side = [&](RealPoint p) { return x * (p.y - center.y) - y * (p.x - center.x); };
        for (size_t quarter = 0; quarter < 4; ++quarter)
            for (int i = 0; i < steps; ++i) {
                const RealPoint a = curvePoint(quarters[quarter], double(i) / steps);
                const RealPoint b = curvePoint(quarters[quarter], double(i + 1) / steps);
                const double before = side(a), after = side(b);
                // Without a change of sign the piece doesn't cross the line. Past this check
                // `before` and `after` differ, so the division can't be by zero: 3 and -1 give the
                // part 0.75.
                if ((before <= 0) == (after <= 0)) continue;
                const double part = before / (before - after);
                const double ahead =
                    x * (a.x + part * (b.x - a.x) - center.x) + y * (a.y + part * (b.y - a.y) - center.y);
                // The line also meets the ellipse behind the centre; a ray goes only forwards.
                if (ahead <= 0) continue;
                // Rounded to the end of a quarter if it is close to that, to avoid a tiny piece of curve.
                const double found = double(quarter) + (i + part) / steps;
                // 3.99997 becomes 4, not 0, which is one reason why arc() takes the quarter modulo
                // 4.
                return std::abs(found - std::round(found)) < 1e-4 ? std::round(found) : found;
            }
        return std::nullopt;
    }

    // The part between two positions; `to` is at most 4 more than `from`.
    NodePath arc(double from, double to) const {
        NodePath path;
        path.moveTo(rounded(curvePoint(quarters[size_t(from) % 4], from - std::floor(from))));
        // Adds one curve for each quarter touched: 3.5 to 5.25 gives 3.5 to 4, 4 to 5 and 5 to
        // 5.25, on the quarters 3, 0 and 1.
        while (from < to) {
            const double quarter = std::floor(from), end = std::min(to, quarter + 1);
            const DCurve part = curvePart(quarters[size_t(quarter) % 4], from - quarter, end - quarter);
            path.curveTo(rounded(part[1]), rounded(part[2]), rounded(part[3]));
            from = end;
        }
        return path;
    }

private:
    static POINT rounded(RealPoint p) { return {roundedDown(p.x), roundedDown(p.y)}; }
    std::array<DCurve, 4> quarters;
};

NodePath wholeEllipse(const Frame& frame) {
    NodePath path;
    path.moveTo(halfway(frame[0], frame[1]));
    for (size_t i = 1; i <= 4; ++i)
        path.arcTo(frame[i % 4], halfway(frame[i % 4], frame[(i + 1) % 4]));
    path.closed = true;
    return path;
}

POINT ellipseCenter(const Frame& frame) {
    const POINT center = handlePoint(frame, 9);
    // Without a usable handle point, takes the middle between the middles of two opposite sides.
    return center == noPoint ? halfway(halfway(frame[0], frame[1]), halfway(frame[2], frame[3])) : center;
}

// A regular polygon whose corners are alternately on circles of these radii.
NodePath regularPath(POINT center, POINT vertex, uint32_t corners, std::span<const double> radii) {
    NodePath path;
    path.closed = true;
    if (center == vertex) return path;
    // atan2() gets the vector from the vertex to the centre; taking off half a turn gives the
    // direction of the vertex, where the first corner goes.
    const double start = std::atan2(double(center.y) - vertex.y, double(center.x) - vertex.x) - std::numbers::pi;
    const double step = 2 * std::numbers::pi / (corners * double(radii.size()));
    path.nodes.reserve(corners * radii.size() + 1);
    for (uint32_t i = 0; i < corners * radii.size(); ++i) {
        const POINT point = onCircle(center, radii[i % radii.size()], start + i * step);
        i == 0 ? path.moveTo(point) : path.lineTo(point);
    }
    // With no corners the loop adds no node, and front() must not be called.
    if (!path.nodes.empty()) path.lineTo(path.nodes.front().point);
    return path;
}
} // namespace

void NodePath::link(POINT point, NodeLink kind) {
    // Both ends of a link carry its kind. The new node's `out` isn't set here; the next link does
    // that.
    nodes.back().out = kind;
    nodes.push_back({point, kind});
}

void NodePath::curveTo(POINT control1, POINT control2, POINT end) {
    link(control1, NodeLink::firstLeg);
    link(control2, NodeLink::middleLeg);
    link(end, NodeLink::lastLeg);
}

void NodePath::arcTo(POINT corner, POINT end) {
    curveTo(towards(nodes.back().point, corner), towards(end, corner), end);
}

std::array<POINT, 31> flattenedCubic(POINT start, POINT control1, POINT control2, POINT end) {
    const DCurve curve = {toPoint<RealPoint>(start), toPoint<RealPoint>(control1), toPoint<RealPoint>(control2),
                          toPoint<RealPoint>(end)};
    std::array<POINT, 31> points;
    for (size_t i = 0; i < points.size(); ++i) {
        const RealPoint place = curvePoint(curve, double(i) / steps);
        points[i] = {roundedDown(place.x), roundedDown(place.y)};
    }
    return points;
}

NodePath nodePathOf(const Outline::Contour& contour, const std::function<POINT(const RealPoint&)>& place,
                    EmptyLines emptyLines) {
    NodePath path;
    path.moveTo(place(contour.start()));
    contour.trace(
        [&](const RealPoint& to) {
            // Compares the points after placing them, so a short line whose ends fall on the same
            // point is dropped too. Curves are kept in any case.
            if (const POINT end = place(to); end != path.nodes.back().point || emptyLines == EmptyLines::Kept)
                path.lineTo(end);
        },
        [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
            path.curveTo(place(control1), place(control2), place(end));
        });
    return path;
}

std::vector<POINT> flattened(const std::vector<PathNode>& nodes) {
    std::vector<POINT> points;
    auto add = [&](POINT point) {
        if (points.empty() || points.back() != point) points.push_back(point);
    };
    for (size_t i = 0; i < nodes.size();) {
        add(nodes[i].point);
        // A curve needs three more nodes. If they are missing, the next check ends the loop and
        // the points found so far are returned.
        const bool curve = nodes[i].out == NodeLink::firstLeg && i + 3 < nodes.size();
        if (!curve && nodes[i].out != NodeLink::straight) break;
        if (curve)
            std::ranges::for_each(
                flattenedCubic(nodes[i].point, nodes[i + 1].point, nodes[i + 2].point, nodes[i + 3].point), add);
        // Continues at the end node of the curve, whose point add() then ignores as a repetition.
        i += curve ? 3 : 1;
    }
    return points;
}

NodePath rectanglePath(const Frame& frame, CornerStyle style, int radius) {
    const bool known = style == CornerStyle::rounded || style == CornerStyle::inward || style == CornerStyle::chamfered;
    NodePath path;
    path.closed = true;
    std::array<double, 4> sides;
    for (size_t i = 0; i < 4; ++i) {
        sides[i] = distance(frame[i], frame[(i + 1) % 4]);
        // At most half of the shortest side, so that neighbouring corners can't overlap: a side of
        // 31 allows 15.
        radius = std::min(radius, cut(sides[i]) / 2);
    }
    // A side shorter than 2 makes the radius 0 and ends here, so the division by sides[i] below
    // can't be by zero.
    if (!known || radius <= 0) {
        path.moveTo(frame[0]);
        for (size_t i = 1; i <= 4; ++i)
            path.lineTo(frame[i % 4]);
        return path;
    }

    std::array<POINT, 4> inset; // the vector from each corner along the next side, as long as the radius
    for (size_t i = 0; i < 4; ++i) {
        const POINT from = frame[i], to = frame[(i + 1) % 4];
        inset[i] = {cut((double(to.x) - from.x) * radius / sides[i]), cut((double(to.y) - from.y) * radius / sides[i])};
    }
    path.moveTo(frame[0] + inset[0]);
    for (size_t i = 1; i <= 4; ++i) {
        // `before` lies on the side that leads to the corner, `after` on the one that leaves it.
        // The last round returns to frame[0] + inset[0], where the path began.
        const POINT corner = frame[i % 4], before = corner - inset[i - 1], after = corner + inset[i % 4];
        path.lineTo(before);
        if (style == CornerStyle::chamfered)
            path.lineTo(after);
        else
            path.arcTo(style == CornerStyle::rounded ? corner : before + after - corner, after);
    }
    return path;
}

NodePath ellipsePath(const Frame& frame, uint32_t angle1, uint32_t angle2, bool pie) {
    // Equal angles, also 0 and 360, mean the whole ellipse, without lines to the centre even for a
    // pie.
    if (angle1 % 360 == angle2 % 360) return wholeEllipse(frame);
    const FrameEllipse ellipse(frame);
    const POINT center = ellipseCenter(frame);
    const auto from = ellipse.place(center, angle1), to = ellipse.place(center, angle2);
    if (!from || !to) return wholeEllipse(frame);
    // Positions must increase along the arc: from 3.5 to 0.25 becomes 3.5 to 4.25, across the
    // start of the first quarter.
    NodePath path = ellipse.arc(*from, *to < *from ? *to + 4 : *to);
    path.closed = pie;
    if (pie) {
        path.lineTo(center);
        path.lineTo(path.nodes.front().point);
    }
    return path;
}

NodePath polygonPath(POINT center, POINT vertex, uint32_t corners) {
    const double radius = std::floor(distance(center, vertex));
    return regularPath(center, vertex, std::min(corners, mostCorners), std::array{radius});
}

NodePath starPath(POINT center, POINT vertex, uint32_t tips, uint32_t innerPercent) {
    const double radius = std::floor(distance(center, vertex));
    // Percent of the radius already cut to a whole number: 50 percent of 101 gives 50. The vertex
    // fixes the direction of the first tip, and the inner corners lie halfway between the tips.
    const double inner = std::floor(radius * innerPercent / 100);
    return regularPath(center, vertex, std::min(tips, mostCorners), std::array{radius, inner});
}
