// Basic operations on POINT and RECT.
#pragma once

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "platform/base/types.h"

inline double distance(POINT a, POINT b) { return std::hypot(double(b.x) - a.x, double(b.y) - a.y); }
constexpr POINT halfway(POINT a, POINT b) { return {LONG((int64_t(a.x) + b.x) / 2), LONG((int64_t(a.y) + b.y) / 2)}; }

// Coordinates that don't fit become the nearest limit.
constexpr POINT moved(POINT point, POINT by) { return {cut(double(point.x) + by.x), cut(double(point.y) + by.y)}; }
constexpr POINT moved(POINT point, POINT from, POINT to) {
    return {cut(double(point.x) + to.x - from.x), cut(double(point.y) + to.y - from.y)};
}
constexpr POINT mirrored(POINT point, POINT center) {
    return {cut(2.0 * center.x - point.x), cut(2.0 * center.y - point.y)};
}
// Moves the point by a part of the distance from `from` to `to`. This distance is rounded before it is added, for
// compatibility with stored drawings.
constexpr POINT moved(POINT point, POINT from, POINT to, double part) {
    return {cut(double(point.x) + cutHalf((double(to.x) - from.x) * part)),
            cut(double(point.y) + cutHalf((double(to.y) - from.y) * part))};
}
constexpr POINT between(POINT a, POINT b, double part) { return moved(a, a, b, part); }

constexpr RECT boxBetween(POINT a, POINT b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}
constexpr RECT inOrder(const RECT& rect) { return boxBetween({rect.left, rect.top}, {rect.right, rect.bottom}); }
constexpr RECT grown(const RECT& rect, int by) {
    return {rect.left - by, rect.top - by, rect.right + by, rect.bottom + by};
}
constexpr RECT moved(const RECT& rect, int x, int y) {
    return {rect.left + x, rect.top + y, rect.right + x, rect.bottom + y};
}

constexpr bool holds(const RECT& outer, const RECT& inner) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
           inner.bottom <= outer.bottom;
}
constexpr bool meet(const RECT& a, const RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
// All 0 if they don't overlap.
constexpr RECT intersection(const RECT& a, const RECT& b) {
    const RECT both{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                    std::min(a.bottom, b.bottom)};
    return both.empty() ? RECT{} : both;
}
constexpr RECT boxAround(const RECT& a, const RECT& b) { // ignores empty rectangles
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}
