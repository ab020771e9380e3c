/*
 * Calculates with cubic Bézier curves and straight lines: points, slopes, splitting, nearest
 * points, hit tests and overlaps. The work is done in double precision; functions for integer
 * points convert their input and round only the result. Splitting at a parameter is the basis for
 * cutting out parts and for subdividing. The overlap test locates the ends of each curve on the
 * other one, cuts out the common parts and compares their control points.
 */
#include "drawing/geometry/bezier.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/hit_testing.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
RealPoint weighted(RealPoint a, RealPoint b, double t) { return a * (1 - t) + b * t; }

DCurve toCurve(const POINT* p) {
    return {toPoint<RealPoint>(p[0]), toPoint<RealPoint>(p[1]), toPoint<RealPoint>(p[2]), toPoint<RealPoint>(p[3])};
}

// The distance to q is a minimum where the curve is perpendicular to the line to q, or at an end of the curve.
double nearestParam(const DCurve& curve, RealPoint q) {
    // Each of the 32 intervals is searched for one minimum, so two minima within the same interval
    // count as one. At equal distances the parameter offered first wins.
    constexpr int steps = 32;
    // Half the derivative of the squared distance: negative while the curve approaches q, positive
    // while it moves away.
    auto slope = [&](double t) { return dot(curvePoint(curve, t) - q, curveSlope(curve, t)); };
    double best = 0, bestDistance = INFINITY;
    auto offer = [&](double t) {
        const RealPoint way = curvePoint(curve, t) - q;
        if (const double distance = dot(way, way); distance < bestDistance) {
            bestDistance = distance;
            best = t;
        }
    };
    offer(0);
    offer(1);
    double low = 0, lowSlope = slope(0);
    for (int i = 1; i <= steps; ++i) {
        const double high = double(i) / steps, highSlope = slope(high);
        // Only a change from approaching to moving away is a minimum; the opposite change is a
        // maximum. Halving the interval of 1/32 takes 25 rounds to get below 1e-9.
        if (lowSlope < 0 && highSlope >= 0) {
            double a = low, b = high, t = (low + high) / 2;
            for (int round = 0; round < 40 && b - a > 1e-9; ++round) {
                (slope(t) < 0 ? a : b) = t;
                t = (a + b) / 2;
            }
            offer(t);
        }
        low = high;
        lowSlope = highSlope;
    }
    return best;
}

// Compares control points, not shapes, and each axis separately. The same curve in the opposite
// direction doesn't match unless one of the two is reversed first.
bool matches(const DCurve& a, const DCurve& b, double tolerance) {
    return std::equal(a.begin(), a.end(), b.begin(), [&](RealPoint one, RealPoint other) {
        return std::abs(one.x - other.x) <= tolerance && std::abs(one.y - other.y) <= tolerance;
    });
}

DCurve reversed(DCurve curve) {
    std::reverse(curve.begin(), curve.end());
    return curve;
}
} // namespace

RealPoint curvePoint(const DCurve& c, double t) {
    const double u = 1 - t;
    return c[0] * (u * u * u) + c[1] * (3 * t * u * u) + c[2] * (3 * t * t * u) + c[3] * (t * t * t);
}

RealPoint curveSlope(const DCurve& c, double t) {
    const double u = 1 - t;
    return ((c[1] - c[0]) * (u * u) + (c[2] - c[1]) * (2 * t * u) + (c[3] - c[2]) * (t * t)) * 3;
}

// Repeated interpolation between the control points. For x = 0, 4, 8, 12 and t = 0.5 the halves
// are 0, 2, 4, 6 and 6, 8, 10, 12. Both contain the identical point, so they join without a gap.
CurveHalves BreakBezierD(const DCurve& p, double t) {
    const RealPoint a = weighted(p[0], p[1], t), middle = weighted(p[1], p[2], t), d = weighted(p[2], p[3], t);
    const RealPoint point = curvePoint(p, t);
    return {{p[0], a, weighted(a, middle, t), point}, {point, weighted(middle, d, t), d, p[3]}};
}

DCurve curvePart(const DCurve& curve, double from, double to) {
    // After the first cut the remaining curve has its own parameters from 0 to 1, so `to` must be
    // converted: for the part 0.25 to 0.75 it becomes 0.5 / 0.75, about 0.67. If `from` is 1, the
    // division is skipped and the result shrinks to the end point.
    const DCurve rest = from > 0 ? BreakBezierD(curve, from).second : curve;
    return to < 1 && from < 1 ? BreakBezierD(rest, (to - from) / (1 - from)).first : rest;
}

