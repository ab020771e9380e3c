/*
 * Builds outlines of rectangles and ellipses in frames of four corners, and maps points from one
 * frame to another. The shapes are first collected in a Path, where a curve adds only its start
 * and two control points, so the next node has to be its end. toOutline then copies the path into
 * an outline, which is released to the caller. Ellipses consist of four Bézier quarters, and arcs
 * are made by splitting these. Coordinates are calculated as double, since differences of 32-bit
 * integers could overflow.
 */
#include "drawing/geometry/shapes.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// Position of the control points of a quarter ellipse, relative to the distance between node and corner.
constexpr double quarterReach = 0.5547219f;

POINT subtract(POINT a, POINT b) { return {cut(double(a.x) - b.x), cut(double(a.y) - b.y)}; }

// Returns the point at the relative position `part` between a and b. Only the result is rounded.
POINT along(POINT a, POINT b, double part) {
    return toPoint<POINT>(a.x + part * (double(b.x) - a.x), a.y + part * (double(b.y) - a.y));
}

// A vector of the given length in the direction from one corner to another.
POINT offset(POINT from, POINT to, double length) {
    const double side = distance(from, to);
    // Equal points have no direction, and the division below needs a length. From (0, 0) to (30,
    // 40), a length of 10 gives (6, 8).
    if (side == 0) return {};
    return toPoint<POINT>(length * (double(to.x) - from.x) / side, length * (double(to.y) - from.y) / side);
}

// Replaces a corner: the outline leaves the previous side at `in` and reaches the next side at `out`.
struct CutCorner {
    POINT in, control1, control2, out;
};

// With the corner at (0, 0), `before` at (0, 100), `after` at (100, 0) and a size of 20, `in` is
// (0, 20) and `out` is (20, 0). The control points lead towards the corner, or towards (20, 20) if
// it is inverted, so that the curve bends inwards.
CutCorner cutCorner(POINT before, POINT corner, POINT after, unsigned kind, double size) {
    const POINT forward = offset(corner, after, size);
    const POINT out = moved(corner, forward);
    if (kind == cornerInvertedRound) {
        const POINT back = offset(corner, before, size);
        const POINT in = moved(corner, back);
        return {in, along(in, moved(in, forward), quarterReach), along(out, moved(out, back), quarterReach), out};
    }
    const POINT in = subtract(corner, offset(before, corner, size));
    return {in, along(in, corner, quarterReach), along(out, corner, quarterReach), out};
}

using Curve = std::array<POINT, 4>;

// A quarter of the ellipse, from the centre of one side around a corner to the centre of the next side.
Curve quarter(POINT from, POINT corner, POINT to) {
    return {from, along(from, corner, quarterReach), along(to, corner, quarterReach), to};
}

Curve firstPart(const Curve& c, double t) {
    POINT a, b, unused1, unused2;
    const POINT point = BreakBezier(c[0], c[1], c[2], c[3], a, b, unused1, unused2, t);
    return {c[0], a, b, point};
}
Curve secondPart(const Curve& c, double t) {
    POINT unused1, unused2, a, b;
    const POINT point = BreakBezier(c[0], c[1], c[2], c[3], unused1, unused2, a, b, t);
    return {point, a, b, c[3]};
}

int wholeDegrees(float radians) {
    double degrees = std::fmod(double(radians) * 57.29577951308232, 360);
    // fmod keeps the sign, so -90 becomes 270. The remainder below turns a 360 that comes from
    // rounding into 0, as `arc` needs 0 to 359.
    if (degrees < 0) degrees += 360;
    return cutHalf(degrees) % 360;
}

// An arc between two different angles in whole degrees. The flag of its last node isn't set yet.
Path arc(const std::array<Curve, 4>& quarters, int start, int end) {
    Path path;
    // At most five curves of three nodes and a last node: an arc from 60 to 30 degrees uses
    // quarter 0 at both ends.
    path.reserve(16);
    auto addCurve = [&](const Curve& c) { path.addCurve(c[0], c[1], c[2]); };
    // An end on a border belongs to the quarter before it: 90 is part 1 of quarter 0, not part 0
    // of quarter 1. Only an end of 0 has part 0.
    const int startQuarter = start / 90, endQuarter = end == 0 ? 0 : (end - 1) / 90;
    const double startPart = start % 90 / 90.0, endPart = end == 0 ? 0 : (end - endQuarter * 90) / 90.0;
    Curve first = quarters[size_t(startQuarter)];
    if (startPart > 0) first = secondPart(first, startPart);
    // From 30 to 60 degrees, the curve left after the split at 1/3 is split again at (2/3 - 1/3) /
    // (1 - 1/3) = 1/2, as positions now count from its new start. From 60 to 30 the arc goes round
    // through all the other quarters, hence `start < end`.
    if (startQuarter == endQuarter && start < end) {
        if (endPart < 1) first = firstPart(first, (endPart - startPart) / (1 - startPart));
        addCurve(first);
        path.add(first[3], nodeLine);
        return path;
    }
    addCurve(first);
    for (int i = (startQuarter + 1) % 4; i != endQuarter; i = (i + 1) % 4)
        addCurve(quarters[size_t(i)]);
    Curve last = quarters[size_t(endQuarter)];
    if (endPart == 0) {
        path.add(last[0], nodeLine);
        return path;
    }
    if (endPart < 1) last = firstPart(last, endPart);
    addCurve(last);
    path.add(last[3], nodeLine);
    return path;
}

