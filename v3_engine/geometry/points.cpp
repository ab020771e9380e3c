/*
 * Moves, rotates, mirrors, skews and distorts single points, and finds intersections and the
 * handles of frames. Differences are calculated in double, so that distant coordinates can't
 * overflow, and the results are cut to integers at fixed steps; cutting elsewhere could change the
 * last unit. constrainToAngle first lets snapAngle15 turn the point, then slides it along the new
 * direction. The functions share no state.
 */
#include "v3_engine/geometry/points.h"

#include <cmath>
#include <numbers>

#include "drawing/geometry/shapes.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
constexpr double degree = std::numbers::pi / 180;

// The offset is cut before it is added, so its effect doesn't depend on where the point is: -10
// plus 0.5 stays -10, while cutting the sum of -9.5 would give -9.
POINT add(POINT a, double x, double y) { return {cut(double(a.x) + cut(x)), cut(double(a.y) + cut(y))}; }
// Truncates both halves before it adds them.
POINT roughMiddle(POINT a, POINT b) { return {a.x / 2 + b.x / 2, a.y / 2 + b.y / 2}; }
} // namespace

Frame frameOf(const RECT& box) {
    return {POINT{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
}

double pointAngle(POINT from, POINT to) { return directionAngle(from.x, from.y, to.x, to.y) / degree; }

POINT mapPointBetweenRects(const RECT& from, const RECT& to, POINT point) {
    auto map = [](int at, int fromLow, int fromHigh, int toLow, int toHigh) {
        if (fromLow == fromHigh) return at;
        const double extent = double(toHigh) - toLow;
        return cut(double(toLow) + cut((double(at) - fromLow) * extent / (double(fromHigh) - fromLow)));
    };
    return {map(point.x, from.left, from.right, to.left, to.right),
            map(point.y, from.top, from.bottom, to.top, to.bottom)};
}

POINT reflectAcrossLine(POINT p, POINT q, POINT point) {
    const double x = point.x, y = point.y, dx = double(q.x) - p.x, dy = double(q.y) - p.y;
    // Must come before the next test, which would take two equal points for a vertical line.
    if (p == q) return point;
    if (dx == 0) return {cut(2.0 * p.x - x), point.y};
    if (dy == 0) return {point.x, cut(2.0 * p.y - y)};
    // The signed distance from the line, in lengths of pq. For the line from (0,0) to (10,10) and
    // the point (5,0) it is 5 / 20 = 0.25, so x becomes 5 - 5 = 0 and y becomes 0 + 5 = 5.
    const double way = ((x - p.x) * dy / dx - y + p.y) / (dx + dy * dy / dx);
    return {cut(x - 2 * way * dy), cut(y + 2 * way * dx)};
}

POINT skewPoint(SkewSide side, const RECT& box, const Frame& to, POINT point) {
    const bool horizontal = side == SkewSide::top || side == SkewSide::bottom;
    if (horizontal ? box.top == box.bottom : box.left == box.right) return point;
    // These shares are 1 on the side they are named after and 0 on the opposite one. In a box that
    // is flat along the other axis, one of them divides by zero, but the given side doesn't use
    // that one.
    const double up = (double(box.bottom) - point.y) / (double(box.bottom) - box.top);
    const double left = (double(box.right) - point.x) / (double(box.right) - box.left);
    switch (side) {
    case SkewSide::top: return add(point, up * (double(to[1].x) - box.right), 0);
    case SkewSide::bottom: return add(point, (1 - up) * (double(to[2].x) - box.right), 0);
    case SkewSide::right: return add(point, 0, (1 - left) * (double(to[2].y) - box.bottom));
    case SkewSide::left: return add(point, 0, left * (double(to[3].y) - box.bottom));
    }
    return point;
}

POINT distortPoint(const Frame& from, const Frame& to, POINT point) {
    return MapPointBetweenFrames(from.data(), to.data(), &point);
}

POINT rotatePointAround(POINT center, float degrees, POINT point) {
    // In single precision, the sine of 30 degrees is exactly a half, so no unit is lost when the result is truncated.
    const auto sine = double(float(std::sin(double(degrees) * degree)));
    const auto cosine = double(float(std::cos(double(degrees) * degree)));
    const double dx = double(point.x) - center.x, dy = double(point.y) - center.y;
    return {cut(double(center.x) + cut(dx * cosine) + cut(dy * sine)),
            cut(double(center.y) + cut(dy * cosine) - cut(dx * sine))};
}

int snapAngle15(POINT center, POINT& point) {
    constexpr int step = 15;
    const int clockwise = int((360 - pointAngle(center, point))) % 360;
    const int rest = clockwise % step;
    // A rest of 8 or more goes to the next step. A point at about 8.5 degrees is at 351 clockwise,
    // with a rest of 6, so it goes to 345, which is returned as 15. The last remainder turns 360
    // into 0.
    const int angle = (360 - (clockwise - rest + (rest > step / 2 ? step : 0)) % 360) % 360;
    const double away = distance(center, point);
    point = add(center, away * std::cos(angle * degree), -cut(away * std::sin(angle * degree)));
    return angle;
}

POINT constrainToAngle(POINT anchor, POINT point, const std::function<POINT(POINT)>& snap) {
    const int angle = snapAngle15(anchor, point);
    const POINT snapped = snap(point);
    const double dx = double(snapped.x) - point.x, dy = double(snapped.y) - point.y;
    const double x = double(point.x) - anchor.x, y = double(point.y) - anchor.y;
    // Uses the coordinate that `snap` has moved more, since it may not have changed the other one. If neither was
    // moved, NaN selects x.
    const bool byX = !(std::abs(x / y) >= std::abs(dx / dy));
    switch (angle) {
    case 0:
    case 180: return add(point, dx, 0);
    case 90:
    case 270: return add(point, 0, dy);
    case 45:
    case 225: return byX ? add(point, dx, -dx) : add(point, -dy, dy);
    case 135:
    case 315: return byX ? add(point, dx, dx) : add(point, dy, dy);
    default: break;
    }
    if (x == 0 || y == 0) return point; // too close to the anchor to have a direction
    // One coordinate is taken over exactly and the other follows from the slope: with the anchor
    // at (0,0), (97,-26) moved to x = 100 gets y = -26.8, cut to -26.
    if (byX) return {snapped.x, add(anchor, 0, y / x * (double(snapped.x) - anchor.x)).y};
    return {add(anchor, x * (double(snapped.y) - anchor.y) / y, 0).x, snapped.y};
}

bool segmentIntersection(POINT a, POINT b, POINT c, POINT d, POINT& out) {
    // A shared end counts as a meeting even if the segments are parallel, so it is tested before
    // `scale`.
    if (a == c || a == d || b == c || b == d) {
        out = a == c || a == d ? a : b;
        return true;
    }
    const double abx = double(b.x) - a.x, aby = double(b.y) - a.y, cdx = double(d.x) - c.x, cdy = double(d.y) - c.y;
    const double scale = cdy * abx - cdx * aby;
    out = noPoint;
    if (a == b || c == d || scale == 0) return false;
    const double cax = double(a.x) - c.x, cay = double(a.y) - c.y;
    const double onFirst = (cay * cdx - cax * cdy) / scale, onSecond = (cay * abx - cax * aby) / scale;
    out = add(a, abx * onFirst, aby * onFirst);
    auto within = [](double part) { return part > -0.001 && part < 1.001; };
    return within(onFirst) && within(onSecond);
}

bool isConvexQuad(const Frame& frame) {
    bool left = false, right = false;
    // Corners that lie in a line set neither flag, so a frame without area counts as convex.
    for (size_t i = 0; i < 4; ++i) {
        const double side = DetectSide(frame[i], frame[(i + 1) % 4], frame[(i + 2) % 4]);
        left |= side < 0;
        right |= side > 0;
    }
    return !(left && right);
}

POINT handlePoint(const Frame& frame, int handle) {
    if (handle < 1 || handle > 9) return {};
    if (handle < 9) {
        // Handles 1 and 2 belong to corner 0, 3 and 4 to corner 1, and so on; side 8 runs from
        // corner 3 back to corner 0.
        const auto corner = size_t(handle - 1) / 2;
        return handle % 2 ? frame[corner] : halfway(frame[corner], frame[(corner + 1) % 4]);
    }
    // A frame with a width but no height gives noPoint, since the middles of its top and bottom
    // coincide.
    POINT center;
    segmentIntersection(roughMiddle(frame[0], frame[1]), roughMiddle(frame[3], frame[2]),
                        roughMiddle(frame[1], frame[2]), roughMiddle(frame[3], frame[0]), center);
    return center;
}