POINT BreakBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, POINT& a, POINT& b, POINT& c,
                  POINT& d, double t) {
    // The input is copied before any output is written, so the outputs may be the same variables
    // as the inputs.
    const POINT points[] = {p0, p1, p2, p3};
    const CurveHalves halves = BreakBezierD(toCurve(points), t);
    a = toPoint<POINT>(halves.first[1]);
    b = toPoint<POINT>(halves.first[2]);
    c = toPoint<POINT>(halves.second[1]);
    d = toPoint<POINT>(halves.second[2]);
    return toPoint<POINT>(halves.second[0]);
}

void DragBezier(POINT& p1, POINT& p2, float t, const POINT& displacement) {
    // Written in this form, the condition rejects NaN too.
    if (!(t > 0 && t < 1)) return; // the ends can't be moved by control points
    const double u = 1.0 - t;
    // The weights are chosen so that the curve point at t moves by exactly the displacement: 3tu²a
    // + 3t²ub is 1 for any t. At t = 0.5 both are 4/3, so a displacement of 30 moves both control
    // points by 40 and the curve by 0.75 * 40 = 30. Near an end, almost only the closer control
    // point moves.
    const double a = u / (3.0 * t) * (6.0 * t * t + 3.0 * t + 1), b = t / (3 * u) * (6.0 * t * t - 15.0 * t + 10);
    auto move = [&](POINT& point, double f) {
        point.x = cut(double(point.x) + cutHalf(displacement.x * f));
        point.y = cut(double(point.y) + cutHalf(displacement.y * f));
    };
    move(p1, a);
    move(p2, b);
}

namespace {
// The line is unlimited, so the result may lie beyond a or b. If a and b coincide, they count as a
// vertical line.
RealPoint foot(RealPoint a, RealPoint b, RealPoint q) {
    if (a.x == b.x) return {b.x, q.y};
    if (a.y == b.y) return {q.x, b.y};
    const double dx = a.x - b.x, dy = a.y - b.y;
    // For a (0, 0), b (4, 4) and q (4, 0) this is 64 / 32 = 2, and x follows from y as 2. The
    // division by b.y - a.y below relies on horizontal lines being handled above.
    const double y = (q.y * dy * dy + a.y * dx * dx + (q.x - a.x) * dx * dy) / (dx * dx + dy * dy);
    return {a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y), y};
}
} // namespace

void ToLine(const POINT& a, const POINT& b, const POINT& q, POINT& out) {
    // Horizontal and vertical lines keep their exact coordinate; otherwise the result is rounded.
    if (a.x == b.x)
        out = {b.x, q.y};
    else if (a.y == b.y)
        out = {q.x, b.y};
    else
        out = toPoint<POINT>(foot(toPoint<RealPoint>(a), toPoint<RealPoint>(b), toPoint<RealPoint>(q)));
}
void ToLineF(const tagFPOINT* a, const tagFPOINT* b, const tagFPOINT* q, tagFPOINT* out) {
    *out = toPoint<tagFPOINT>(foot(toPoint<RealPoint>(*a), toPoint<RealPoint>(*b), toPoint<RealPoint>(*q)));
}

POINT DilateLine(const POINT& a, const POINT& b, double f) { return between(a, b, f); }
POINT DilateLine(const POINT& a, const POINT& b, int distance) {
    // Equal points define no direction, so +x is used. This also avoids dividing by a length of
    // zero.
    if (a == b) return {cut(double(a.x) + distance), a.y};
    return DilateLine(a, b, distance / std::hypot(double(b.x) - a.x, double(b.y) - a.y));
}

void SmoothIt(const POINT* points, int count, int tolerance, tagMEGAPLINE* out) {
    *out = {};
    exported([&] {
        std::vector<double> coordinates;
        for (int i = 0; i < count; ++i)
            coordinates.insert(coordinates.end(), {double(points[i].x), double(points[i].y)});
        // The fit expects x and y alternately in one list, and the square of the tolerance.
        FitBezierCurve(out, coordinates.data(), count, double(tolerance) * tolerance);
        if (out->count == 0) return;
        POINT& last = out->points[out->count - 1];
        // If the ends nearly meet, the last point is moved exactly onto the first, so that the
        // closed outline has no gap.
        if (!IsOnPoint(last, out->points[0], 5)) return;
        last = out->points[0];
        out->closed = 1;
    });
}

