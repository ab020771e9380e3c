// Upright rectangles with real coordinates.
#pragma once

#include <algorithm>
#include <array>
#include <limits>

#include "platform/geometry/real_point.h"

// Keeps an upright rectangle as its smallest and largest corner. It starts inside out, from plus
// to minus infinity, so that the first point or box added needs no special case: adding only
// pushes the corners outwards. Check isEmpty() before using width() or center(), which give minus
// infinity and NaN for the initial box.
struct RealBox {
    static constexpr double far = std::numeric_limits<double>::infinity();
    // "Lower" means smaller numbers: where y points down, this is the upper left corner.
    RealPoint lower{far, far}, upper{-far, -far}; // an empty box

    static constexpr RealBox everything() { return {{-far, -far}, {far, far}}; }
    bool operator==(const RealBox&) const = default;
    // A box without width or height counts as empty too, for example one around a level line,
    // although its corners are meaningful.
    bool isEmpty() const { return !(lower.x < upper.x && lower.y < upper.y); }
    double width() const { return upper.x - lower.x; }
    double height() const { return upper.y - lower.y; }
    RealPoint center() const { return {(lower.x + upper.x) / 2, (lower.y + upper.y) / 2}; }
    // Goes round the box, so neighbours in the array share a side and can be joined to a polygon.
    std::array<RealPoint, 4> corners() const { return {lower, {upper.x, lower.y}, upper, {lower.x, upper.y}}; }

    void add(const RealPoint& point) {
        lower = {std::min(lower.x, point.x), std::min(lower.y, point.y)};
        upper = {std::max(upper.x, point.x), std::max(upper.y, point.y)};
    }
    void add(const RealBox& other) { *this = {least(lower, other.lower), most(upper, other.upper)}; }
    // Boxes that don't overlap give a lower corner beyond the upper one, which isEmpty() reports.
    RealBox within(const RealBox& other) const { return {most(lower, other.lower), least(upper, other.upper)}; }
    RealBox grown(double by) const { return {{lower.x - by, lower.y - by}, {upper.x + by, upper.y + by}}; }
    bool contains(const RealBox& other) const {
        return lower.x <= other.lower.x && lower.y <= other.lower.y && upper.x >= other.upper.x &&
               upper.y >= other.upper.y;
    }

private:
    static RealPoint least(const RealPoint& a, const RealPoint& b) { return {std::min(a.x, b.x), std::min(a.y, b.y)}; }
    static RealPoint most(const RealPoint& a, const RealPoint& b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }
};
