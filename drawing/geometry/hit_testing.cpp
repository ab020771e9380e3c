/*
 * Answers geometric questions about points, segments, curves and polygons: what a point hits,
 * where lines cross, which angle a direction has and how long a polyline is. Hits on polylines and
 * curves come down to testing single segments with isNearSegment(), where curves are flattened
 * first. Tests for the inside count the edges crossed by a ray, for one polygon or a whole set.
 * Nothing is kept between calls. Differences of integer coordinates are taken in 64 bits or as
 * doubles, because they may not fit into an int.
 */
#include "drawing/geometry/hit_testing.h"

#include <algorithm>
#include <numbers>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/styles.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// The product of two differences of coordinates may need 66 bits.
__extension__ using Wide = __int128;

double length(double dx, double dy) { return std::sqrt(dx * dx + dy * dy); }
double length(POINT a, POINT b) { return length(double(b.x) - a.x, double(b.y) - a.y); }

template <typename Number>
bool between(Number a, Number b, Number q, Number tolerance) {
    // The ends may come in either order. Both comparisons are strict, so a value exactly
    // `tolerance` away is outside, and tolerance 0 excludes the ends themselves.
    return (a - tolerance < q && q < b + tolerance) || (b - tolerance < q && q < a + tolerance);
}

bool isNearSegment(POINT a, POINT b, POINT q, int tolerance) {
    // The product below measures the distance from the endless line, so this box is what limits
    // hits to the segment.
    if (!between<int64_t>(a.x, b.x, q.x, tolerance) || !between<int64_t>(a.y, b.y, q.y, tolerance)) return false;
    const Wide cross =
        Wide(int64_t(b.y) - a.y) * (int64_t(q.x) - a.x) + Wide(int64_t(a.x) - b.x) * (int64_t(q.y) - a.y);
    // The product divided by the segment's length is the distance; multiplying the tolerance
    // instead avoids dividing by 0. For (0, 0) to (10, 0), the point (5, 2) and tolerance 3, this
    // compares 20 with 30 and hits. A segment without length is never hit.
    return std::abs(double(cross)) < tolerance * length(a, b);
}

template <typename Point>
int intersectSegments(Point a, Point b, Point c, Point d, Point& out, Point none) {
    // A shared end counts as a crossing even if the segments are parallel or have no length, so
    // this comes before the test for those.
    if (a == c || a == d || b == c || b == d) {
        out = a == c || a == d ? a : b;
        return 1;
    }
    const double abx = double(b.x) - a.x, aby = double(b.y) - a.y, cdx = double(d.x) - c.x, cdy = double(d.y) - c.y;
    const double scale = abx * cdy - aby * cdx;
    if (a == b || c == d || scale == 0) {
        out = none;
        return 0;
    }
    const double cax = double(a.x) - c.x, cay = double(a.y) - c.y;
    // Positions of the crossing along ab and cd, where 0 is the start and 1 the end. For (0, 0) to
    // (10, 10) and (0, 10) to (10, 0), both are -100 / -200 = 0.5.
    const double s = (cay * cdx - cax * cdy) / scale, u = (cay * abx - cax * aby) / scale;
    // Set even if the segments don't reach each other; then it is the place where their extended
    // lines meet, and the result is 0.
    out = toPoint<Point>(a.x + s * abx, a.y + s * aby);
    return s >= 0 && s <= 1 && u >= 0 && u <= 1;
}

// The centre of the gradient in the filled rectangle.
POINT centerOf(const tagVNXFILLSTYLEDATA& fill, const RECT& area) {
    // The fill gives the centre as a part of the side: 0.5 between 100 and 200 leads to 150.
    auto place = [](double low, double high, double part) { return cut(low + cutHalf((high - low) * part)); };
    return {place(area.left, area.right, fill.centerX), place(area.top, area.bottom, fill.centerY)};
}

// Whether the directions from the centre to the points change in one direction only. Starts at the point `first`;
// `step` is 1 or -1.
bool turnsOneWay(std::span<const POINT> polygon, POINT center, int first, int step) {
    const float start = mrGetAngle(center, polygon[size_t(first)]);
    float last = 0;
    for (size_t i = 1; i < polygon.size(); ++i) {
        first += step;
        float turned = mrGetAngle(center, polygon[size_t(first)]) - start;
        // Brings the angle, measured from the first point, into the range above 0 and up to 360,
        // so that passing through 0 degrees doesn't look like a step back. Returning to the first
        // direction counts as a full turn.
        if (turned <= 0) turned += 360;
        if (turned < last) return false;
        last = turned;
    }
    return true;
}
} // namespace