using Frame = std::array<POINT, 4>;

Path rectangle(const Frame& c, unsigned kind, float ratio) {
    Path path;
    path.closed = true;
    path.reserve(17); // four rounded corners
    if (ratio == 0 || kind < cornerRound || kind > cornerChamfer) {
        for (POINT corner : c)
            path.add(corner, nodeLine);
        path.add(c[0], nodeEnd);
        return path;
    }
    double shortest = distance(c[3], c[0]);
    for (size_t i = 0; i < 3; ++i)
        shortest = std::min(shortest, distance(c[i], c[i + 1]));
    // At a ratio of 1, the cuts of two corners meet in the middle of the shortest side.
    const double size = ratio * (shortest / 2);
    // Used for both the first and the last node, so that the path ends exactly where it starts.
    const CutCorner first = cutCorner(c[3], c[0], c[1], kind, size);
    path.add(first.out, nodeLine);
    for (size_t i = 1; i <= 4; ++i) {
        const CutCorner corner = i == 4 ? first : cutCorner(c[i - 1], c[i], c[(i + 1) % 4], kind, size);
        if (kind == cornerChamfer)
            path.add(corner.in, nodeLine);
        else
            path.addCurve(corner.in, corner.control1, corner.control2);
        path.add(corner.out, i == 4 ? nodeEnd : nodeLine);
    }
    return path;
}

Path ellipse(const Frame& c, int from, int to, bool open) {
    const POINT m12 = halfway(c[0], c[1]), m23 = halfway(c[1], c[2]), m34 = halfway(c[2], c[3]),
                m41 = halfway(c[3], c[0]);
    // Angle 0 is the middle of the side from c[1] to c[2], and angles grow towards c[0]. Each
    // quarter must start where the previous one ends, because addCurve doesn't store the end.
    const std::array<Curve, 4> quarters = {quarter(m23, c[1], m12), quarter(m12, c[0], m41), quarter(m41, c[3], m34),
                                           quarter(m34, c[2], m23)};
    const POINT center = frameCenter(c.data());
    const bool flat = center == noPoint || IsOnPoint(center, m12, 1) || IsOnPoint(center, m23, 1) ||
                      IsOnPoint(center, m34, 1) || IsOnPoint(center, m41, 1);
    Path path;
    // Equal angles give the whole ellipse, as 0 and 360 degrees both arrive as 0. In a flat frame
    // the angles are ignored.
    if (from == to || flat) {
        for (const Curve& curve : quarters)
            path.addCurve(curve[0], curve[1], curve[2]);
        path.add(m23, nodeEnd);
        path.closed = true;
    } else {
        path = arc(quarters, from, to);
        if (!open) {
            // Makes a sector, over the centre and back to the start. `add` takes points by value,
            // so points[0] may come from the vector that grows.
            path.add(center, nodeLine);
            path.add(path.points[0], nodeLine);
            path.closed = true;
        }
        path.flags.back() = nodeEnd;
    }
    return path;
}

// Returns the relative position of the point between a and b.
double share(POINT point, POINT a, POINT b) {
    // Projects the point onto the line: (4, 7) between (0, 0) and (10, 0) gives 0.4. The result
    // can lie outside 0 to 1.
    const double dx = double(b.x) - a.x, dy = double(b.y) - a.y, square = dx * dx + dy * dy;
    return square > 0 ? ((double(point.x) - a.x) * dx + (double(point.y) - a.y) * dy) / square : 0;
}

// If the frame is flat, apart from rounding errors, returns the two corners with the largest distance.
std::optional<std::pair<size_t, size_t>> endsOfFlatFrame(const POINT* corners) {
    // Sides are preferred to diagonals.
    constexpr std::pair<size_t, size_t> pairs[] = {{0, 1}, {0, 3}, {1, 2}, {3, 2}, {0, 2}, {1, 3}};
    const auto ends = *std::ranges::max_element(
        pairs, {}, [&](const auto& pair) { return distance(corners[pair.first], corners[pair.second]); });
    const POINT a = corners[ends.first], b = corners[ends.second];
    constexpr double rounding = 0.75;
    const auto isOnLine = [&](POINT corner) { return std::abs(DetectSide(a, b, corner)) <= rounding * distance(a, b); };
    return std::all_of(corners, corners + 4, isOnLine) ? std::optional(ends) : std::nullopt;
}
} // namespace

