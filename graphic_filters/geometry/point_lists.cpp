#include "graphic_filters/geometry/point_lists.h"

#include <algorithm>
#include <cmath>

void Box::add(const RealPoint& point) {
    lower = {std::min(lower.x, point.x), std::min(lower.y, point.y)};
    upper = {std::max(upper.x, point.x), std::max(upper.y, point.y)};
}

Box boxOf(const Points& points) {
    Box box;
    for (const RealPoint& point : points)
        box.add(point);
    return box;
}

namespace {
// Where a curve turns back, in one direction: there its slope is 0.
void addTurns(Box& box, const RealPoint* curve, double RealPoint::*axis) {
    const double p0 = curve[0].*axis, p1 = curve[1].*axis, p2 = curve[2].*axis, p3 = curve[3].*axis;
    const double a = p3 - p0 + 3 * (p1 - p2), b = 2 * (p0 - 2 * p1 + p2), c = p1 - p0;
    const double root = std::sqrt(std::max(b * b - 4 * a * c, 0.0));
    for (const double t : {a == 0 ? -c / b : (-b + root) / (2 * a), a == 0 ? -1 : (-b - root) / (2 * a)}) {
        if (!(t > 0 && t < 1)) continue;
        const double s = 1 - t;
        RealPoint turn = curve[0];
        turn.*axis = s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3;
        box.add(turn);
    }
}
} // namespace

Box boxOf(const Outline& outline) {
    Box box;
    for (const Outline::Contour& contour : outline.contours) {
        const RealPoint* at = contour.points.data();
        if (!contour.hasCurves())
            for (const RealPoint& point : contour.points)
                box.add(point);
        else
            for (const bool isCurve : contour.isCurve) {
                box.add(*at);
                if (isCurve) addTurns(box, at, &RealPoint::x);
                if (isCurve) addTurns(box, at, &RealPoint::y);
                at += isCurve ? 3 : 1;
                box.add(*at);
            }
    }
    return box;
}

Box boxOfEllipse(const RealPoint& center, const RealPoint& first, const RealPoint& second) {
    const double x = std::hypot(first.x - center.x, second.x - center.x),
                 y = std::hypot(first.y - center.y, second.y - center.y);
    return {{center.x - x, center.y - y}, {center.x + x, center.y + y}};
}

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
    return {center.x + x * cosine - y * sine, center.y + x * sine + y * cosine, point.edge};
}

std::vector<Points> visibleEdges(const Points& set) {
    std::vector<Points> lines;
    size_t start = 0; // of the polygon
    bool isJoined = false;
    for (size_t i = 0; i < set.size(); ++i) {
        const bool closes = set[i].edge & RealPoint::CloseHidden;
        const bool isLast = i + 1 == set.size();
        if (set[i].edge & RealPoint::Visible && (closes || !isLast)) {
            if (!isJoined) lines.push_back({set[i]});
            lines.back().push_back(closes ? set[start] : set[i + 1]);
            isJoined = !closes;
        } else {
            isJoined = false;
        }
        if (closes) start = i + 1;
    }
    return lines;
}

double vectorAngle(double y, double x) {
    if (x == 0) return y >= 0 ? shortPi / 2 : shortPi * 3 / 2;
    if (y == 0) return x >= 0 ? 0 : shortPi;
    const double angle = std::atan2(y, x);
    return angle < 0 ? angle + 2 * shortPi : angle;
}
