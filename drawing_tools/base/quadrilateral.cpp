/*
 * Computes how a frame of four corners changes when a handle is dragged, with the intersections
 * and projections this needs. ApplyHandleDrag() picks a helper by the kind of handle. dragSide()
 * and dragCorner() work on a copy, and acceptConvex() takes it over only if it is convex. Sums use
 * 64 bits and products 128, and Point64::point() clamps on the way back to POINT.
 */
#include "drawing_tools/base/quadrilateral.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "drawing/geometry/bezier.h"

namespace {
struct Point64 {
    int64_t x, y;
    Point64(int64_t x, int64_t y)
        : x(x)
        , y(y) {}
    Point64(POINT p)
        : x(p.x)
        , y(p.y) {}
    Point64 operator+(Point64 p) const { return {x + p.x, y + p.y}; }
    Point64 operator-(Point64 p) const { return {x - p.x, y - p.y}; }
    POINT point() const {
        constexpr int64_t most = INT32_MAX;
        return {LONG(std::clamp(x, -most, most)), LONG(std::clamp(y, -most, most))};
    }
};
using Wide = __int128;
// Differences of 32-bit coordinates can reach 2^32 and their products 2^64, too much for int64_t.
// The result is 0 for parallel vectors.
Wide cross(Point64 a, Point64 b) { return Wide(a.x) * b.y - Wide(a.y) * b.x; }

// Returns nothing if the lines are parallel.
std::optional<Point64> meet(Point64 a0, Point64 a1, Point64 b0, Point64 b1) {
    const Point64 a = a1 - a0, b = b1 - b0;
    const Wide divisor = cross(a, b);
    if (divisor == 0) return std::nullopt;
    // The intersection is a0 + a * part / divisor. For the lines (0, 0)-(10, 0) and (4, -5)-(4,
    // 5), part is 40 and divisor 100, which gives (4, 0).
    const Wide part = cross(b0 - a0, b);
    return Point64(int64_t((a0.x * divisor + a.x * part) / divisor), int64_t((a0.y * divisor + a.y * part) / divisor));
}

bool isInBox(POINT p, POINT a, POINT b, int margin = 0) {
    const auto isBetween = [margin](int64_t value, int64_t from, int64_t to) {
        return value >= std::min(from, to) - margin && value <= std::max(from, to) + margin;
    };
    return isBetween(p.x, a.x, b.x) && isBetween(p.y, a.y, b.y);
}

// Coinciding corners leave a side without a direction, so meet() finds nothing. ApplyHandleDrag()
// moves such frames freely; otherwise a frame with its corners at one point couldn't be opened up.
bool hasEqualCorners(const Quadrilateral& frame) {
    for (int i = 0; i < 4; ++i)
        for (int k = 0; k < i; ++k)
            if (frame[i] == frame[k]) return true;
    return false;
}

void acceptConvex(Quadrilateral& frame, const Quadrilateral& changed) {
    if (IsConvexQuad(changed)) frame = changed;
}

void dragSide(Quadrilateral& frame, int side, POINT target, bool isFree) {
    const int first = side, second = (side + 1) % 4;
    const Point64 way = Point64(target) - halfway(frame[first], frame[second]);
    const Point64 a = way + frame[first], b = way + frame[second];
    Quadrilateral changed = frame;
    if (isFree) {
        changed[first] = a.point();
        changed[second] = b.point();
    } else {
        // Cuts the shifted line with the adjacent sides, so movement along the side has no effect.
        // In a rectangle from (0, 0) to (10, 10), dragging side 0 to (7, -5) moves its ends to (0,
        // -5) and (10, -5).
        const auto one = meet(a, b, frame[first], frame[(side + 3) % 4]);
        const auto other = meet(a, b, frame[second], frame[(side + 2) % 4]);
        if (!one || !other) return;
        changed[first] = one->point();
        changed[second] = other->point();
    }
    acceptConvex(frame, changed);
}

void distortCorner(Quadrilateral& frame, int corner, POINT target) {
    const POINT before = frame[(corner + 3) % 4], behind = frame[(corner + 1) % 4];
    Quadrilateral changed = frame;
    changed[corner] = target;
    if (!IsConvexQuad(changed)) { // stops at the diagonal
        // Between the neighbours (10, 0) and (0, 10), the target (2, 2) lands on (5, 5).
        const POINT foot = ProjectPointOnLine(before, behind, target);
        const bool isFirstNearer = distance(target, before) < distance(target, behind);
        changed[corner] = isInBox(foot, before, behind) ? foot : isFirstNearer ? before : behind;
    }
    frame = changed;
}

void dragCorner(Quadrilateral& frame, int corner, POINT target) {
    const int opposite = (corner + 2) % 4;
    Quadrilateral changed = frame;
    changed[corner] = target;
    // The opposite corner stays, and both neighbours slide along their sides towards or away from
    // it. With (0, 0) opposite, dragging (10, 10) to (15, 20) moves (0, 10) to (0, 20) and (10, 0)
    // to (15, 0).
    for (const int neighbour : {(corner + 1) % 4, (corner + 3) % 4}) {
        const Point64 along = Point64(target) + (Point64(frame[neighbour]) - frame[corner]);
        const auto place = meet(target, along, frame[opposite], frame[neighbour]);
        if (!place) return;
        changed[neighbour] = place->point();
    }
    acceptConvex(frame, changed);
}
} // namespace

