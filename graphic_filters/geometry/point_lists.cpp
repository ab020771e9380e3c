/*
 * Finds bounding boxes, removes repeated points, rotates points, and collects visible polygon
 * edges into lines. The functions keep no state and return new values, so the caller's lists stay
 * as they are.
 */
#include "graphic_filters/geometry/point_lists.h"

#include <algorithm>
#include <cmath>

RealBox boxOf(const Points& points) {
    RealBox box;
    for (const RealPoint& point : points)
        box.add(point);
    return box;
}

RealBox boxOfEllipse(const RealPoint& center, const RealPoint& first, const RealPoint& second) {
    // A point of the ellipse is the centre plus one radius times a cosine plus the other times a
    // sine of the same angle. The greatest value of such a sum is the hypotenuse of the two
    // factors.
    const double x = std::hypot(first.x - center.x, second.x - center.x),
                 y = std::hypot(first.y - center.y, second.y - center.y);
    return {{center.x - x, center.y - y}, {center.x + x, center.y + y}};
}

// Removes successive repeats that are exactly equal: A, A, B, A becomes A, B, A.
Points withoutRepeats(const Points& points) {
    Points left;
    left.reserve(points.size());
    for (const RealPoint& point : points)
        if (left.empty() || point.x != left.back().x || point.y != left.back().y) left.push_back(point);
    return left;
}

Points lineWithoutRepeats(const Points& points) {
    Points line = withoutRepeats(points);
    if (line.size() == 1) line.push_back(line.front());
    return line;
}

RealPoint rotated(const RealPoint& point, const RealPoint& center, double angle) {
    const double x = point.x - center.x, y = point.y - center.y, cosine = std::cos(angle), sine = std::sin(angle);
    return {center.x + x * cosine - y * sine, center.y + x * sine + y * cosine};
}

// The edge flag of a corner belongs to the edge that starts there. A square with four visible
// edges, whose last corner closes it, gives one line of five points that ends at its first corner.
std::vector<Points> visibleEdges(const EdgedPolygons& polygons) {
    const auto& corners = polygons.corners;
    std::vector<Points> lines;
    size_t start = 0; // the first corner of the current polygon
    bool isJoined = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const bool closes = corners[i].closes(), isLast = i + 1 == corners.size();
        // A last corner that doesn't close its polygon has no next corner, so it starts no edge.
        if (corners[i].edge & EdgedPolygons::Visible && (closes || !isLast)) {
            if (!isJoined) lines.push_back({corners[i].at});
            lines.back().push_back(corners[closes ? start : i + 1].at);
            isJoined = !closes;
        } else {
            isJoined = false;
        }
        if (closes) start = i + 1;
    }
    return lines;
}

// The axes are handled separately so that they give exact multiples of shortPi. The zero vector
// counts as pointing up.
double vectorAngle(double y, double x) {
    if (x == 0) return y >= 0 ? shortPi / 2 : shortPi * 3 / 2;
    if (y == 0) return x >= 0 ? 0 : shortPi;
    const double angle = std::atan2(y, x);
    return angle < 0 ? angle + 2 * shortPi : angle;
}
