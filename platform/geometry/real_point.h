// Points and vectors with real coordinates.
#pragma once

#include <cmath>

struct RealPoint {
    double x = 0, y = 0;
    bool operator==(const RealPoint&) const = default;
};

constexpr RealPoint operator+(const RealPoint& a, const RealPoint& b) { return {a.x + b.x, a.y + b.y}; }
constexpr RealPoint operator-(const RealPoint& a, const RealPoint& b) { return {a.x - b.x, a.y - b.y}; }
constexpr RealPoint operator-(const RealPoint& way) { return {-way.x, -way.y}; }
constexpr RealPoint operator*(const RealPoint& a, double factor) { return {a.x * factor, a.y * factor}; }
constexpr RealPoint between(const RealPoint& a, const RealPoint& b, double part) { return a + (b - a) * part; }
constexpr double dot(const RealPoint& a, const RealPoint& b) { return a.x * b.x + a.y * b.y; }
// Positive if b lies on that side of a to which the positive x axis turns towards the positive y axis.
constexpr double cross(const RealPoint& a, const RealPoint& b) { return a.x * b.y - a.y * b.x; }
inline double length(const RealPoint& way) { return std::hypot(way.x, way.y); }
inline double distance(const RealPoint& a, const RealPoint& b) { return length(b - a); }
