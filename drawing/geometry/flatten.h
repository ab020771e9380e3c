// Converts curves into short sequences of points. Their number depends on the size of the curve: from 3 for tiny ones
// up to 33.
#pragma once

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "drawing/geometry/outline.h"
#include "drawing/geometry/reach.h"
#include "platform/base/numbers.h"
#include "platform/geometry/real_point.h"

constexpr int maxCurvePoints = 33;

#pragma GCC visibility push(default)
// `curve` has four points. Writes at most maxCurvePoints and returns their number. If `out` is null, it returns an
// upper limit.
extern "C" int RenderBezier(const tagFPOINT* curve, tagFPOINT* out);
#pragma GCC visibility pop

// Converts computed coordinates into a point: integers are rounded and limited to farthestPlace.
template <typename Point>
Point toPoint(double x, double y) {
    if constexpr (std::is_same_v<Point, POINT>)
        return withinReach(POINT{cutHalf(x), cutHalf(y)});
    else
        return {decltype(Point::x)(x), decltype(Point::y)(y)};
}
template <typename Point, typename From>
Point toPoint(From from) {
    if constexpr (std::is_same_v<Point, From>)
        return from;
    else
        return toPoint<Point>(double(from.x), double(from.y));
}

namespace flattening {
template <typename Point>
double legLength(Point a, Point b) {
    return std::abs(double(b.x) - double(a.x)) + std::abs(double(b.y) - double(a.y));
}

// Every how many of its 32 equal parameter steps the curve is evaluated.
inline int stepFor(double controlLength) {
    const int32_t size = cutHalf(controlLength);
    return size > 20 ? 1 : size > 15 ? 2 : size > 10 ? 4 : size > 5 ? 8 : 16;
}

struct Weights {
    double w[33][4];
};
constexpr Weights makeWeights() {
    Weights weights{};
    for (int k = 0; k <= 32; ++k) {
        const double t = k / 32.0, u = 1 - t;
        weights.w[k][0] = u * u * u;
        weights.w[k][1] = 3 * t * u * u;
        weights.w[k][2] = 3 * t * t * u;
        weights.w[k][3] = t * t * t;
    }
    return weights;
}
inline constexpr Weights weights = makeWeights();
} // namespace flattening

template <typename In>
int cubicStep(const In* p) {
    using flattening::legLength;
    return flattening::stepFor(legLength(p[0], p[1]) + legLength(p[1], p[2]) + legLength(p[2], p[3]));
}

// Writes the start, then each point that isn't equal to the previous one.
template <typename In, typename Out>
int flattenCubic(const In* p, Out* out) {
    const int step = cubicStep(p);
    if (!out) return 32 / step + 1;
    int count = 0;
    out[count++] = toPoint<Out>(p[0]);
    auto add = [&](Out point) {
        if (!(point == out[count - 1])) out[count++] = point;
    };
    for (int k = step; k < 32; k += step) {
        const double* w = flattening::weights.w[k];
        add(toPoint<Out>(p[0].x * w[0] + p[1].x * w[1] + p[2].x * w[2] + p[3].x * w[3],
                         p[0].y * w[0] + p[1].y * w[1] + p[2].y * w[2] + p[3].y * w[3]));
    }
    if constexpr (std::is_same_v<In, tagFPOINT> && std::is_same_v<Out, POINT>)
        // Must stay exact: the number of points in fills of float outlines depends on it.
        out[count++] = toPoint<Out>(p[3]);
    else
        add(toPoint<Out>(p[3]));
    return count;
}

// Writes every point, including repeated ones.
template <typename In, typename Out>
int flattenQuadratic(In start, In control, In end, Out* out) {
    const int step = flattening::stepFor(flattening::legLength(start, control) + flattening::legLength(control, end));
    if (!out) return 32 / step + 1;
    int count = 0;
    out[count++] = toPoint<Out>(start);
    auto between = [](double a, double b, double t) { return a + (b - a) * t; };
    for (int k = step; k < 32; k += step) {
        const double t = k / 32.0;
        out[count++] = toPoint<Out>(between(between(start.x, control.x, t), between(control.x, end.x, t), t),
                                    between(between(start.y, control.y, t), between(control.y, end.y, t), t));
    }
    out[count++] = toPoint<Out>(end);
    return count;
}

// Passes as many points to `add` as are needed for this accuracy. The start is omitted.
template <typename Add>
void eachCurvePoint(const tagFPOINT* p, Add add, float error = 0.15f, float mostPieces = 64) {
    const auto bend = [](tagFPOINT a, tagFPOINT b, tagFPOINT c) {
        return std::hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y);
    };
    const float sharpest = std::max(bend(p[0], p[1], p[2]), bend(p[1], p[2], p[3]));
    const int pieces = int(std::ceil(std::clamp(std::sqrt(sharpest * 0.75f / error), 1.0f, mostPieces)));
    for (int i = 1; i < pieces; ++i) {
        const float t = float(i) / float(pieces), u = 1 - t;
        const float a = u * u * u, b = 3 * u * u * t, c = 3 * u * t * t, d = t * t * t;
        add({a * p[0].x + b * p[1].x + c * p[2].x + d * p[3].x, a * p[0].y + b * p[1].y + c * p[2].y + d * p[3].y});
    }
    add(p[3]);
}