bool isNearSegment(RealPoint a, RealPoint b, RealPoint q, double tolerance) {
    if (!between(a.x, b.x, q.x, tolerance) || !between(a.y, b.y, q.y, tolerance)) return false;
    const double cross = (b.y - a.y) * (q.x - a.x) + (a.x - b.x) * (q.y - a.y);
    // Rounds the product by adding a half and cutting, so a very small one counts as 0, as if the
    // point were on the line.
    return std::abs(std::trunc(cross + 0.5)) < tolerance * length(b.x - a.x, b.y - a.y);
}

int IsOnPoint(const POINT& a, const POINT& b, int tolerance) { return IsOnPoint(a.x, a.y, b.x, b.y, tolerance); }
int IsOnPoint(int ax, int ay, int bx, int by, int tolerance) {
    // Tests a square around the point, not a circle, and includes its border.
    return std::abs(int64_t(ax) - bx) <= tolerance && std::abs(int64_t(ay) - by) <= tolerance;
}

int IsOnLine(const POINT& a, const POINT& b, const POINT& q, int tolerance, POINT* foot) {
    if (!isNearSegment(a, b, q, tolerance)) return 0;
    if (foot) ToLine(a, b, q, *foot);
    return 1;
}

int mrIsOnPolyLine(const POINT* points, int count, const POINT& q, int tolerance) {
    // The last point isn't joined to the first, and a single point is never hit.
    for (int i = 0; i + 1 < count; ++i)
        if (isNearSegment(points[i], points[i + 1], q, tolerance)) return 1;
    return 0;
}

int IsOnBezier(const POINT& p0, const POINT& p1, const POINT& p2, const POINT& p3, const POINT& q, int tolerance,
               float* parameter, POINT* place) {
    // A curve never leaves the box around its four points, so a point farther away than the
    // tolerance is refused without flattening. The tolerance is widened to 64 bits because adding
    // it to a coordinate could overflow.
    const auto [left, right] = std::minmax({p0.x, p1.x, p2.x, p3.x});
    const auto [top, bottom] = std::minmax({p0.y, p1.y, p2.y, p3.y});
    const int64_t t = tolerance;
    if (q.x < left - t || q.x > right + t || q.y < top - t || q.y > bottom + t) return 0;

    const POINT curve[4] = {p0, p1, p2, p3};
    POINT points[maxCurvePoints];
    // The hit is decided on the flattened curve. If all its points fall onto one place, there is
    // no segment and thus no hit.
    const int count = flattenCubic(curve, points);
    bool hit = false;
    for (int i = 0; i + 1 < count && !hit; ++i)
        hit = isNearSegment(toPoint<RealPoint>(points[i]), toPoint<RealPoint>(points[i + 1]), toPoint<RealPoint>(q),
                            tolerance);
    if (!hit || (!parameter && !place)) return hit;
    // The search for the nearest parameter is left until a hit is certain and the caller wants a
    // result from it.
    const float nearest = float(NearestBezierParam(q.x, q.y, curve));
    if (parameter) *parameter = nearest;
    if (place) {
        // Only the place of the cut is needed; the control points of the two parts are discarded.
        POINT a, b, c, d;
        *place = BreakBezier(p0, p1, p2, p3, a, b, c, d, nearest);
    }
    return 1;
}

bool rayCrosses(POINT a, POINT b, POINT q) {
    // An end at the height of q counts as above in both edges that meet there, so the ray doesn't
    // count a corner twice. Horizontal edges never count.
    if ((a.y <= q.y) == (b.y <= q.y)) return false;
    const int64_t dy = int64_t(b.y) - a.y;
    // Divided by dy, this is how far the crossing lies from q in the direction of growing x. For
    // the edge (10, 0) to (10, 10) and q = (4, 5) it is 60 / 10 = 6. An edge that passes through q
    // counts as crossed.
    const Wide side = Wide(int64_t(q.y) - a.y) * (int64_t(b.x) - a.x) + Wide(int64_t(a.x) - q.x) * dy;
    return side == 0 || (side > 0) == (dy > 0);
}