POINT GetHandlePoint(const Quadrilateral& frame, int handle) {
    if (handle < firstCorner || handle > center) return {};
    if (handle == center) {
        POINT meeting;
        SegmentIntersection(halfway(frame[0], frame[1]), halfway(frame[2], frame[3]), halfway(frame[1], frame[2]),
                            halfway(frame[3], frame[0]), meeting);
        // Frames without a width or height have parallel lines.
        return meeting.x == nowhere ? halfway(halfway(frame[0], frame[2]), halfway(frame[1], frame[3])) : meeting;
    }
    const int corner = (handle - 1) / 2;
    return isSide(handle) ? halfway(frame[corner], frame[(corner + 1) % 4]) : frame[corner];
}

bool SegmentIntersection(POINT a0, POINT a1, POINT b0, POINT b1, POINT& out) {
    // A shared end is returned unrounded, also for parallel segments, where meet() finds nothing.
    for (const POINT& end : {a0, a1})
        if (end == b0 || end == b1) {
            out = end;
            return true;
        }
    const auto meeting = meet(a0, a1, b0, b1);
    out = meeting ? meeting->point() : POINT{nowhere, nowhere};
    return meeting && isInBox(out, a0, a1) && isInBox(out, b0, b1);
}

POINT ProjectPointOnLine(POINT a, POINT b, POINT point) {
    const Point64 way = Point64(b) - a, toPoint = Point64(point) - a;
    const Wide length = Wide(way.x) * way.x + Wide(way.y) * way.y;
    if (length == 0) return a;
    const Wide part = Wide(way.x) * toPoint.x + Wide(way.y) * toPoint.y;
    return Point64(int64_t((a.x * length + way.x * part) / length), int64_t((a.y * length + way.y * part) / length))
        .point();
}

// Turns of 0 count for neither direction, so flat frames pass, and so do mirrored ones.
bool IsConvexQuad(const Quadrilateral& frame) {
    bool turnsLeft = false, turnsRight = false;
    for (int i = 0; i < 4; ++i) {
        const Point64 corner = frame[(i + 1) % 4];
        const Wide turn = cross(corner - frame[i], Point64(frame[(i + 2) % 4]) - corner);
        turnsLeft = turnsLeft || turn > 0;
        turnsRight = turnsRight || turn < 0;
    }
    return !turnsLeft || !turnsRight;
}

void ApplyHandleDrag(Quadrilateral& frame, int handle, POINT target, bool distort) {
    if (handle < firstCorner || handle > center) return;
    const bool isFree = distort || hasEqualCorners(frame);
    const int corner = (handle - 1) / 2;
    if (handle == center) {
        const Point64 way = Point64(target) - GetHandlePoint(frame, center);
        for (POINT& each : frame)
            each = (way + each).point();
    } else if (isSide(handle)) {
        dragSide(frame, corner, target, isFree);
    } else if (isFree) {
        distortCorner(frame, corner, target);
    } else {
        dragCorner(frame, corner, target);
    }
}

// An odd index belongs to the second corner of its side: 6 and 7 both lie on side 3, which ends at
// corner 0.
POINT ProjectOnCornerSide(const Quadrilateral& frame, int index, POINT point, double& ratio) {
    const POINT a = frame[index / 2], b = frame[(index / 2 + 1) % 4];
    const POINT corner = index % 2 ? b : a, other = index % 2 ? a : b;
    double shortest = distance(frame[3], frame[0]);
    for (int i = 0; i < 3; ++i)
        shortest = std::min(shortest, distance(frame[i], frame[i + 1]));
    POINT foot;
    ToLine(a, b, point, foot);
    ratio = 0;
    if (shortest == 0 || !isInBox(foot, a, b, 2)) return corner;
    // If the shortest side is 100, a foot 30 away from the corner gives 0.6. One 70 away is capped
    // to 1, and half the shortest side then sets the point.
    ratio = std::min(2 * distance(foot, corner) / shortest, 1.0);
    return ratio < 1 ? foot : DilateLine(corner, other, shortest / 2 / distance(a, b));
}
