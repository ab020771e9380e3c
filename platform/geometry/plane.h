// Points and rectangles put together.
#pragma once

#include <algorithm>
#include <cmath>

#include "platform/base/types.h"

inline double distance(POINT a, POINT b) { return std::hypot(double(b.x) - a.x, double(b.y) - a.y); }
constexpr POINT halfway(POINT a, POINT b) { return {LONG((int64_t(a.x) + b.x) / 2), LONG((int64_t(a.y) + b.y) / 2)}; }

constexpr bool holds(const RECT& outer, const RECT& inner) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
           inner.bottom <= outer.bottom;
}
constexpr bool meet(const RECT& a, const RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
// All 0 when they don't meet.
constexpr RECT intersection(const RECT& a, const RECT& b) {
    const RECT both{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                    std::min(a.bottom, b.bottom)};
    return both.empty() ? RECT{} : both;
}
constexpr RECT boxAround(const RECT& a, const RECT& b) { // empty ones don't count
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}
