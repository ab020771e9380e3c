/*
 * Computes the outlines of line caps and arrowheads from the first and last two points of a line.
 * Each shape is described in a frame whose origin is the line's end and whose x axis points into
 * the line, and EndFrame turns it into document coordinates. Caps scale with the line width and
 * are added without touching the line. Arrowheads may also move the line's points, so the caller
 * has to draw the line after arrowheads() has changed it.
 */
#include "graphic_filters/export/psexport/line_ends.h"

#include <cmath>
#include <numbers>

namespace {
// The order matters: hasOwnCaps() treats Arrow and everything after it as pointed.
enum Cap { Flat, Round, Square, Arrow, SizedArrow };

// Coordinates at an end of the line. The x axis points into the line.
struct EndFrame {
    RealPoint end, along;
    RealPoint at(double x, double y) const {
        return {end.x + along.x * x - along.y * y, end.y + along.y * x + along.x * y};
    }
};

EndFrame frameAt(const RealPoint& end, const RealPoint& next) {
    const double x = next.x - end.x, y = next.y - end.y, length = std::hypot(x, y);
    // If both points coincide there is no direction, and the x axis is taken instead of dividing
    // by zero.
    return {end, length > 0 ? RealPoint{x / length, y / length} : RealPoint{1, 0}};
}

// Half a circle from 90 to 270 degrees. Its x values are negative, so it bulges outwards from the
// line's end.
void addArc(Points& points, double radius) {
    constexpr int steps = 18;
    for (int i = 0; i <= steps; ++i) {
        const double angle = std::numbers::pi * (0.5 + double(i) / steps);
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
}

Points capOutline(const EndStyle& cap, double width) {
    // For a width of 4 and a cap length of 2, `half` is 2 and `across` 4. A SizedArrow with cap
    // width 1 then has its tip 8 units beyond the end.
    const double half = width / 2, across = half * cap.length;
    const bool isSized = cap.length > 0 && cap.width > 0;
    switch (cap.style) {
    case Round: {
        if (!isSized) return {};
        Points points{{0, half}};
        addArc(points, across);
        points.push_back({0, -half});
        return points;
    }
    case Square: return {{0, half}, {-half, half}, {-half, -half}, {0, -half}};
    // The tip forms a triangle with three equal sides, each as long as the line is wide.
    case Arrow: return {{0, half}, {-width * std::sqrt(0.75), 0}, {0, -half}};
    case SizedArrow:
        if (!isSized) return {};
        return {{0, half}, {0, across}, {-2 * across * cap.width, 0}, {0, -across}, {0, -half}};
    default: return {};
    }
}

// In units of the head's size; x points into the line.
struct Arrowhead {
    Points points;
    EndShape::Kind kind = EndShape::Area;
    bool hasBar = false, isPulledBack = false, looksAway = false; // looksAway: only at the line's last point
};
Arrowhead arrowheadOf(int style) {
    const Points barbed{{1, 0.5}, {0, 0}, {1, -0.5}, {0.5, 0}}, plain{{1, 0.5}, {0, 0}, {1, -0.5}},
        thin{{1, 0.5}, {0, 0}, {1, -0.5}, {0.125, 0}}, square{{-0.5, 0.5}, {-0.5, -0.5}, {0.5, -0.5}, {0.5, 0.5}},
        triangle{{0, -0.5}, {-0.5, 0.5}, {0.5, 0.5}};
    // Outlines drawn as hairlines must return to their first point, or one side would be missing.
    // Areas are left open.
    const auto closed = [](Points points) {
        points.push_back(points.front());
        return points;
    };
    const auto circle = [] {
        constexpr int corners = 36;
        Points points;
        for (int i = 0; i < corners; ++i) {
            const double angle = 2 * std::numbers::pi * i / corners;
            points.push_back({0.5 * std::cos(angle), 0.5 * std::sin(angle)});
        }
        return points;
    };
    using enum EndShape::Kind;
    switch (style) {
    case 1: return {barbed, Area, false, true};
    case 2: return {plain, Area, false, true};
    case 3: return {thin, Area, false, true};
    case 4: return {barbed, Area, true, true};
    case 5: return {plain, Area, true, true};
    case 6: return {thin, Area, true, true};
    case 7: return {{{0, 0.5}, {0, -0.5}}, Line};
    case 8: return {closed(square), Hairline};
    case 9: return {square};
    case 10: return {closed(circle()), Hairline};
    case 11: return {circle()};
    case 12: return {closed(triangle), Hairline, false, false, true};
    case 13: return {triangle, Area, false, false, true};
    case 14: return {{{0.5, 0.5}, {-0.5, -0.5}}, Line, false, false, true};
    default: return {};
    }
}

// Distance measured along the axes, not straight. It is only used to compare points with each
// other.
double steps(const RealPoint& a, const RealPoint& b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// Moves the points under the head to `target`, so that the line doesn't show beside the tip.
template <typename Iterator>
void pullBack(Iterator end, Iterator last, const RealPoint& target) {
    // This must be a copy, because the loop overwrites the end point first. With the tip at 0 and
    // the target at 4, points at 0, 3 and 10 become 4, 4 and 10. The loop stops at the first point
    // farther away, so later parts of the line that come back near the tip stay as they are.
    const RealPoint tip = *end;
    const double reach = steps(target, tip);
    for (; end != last && steps(*end, tip) <= reach; ++end)
        *end = target;
}
} // namespace

bool hasOwnCaps(const LineAttributes& line) {
    const EndStyle &start = line.startCap, &end = line.endCap;
    const auto isWide = [](const EndStyle& cap) { return cap.style == Round && cap.length > 1; };
    // Once the styles are known to be equal, testing the start for a pointed cap covers the end
    // too.
    return start.style != end.style || start.style >= Arrow || isWide(start) || isWide(end);
}

std::vector<EndShape> capShapes(const Points& points, double width, const LineAttributes& line) {
    if (points.size() < 2) return {};
    std::vector<EndShape> shapes;
    const auto add = [&](const EndStyle& cap, const EndFrame& frame) {
        Points outline = capOutline(cap, width);
        for (RealPoint& point : outline)
            point = frame.at(point.x, point.y);
        if (!outline.empty()) shapes.push_back({std::move(outline)});
    };
    add(line.startCap, frameAt(points[0], points[1]));
    add(line.endCap, frameAt(points[points.size() - 1], points[points.size() - 2]));
    return shapes;
}

std::vector<EndShape> arrowheads(Points& points, double width, const LineAttributes& line) {
    if (points.size() < 2) return {};
    std::vector<EndShape> shapes;
    const auto add = [&](const EndStyle& style, EndFrame frame, bool isLast) {
        const Arrowhead head = arrowheadOf(style.style);
        if (head.points.empty()) return;
        // `frame` is a copy, so turning it round affects only this head.
        if (isLast && head.looksAway) frame.along = {-frame.along.x, -frame.along.y};
        // With a line width of 2, a style length of 3 and a style width of 1.5, the head is 6
        // across and 9 along the line.
        const double across = width * style.length, along = across * style.width;
        const auto placed = [&](const RealPoint& point) { return frame.at(point.x * along, point.y * across); };
        Points outline;
        for (const RealPoint& point : head.points)
            outline.push_back(placed(point));
        shapes.push_back({std::move(outline), head.kind});
        if (head.hasBar) shapes.push_back({{placed({0, 0.5}), placed({0, -0.5})}, EndShape::Hairline});
        if (!head.isPulledBack) return;
        if (isLast)
            pullBack(points.rbegin(), points.rend(), placed({0.5, 0}));
        else
            pullBack(points.begin(), points.end(), placed({0.5, 0}));
    };
    // Both frames are taken before any head is added. Pulling back the start can move the points
    // at the end of a short line, which would spoil the direction there.
    const EndFrame start = frameAt(points[0], points[1]),
                   end = frameAt(points[points.size() - 1], points[points.size() - 2]);
    add(line.startArrow, start, false);
    add(line.endArrow, end, true);
    return shapes;
}