int IsPointInPolygon(const POINT* points, int count, const POINT* q) {
    // An odd number of crossings means inside. For a rectangle, points on the side with the larger
    // x or the smaller y are inside, those on the opposite sides outside, so rectangles that touch
    // don't share them.
    bool inside = false;
    for (int i = 0; i < count; ++i)
        inside ^= rayCrosses(points[i], points[i + 1 == count ? 0 : i + 1], *q);
    return inside;
}

int IsInside3P(const POINT& a, const POINT& b, const POINT& c, const POINT& q) {
    const POINT corners[] = {a, b, c};
    return IsPointInPolygon(corners, 3, &q);
}
int IsInside4P(const POINT& a, const POINT& b, const POINT& c, const POINT& d, const POINT& q) {
    const POINT corners[] = {a, b, c, d};
    return IsPointInPolygon(corners, 4, &q);
}

int IsPointInPolySet(const MSPPOLY* set, const POINT* q) {
    int inside = 0;
    set->any([&](std::span<const POINT> polygon) {
        // Toggling makes a polygon inside another one a hole: a point within both is outside.
        // Returning false keeps the loop going, since all polygons matter.
        inside ^= IsPointInPolygon(polygon.data(), int(polygon.size()), q);
        return false;
    });
    return inside;
}

int IsPointNearPolySet(const MSPPOLY* set, const POINT* q, int tolerance) {
    return set->any([&](std::span<const POINT> polygon) {
        return mrIsOnPolyLine(polygon.data(), int(polygon.size()), *q, tolerance);
    });
}

double DetectSide(const POINT& a, const POINT& b, const POINT& c) {
    // The sign tells to which side the path turns at b, and 0 means straight on. For (0, 0), (10,
    // 0), (10, 5) it is 50, a turn towards growing y.
    return (double(b.x) - a.x) * (double(c.y) - b.y) - (double(c.x) - b.x) * (double(b.y) - a.y);
}

int GetIntersect(const POINT& a, const POINT& b, const POINT& c, const POINT& d, POINT* out) {
    return intersectSegments(a, b, c, d, *out, noPoint);
}
int IntersectSegmentsD(RealPoint a, RealPoint b, RealPoint c, RealPoint d, RealPoint* out) {
    return intersectSegments(a, b, c, d, *out, {2147483647.0, 2147483647.0});
}
int IntersectSegmentsF(tagFPOINT a, tagFPOINT b, tagFPOINT c, tagFPOINT d, tagFPOINT* out) {
    // A float can't hold 2147483647, so the mark for no crossing is the next value it can,
    // 2147483648.
    return intersectSegments(a, b, c, d, *out, {2147483648.0f, 2147483648.0f});
}

int IntersectLines(const POINT* a, const POINT* b, const POINT* c, const POINT* d, POINT* out) {
    const double abx = double(b->x) - a->x, aby = double(b->y) - a->y;
    const double cdx = double(d->x) - c->x, cdy = double(d->y) - c->y;
    // The lines are endless here: the position s isn't limited to 0 to 1, and the result is cut
    // instead of rounded.
    const double scale = cdx * aby - cdy * abx;
    if (*a == *c || *a == *d)
        *out = *a;
    else if (*b == *c || *b == *d)
        *out = *b;
    else if (*a == *b || *c == *d || scale == 0)
        *out = noPoint;
    else {
        const double s = (abx * (double(c->y) - a->y) - aby * (double(c->x) - a->x)) / scale;
        *out = {cut(c->x + s * cdx), cut(c->y + s * cdy)};
    }
    // Returns the y of the result, which is that of noPoint if the lines are parallel.
    return out->y;
}

double directionAngle(double ax, double ay, double bx, double by) {
    if (ax == bx && ay == by) return 0;
    // Gives 0 for growing x, a quarter turn for falling y, a half for falling x and three quarters
    // for growing y. Without the correction in the next line, directions where both grow would be
    // negative, so the result lies between 0 and a full turn.
    const double angle = std::atan2(ax - bx, ay - by) + std::numbers::pi / 2;
    return ax < bx && ay < by ? angle + 2 * std::numbers::pi : angle;
}

float mrGetAngleRad(const POINT& a, const POINT& b) { return float(directionAngle(a.x, a.y, b.x, b.y)); }
float mrGetAngle(const POINT& a, const POINT& b) {
    return float(directionAngle(a.x, a.y, b.x, b.y) * 57.29577951308232);
}
int mrGetIAngle(const POINT& a, const POINT& b) {
    // Rounding can yield 360: an angle of 359.7 doesn't become 0.
    return cutHalf(directionAngle(a.x, a.y, b.x, b.y) * 57.29577951308232);
}
double GetAngleRadF(const tagFPOINT* a, const tagFPOINT* b) { return directionAngle(a->x, a->y, b->x, b->y); }