std::vector<POINT> SubdivideBezier(const POINT* curve, int n) {
    std::vector<POINT> pieces;
    POINT rest[4] = {curve[0], curve[1], curve[2], curve[3]};
    // Cuts off one piece at a time, each with an equal share of the parameter range. For n = 2 it
    // cuts at 1/3 and then at 1/2 of the rest, which gives thirds. Pieces share their end points,
    // so the result has 3n + 4 points; for n = 0 it is the curve itself.
    for (int left = n + 1; left > 1; --left) {
        POINT a, b, c, d;
        const POINT point = BreakBezier(rest[0], rest[1], rest[2], rest[3], a, b, c, d, 1.0 / left);
        pieces.insert(pieces.end(), {rest[0], a, b});
        rest[0] = point;
        rest[1] = c;
        rest[2] = d;
    }
    pieces.insert(pieces.end(), std::begin(rest), std::end(rest));
    return pieces;
}

double NearestBezierParam(int x, int y, const POINT* curve) {
    return nearestParam(toCurve(curve), {double(x), double(y)});
}
float NearestParamD(const DCurve& curve, RealPoint q) { return float(nearestParam(curve, q)); }

bool IsOnBezierD(const DCurve& curve, RealPoint q, int tolerance, float& parameter) {
    // A curve never leaves the bounds of its control points, so distant points are rejected
    // without flattening it.
    auto [left, right] = std::minmax({curve[0].x, curve[1].x, curve[2].x, curve[3].x});
    auto [top, bottom] = std::minmax({curve[0].y, curve[1].y, curve[2].y, curve[3].y});
    if (q.x < left - tolerance || q.x > right + tolerance || q.y < top - tolerance || q.y > bottom + tolerance)
        return false;
    RealPoint points[maxCurvePoints];
    const int count = flattenCubic(curve.data(), points);
    bool hit = false;
    for (int i = 0; i + 1 < count && !hit; ++i)
        hit = isNearSegment(points[i], points[i + 1], q, tolerance);
    if (!hit) return false;
    // The parameter is also stored when the next line rejects it. Points at the very ends are
    // rejected so that curves which merely touch there don't count as overlapping.
    parameter = NearestParamD(curve, q);
    return parameter >= 0.001f && parameter <= 0.99f;
}

// The two ends are only meaningful if the result is true, since they are stored before the parts
// are compared. They need not follow the direction of a: if a lies within b, they follow b.
bool BezierOverlapD(const DCurve& a, const DCurve& b, RealPoint& start, RealPoint& end, double tolerance) {
    if (matches(a, b, tolerance) || matches(a, reversed(b), tolerance)) {
        start = a[0];
        end = a[3];
        return true;
    }
    const int near = cutHalf(tolerance);
    float b0 = 0, b3 = 0, a0 = 0, a3 = 0; // parameters of each curve's ends on the other curve
    const bool b0OnA = IsOnBezierD(a, b[0], near, b0), b3OnA = IsOnBezierD(a, b[3], near, b3);
    const bool a0OnB = IsOnBezierD(b, a[0], near, a0), a3OnB = IsOnBezierD(b, a[3], near, a3);
    // Compares the parts that may overlap; `from` and `to` are their common ends.
    auto compare = [&](const DCurve& one, const DCurve& other, RealPoint from, RealPoint to) {
        start = from;
        end = to;
        return matches(one, other, tolerance);
    };
    if (b0OnA && b3OnA) {
        // b lies within a. If b runs the other way, its start has the larger parameter and it must
        // be reversed before the comparison.
        const auto [low, high] = std::minmax(b0, b3);
        return compare(curvePart(a, low, high), b0 <= b3 ? b : reversed(b), curvePoint(a, low), curvePoint(a, high));
    }
    if (a0OnB && a3OnB) {
        const auto [low, high] = std::minmax(a0, a3);
        return compare(a0 <= a3 ? a : reversed(a), curvePart(b, low, high), curvePoint(b, low), curvePoint(b, high));
    }
    // From here on each curve has one end on the other. Where two starts or two ends lie in the
    // common part, the curves run in opposite directions, so the part of b is reversed. If b ends
    // at 0.4 of a and a starts at 0.7 of b, the parts are 0 to 0.4 of a and 0.7 to 1 of b.
    if (b0OnA && a0OnB)
        return compare(curvePart(a, 0, b0), reversed(curvePart(b, 0, a0)), curvePoint(b, a0), curvePoint(a, b0));
    if (b3OnA && a0OnB) return compare(curvePart(a, 0, b3), curvePart(b, a0, 1), curvePoint(b, a0), curvePoint(a, b3));
    if (b0OnA && a3OnB) return compare(curvePart(a, b0, 1), curvePart(b, 0, a3), curvePoint(b, a3), curvePoint(a, b0));
    if (b3OnA && a3OnB)
        return compare(curvePart(a, b3, 1), reversed(curvePart(b, a3, 1)), curvePoint(b, a3), curvePoint(a, b3));
    return false;
}
