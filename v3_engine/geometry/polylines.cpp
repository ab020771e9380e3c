/*
 * Finds places along flattened paths, sets glyphs there, shortens lines, and examines and prepares
 * polygons. placeGlyphsOnPath measures the path once and asks pointAtLength for the centre of each
 * glyph, which may lie before the start or beyond the end. The centroid, the hit test and the
 * orientation first drop a repeated first point, which would otherwise count twice or form a side
 * without length.
 */
#include "v3_engine/geometry/polylines.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {

POINT along(POINT a, POINT b, double part) {
    return {cut(double(a.x) + cut((double(b.x) - a.x) * part)), cut(double(a.y) + cut((double(b.y) - a.y) * part))};
}

std::span<const POINT> withoutRepeat(std::span<const POINT> points) {
    return points.size() > 1 && points.front() == points.back() ? points.first(points.size() - 1) : points;
}

// The index of the topmost point; of several, the one farthest to the right.
size_t topPoint(std::span<const POINT> points) {
    const auto found =
        std::ranges::min_element(points, [](POINT a, POINT b) { return a.y != b.y ? a.y < b.y : a.x > b.x; });
    return size_t(found - points.begin());
}
} // namespace

PathPlace pointAtLength(std::span<const POINT> points, double total, double wanted) {
    if (points.size() < 2) return {points.empty() ? POINT{} : points[0]};
    double passed = 0;
    for (size_t i = 0; i + 1 < points.size() && wanted < total; ++i) {
        const double length = distance(points[i], points[i + 1]);
        // A distance exactly at a corner belongs to the next piece, and pieces without length that
        // follow are passed over, so the angle is that of a real direction.
        if (wanted < passed + length)
            return {along(points[i], points[i + 1], (wanted - passed) / length), pointAngle(points[i], points[i + 1])};
        passed += length;
    }
    // Beyond the end, the path continues in the direction of its last piece that has a length.
    size_t before = points.size() - 2;
    while (before > 0 && points[before] == points.back())
        --before;
    const double length = distance(points[before], points.back());
    // A part of 1 is the last point; what exceeds the total is added in lengths of the piece. 10
    // units beyond a piece of 60 give 10 / 60 + 1. If the points are all equal, the place stays
    // there.
    const double part = length > 0 ? std::max(wanted - total, 0.0) / length + 1 : 0;
    return {along(points[before], points.back(), part), pointAngle(points[before], points.back())};
}

std::vector<PathPlace> placeGlyphsOnPath(std::span<const POINT> points, std::span<const int> widths,
                                         PathAlignment alignment) {
    const double length = PolylineLength(points.data(), int(points.size()));
    const double needed = std::accumulate(widths.begin(), widths.end(), 0.0);
    double at = 0, stretch = 1;
    // If the glyphs are wider than the path, `at` is negative for right and centred text, which
    // then starts before the path.
    switch (alignment) {
    case PathAlignment::left: break;
    case PathAlignment::right: at = length - needed; break;
    case PathAlignment::centered: at = length / 2 - needed / 2; break;
    case PathAlignment::justified: stretch = needed > 0 ? length / needed : 1; break;
    default: return {};
    }
    std::vector<PathPlace> places;
    places.reserve(widths.size());
    for (const int width : widths) {
        // Half the width is cut, but `at` keeps its fraction, so errors don't add up over the
        // glyphs.
        places.push_back(pointAtLength(points, length, at + cut(width * stretch / 2)));
        at += width * stretch;
    }
    return places;
}

std::vector<POINT> shortened(std::span<const POINT> points, POINT vector, PathEnd end) {
    std::vector<POINT> found(points.begin(), points.end());
    if (found.empty()) return found;
    if (end == PathEnd::start) std::ranges::reverse(found);
    const POINT moved = {cut(double(found.back().x) - vector.x), cut(double(found.back().y) - vector.y)};
    // A point at most this far from the new end is removed. If the end moves from 100 to 80, a
    // point at 95 is 15 away and goes, while one at 50 is 30 away and stays.
    const int passed = cut(distance({}, vector));
    // At least one other point remains, however close it is.
    do
        found.pop_back();
    while (found.size() > 1 && cut(distance(found.back(), moved)) <= passed);
    found.push_back(moved);
    if (end == PathEnd::start) std::ranges::reverse(found);
    return found;
}

POINT polygonCentroid(std::span<const POINT> points) {
    points = withoutRepeat(points);
    if (points.empty()) return {};
    int64_t x = 0, y = 0;
    for (const POINT point : points) {
        x += point.x;
        y += point.y;
    }
    // Signed, since dividing a negative sum by a size_t would turn it into a huge positive number.
    const auto count = int64_t(points.size());
    return {LONG(x / count), LONG(y / count)};
}

bool hasArea(std::span<const POINT> points) {
    return points.size() > 2 && std::ranges::any_of(points, [&](POINT p) { return p.x != points[0].x; }) &&
           std::ranges::any_of(points, [&](POINT p) { return p.y != points[0].y; });
}

bool isPointInPath(std::span<const POINT> points, POINT point) {
    points = withoutRepeat(points);
    return IsPointInPolygon(points.data(), int(points.size()), &point) != 0;
}

int polygonOrientation(std::span<const POINT> points) {
    points = withoutRepeat(points);
    if (points.size() < 3) return 0;
    // No point lies above this one, so the turn here is that of the whole polygon. As the
    // rightmost of its height, it isn't in the middle of a level top side, where the turn would be
    // 0.
    const size_t top = topPoint(points), count = points.size();
    const double side = DetectSide(points[(top + count - 1) % count], points[top], points[(top + 1) % count]);
    return side > 0 ? 1 : side < 0 ? -1 : 0;
}

void rotateToTopPoint(std::span<POINT> points) {
    if (points.size() < 2) return;
    // The last point repeats the first, so it isn't rotated but copied again afterwards.
    const std::span<POINT> ring = points.first(points.size() - 1);
    std::ranges::rotate(ring, ring.begin() + ptrdiff_t(topPoint(ring)));
    points.back() = points.front();
}

std::vector<POINT> resampled(std::span<const POINT> points, size_t wanted) {
    if (points.size() < 2 || wanted <= points.size()) return {points.begin(), points.end()};
    const size_t segments = points.size() - 1, added = wanted - points.size();
    std::vector<POINT> found;
    found.reserve(wanted);
    for (size_t i = 0; i < segments; ++i) {
        const POINT a = points[i], b = points[i + 1];
        // The first segments take what can't be shared evenly: one added point for two segments
        // gives 2 and 1 pieces. The pieces add up to wanted - 1, and the last point completes the
        // number.
        const auto pieces = double(added / segments + (i < added % segments) + 1);
        for (int k = 0; k < pieces; ++k)
            found.push_back({cut(double(a.x) + cutHalf(k * (double(b.x) - a.x) / pieces)),
                             cut(double(a.y) + cutHalf(k * (double(b.y) - a.y) / pieces))});
    }
    found.push_back(points.back());
    return found;
}