int IsAngularlyMonotonic(const MSPPOLY* set, const tagVNXFILLSTYLEDATA* fill, const RECT* area) {
    // Only the first polygon of the set is examined, and an empty one passes.
    if (set->counts.empty() || set->counts[0] == 0) return 1;
    const std::span polygon(set->points.data(), size_t(set->counts[0]));
    const POINT center = centerOf(*fill, *area);
    // turnsOneWay() accepts growing angles only, so the polygon is also walked backwards from its
    // last point.
    return turnsOneWay(polygon, center, 0, 1) || turnsOneWay(polygon, center, int(polygon.size()) - 1, -1);
}

int IntersectRects(RECT* out, const RECT* a, const RECT* b) {
    const RECT one = inOrder(*a), other = inOrder(*b);
    const RECT common = {std::max(one.left, other.left), std::max(one.top, other.top), std::min(one.right, other.right),
                         std::min(one.bottom, other.bottom)};
    // Rectangles that merely touch still count and give an area without width or height. Without a
    // common area `out` stays unchanged.
    if (common.left > common.right || common.top > common.bottom) return 0;
    if (out) *out = common;
    return 1;
}

void Size2SizeRatio(int width, int height, int& boundWidth, int& boundHeight) {
    // The larger ratio decides, so that both sides fit the bounds, which are replaced by the
    // result: 400 by 100 within 100 by 100 has scale 4 and becomes 100 by 25.
    const float scale = std::max(float(width) / float(boundWidth), float(height) / float(boundHeight));
    boundWidth = cutHalf(float(width) / scale);
    boundHeight = cutHalf(float(height) / scale);
}

int IsNegligibleDevicePoint(const POINT* previous, const POINT* current, const POINT* next) {
    auto near = [&](const POINT* other) { return IsOnPoint(*current, *other, 1); };
    // Being close to one neighbour isn't enough unless the points are equal; otherwise a slow row
    // of small steps would lose its end.
    return *current == *next || *current == *previous || (near(next) && near(previous));
}

std::vector<float> SegmentLengths(const POINT* points, int count) {
    // Has one entry per point, though there is one segment less, so the last entry remains 0.
    std::vector<float> lengths(size_t(std::max(count, 0)));
    for (int i = 0; i + 1 < count; ++i)
        lengths[size_t(i)] = float(length(points[i], points[i + 1]));
    return lengths;
}

double PolylineLength(const POINT* points, int count) {
    double total = 0;
    for (int i = 0; i + 1 < count; ++i)
        total += length(points[i], points[i + 1]);
    return total;
}

POINT PointAtDistanceCyclic(const POINT* points, int count, const float* lengths, float distance) {
    if (count < 1) return {};
    double total = 0;
    for (int i = 0; i + 1 < count; ++i)
        total += double(lengths[i]);
    // Covers a single point as well, so count - 1 isn't 0 below. A positive total also ensures
    // that the loop uses up the distance.
    if (!(total > 0) || !std::isfinite(distance)) return points[0];
    if (distance > 2 * total) distance = float(std::fmod(double(distance), total)); // skips complete rounds
    int i = 0;
    // Walks on from the start after the last segment. With lengths 10 and 10, distance 25 leaves 5
    // on the first segment.
    while (distance > lengths[i]) {
        distance -= lengths[i];
        i = (i + 1) % (count - 1);
    }
    const float part = lengths[i] > 0 ? distance / lengths[i] : 0;
    const POINT a = points[i], b = points[i + 1];
    return {cutHalf(a.x + (double(b.x) - a.x) * part), cutHalf(a.y + (double(b.y) - a.y) * part)};
}

double PolylineParamAt(std::span<const RealPoint> points, RealPoint at, int segment) {
    double before = 0, total = 0;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        // The length up to the start of the given segment plus the way from there to `at`. On two
        // segments of 10, a point 5 into the second gives 15 / 20 = 0.75.
        if (i == size_t(segment)) before = total + length(at.x - points[i].x, at.y - points[i].y);
        total += length(points[i + 1].x - points[i].x, points[i + 1].y - points[i].y);
    }
    return total > 0 ? before / total : 0;
}