POINT frameCenter(const POINT* c) {
    const POINT m12 = halfway(c[0], c[1]), m23 = halfway(c[1], c[2]), m34 = halfway(c[2], c[3]),
                m41 = halfway(c[3], c[0]);
    POINT center;
    // Intersects the two lines that join the middles of opposite sides. The result can be noPoint,
    // which `ellipse` checks for.
    IntersectLines(&m23, &m41, &m12, &m34, &center);
    return center;
}

tagMEGAPPLINE* CreateMegaPPLineAsRectangle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                           unsigned kind, float ratio) {
    return exported([&] { return toOutline(rectangle({*p1, *p2, *p3, *p4}, kind, ratio)); }).release();
}

tagMEGAPPLINE* CreateMegaPPLineAsCircle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4, float start,
                                        float end, int open) {
    return exported([&] {
               return toOutline(ellipse({*p1, *p2, *p3, *p4}, wholeDegrees(start), wholeDegrees(end), open != 0));
           })
        .release();
}

void mrCountRectFromCenterAndAngle(const POINT* center, const POINT* point, POINT* q1, POINT* q2, POINT* q3,
                                   POINT* q4) {
    // `point` becomes the middle of the side from q2 to q3, where `ellipse` has its angle 0.
    // Centre (0, 0) and point (10, 0) give (-10, 10), (10, 10), (10, -10) and (-10, -10).
    const double x = center->x, y = center->y, dx = point->x - x, dy = point->y - y;
    *q1 = {cut(x - dx - dy), cut(y - dy + dx)};
    *q2 = {cut(x + dx - dy), cut(y + dy + dx)};
    *q3 = {cut(x + dx + dy), cut(y + dy - dx)};
    *q4 = {cut(x - dx + dy), cut(y - dy - dx)};
}

// Writes 121 points, so `out` must have room for them. Neighbouring quarters both write their
// common point, and out[120] repeats out[0]. The points run in the opposite direction to the
// angles of `ellipse`.
void SampleFrameEllipse(const POINT* c, POINT* out) {
    for (int side = 0; side < 4; ++side) {
        const POINT corner = c[(side + 1) % 4];
        const Curve curve = quarter(halfway(c[side], corner), corner, halfway(corner, c[(side + 2) % 4]));
        const DCurve exact = {toPoint<RealPoint>(curve[0]), toPoint<RealPoint>(curve[1]), toPoint<RealPoint>(curve[2]),
                              toPoint<RealPoint>(curve[3])};
        for (int i = 0; i <= 30; ++i)
            out[side * 30 + i] = toPoint<POINT>(curvePoint(exact, i / 30.0));
    }
}

POINT MapPointBetweenFrames(const POINT* from, const POINT* to, const POINT* point) {
    const POINT a = from[0], b = from[1], c = from[2], d = from[3], p = *point;
    // A flat frame has no usable grid, so only the position along its line counts.
    if (const auto ends = endsOfFlatFrame(from))
        return along(to[ends->first], to[ends->second], share(p, from[ends->first], from[ends->second]));
    // Returns a second point of the grid line through p: the intersection of two opposite sides, or a point in their
    // direction if they are parallel.
    auto second = [&](POINT a1, POINT a2, POINT b1, POINT b2) {
        POINT vanishing;
        IntersectLines(&a1, &a2, &b1, &b2, &vanishing);
        return vanishing == noPoint ? moved(p, subtract(a2, a1)) : vanishing;
    };
    // Returns the relative position on a side where the grid line through p crosses it.
    auto ratio = [&](POINT onGrid, POINT side1, POINT side2) {
        POINT crossing;
        IntersectLines(&p, &onGrid, &side1, &side2, &crossing);
        if (crossing == noPoint) return share(p, side1, side2);
        const double side = distance(side1, side2);
        return side > 0 ? distance(side1, crossing) / side : 0;
    };
    // In the square (0, 0), (100, 0), (100, 100), (0, 100), the point (25, 50) gets 0.25 for top
    // and bottom and 0.5 for left and right. In a target square of twice the size, the lines from
    // (0, 100) to (200, 100) and from (50, 0) to (50, 200) then meet at (50, 100).
    const POINT across = second(a, d, c, b), down = second(a, b, c, d);
    const double left = ratio(down, a, d), right = ratio(down, b, c);
    const double top = ratio(across, a, b), bottom = ratio(across, d, c);
    const POINT n1 = along(to[0], to[3], left), n2 = along(to[1], to[2], right);
    const POINT n3 = along(to[0], to[1], top), n4 = along(to[3], to[2], bottom);
    POINT result;
    IntersectLines(&n1, &n2, &n3, &n4, &result);
    const auto within = [](double part) { return std::clamp(part, 0.0, 1.0); };
    // Estimates the place by interpolation alone, which needs no intersection and so works for
    // parallel lines too.
    const POINT between = along(along(to[0], to[1], within(top)), along(to[3], to[2], within(bottom)),
                                (within(left) + within(right)) / 2);
    // If the intersection is very far away, the lines are parallel apart from rounding errors.
    const double size = std::max(distance(to[0], to[2]), distance(to[1], to[3]));
    return distance(result, between) > size ? between : result;
}
