/*
 * Feeds drawing operations into an Outline as moves, lines, curves and closings.
 * OutlineGatherer::add chooses a helper by payload type, and the helpers turn arcs, splines and
 * rectangles into point lists for addLines, addCurves and addClosed. goesOn carries over from one
 * operation to the next: while it is set, a new piece continues the open contour, with a linking
 * line if it begins elsewhere. outlineOf does all this for a single operation.
 */
#include "graphic_filters/driver_support/outline_gatherer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace {
constexpr double fullTurn = 2 * std::numbers::pi;

// Finds how much of first and of second makes up vector, and takes the angle of those two amounts.
// The length of vector does not matter. Half diameters (1, 0) and (0, -1) give 90 degrees for the
// vector (0, -1), because size is negative and turns the sign back.
double angleOf(const RoundShape& round, const RealPoint& vector) {
    const double size = cross(round.first, round.second);
    if (size == 0) return 0;
    return std::atan2(cross(round.first, vector) / size, cross(vector, round.second) / size);
}

// Draws the arc into an outline of its own, so that only its points are taken and addCurves can
// decide how they join the gathered contour.
Points curveOf(const RoundShape& round, double start, double sweep) {
    Outline curve;
    curve.moveTo(round.at(start));
    curve.arcTo(round, start, sweep);
    // A member is not moved out by a plain return, so the move is spelled out to spare a copy.
    return std::move(curve.points);
}

double turnBetween(double from, double to) {
    double turn = to - from;
    // The margin makes angles that differ only by rounding count as a full turn, so an arc whose
    // start and end coincide is drawn whole.
    while (turn <= 1e-9)
        turn += fullTurn;
    return turn;
}

struct CircleThrough {
    RealPoint center;
    double radius = 0;
};
// Measures from a, which keeps the formula short, and adds a back at the end. For (1, 0), (0, 1)
// and (-1, 0), size is 4 and toCenter is (-1, 0), so the center is (0, 0) and the radius 1.
std::optional<CircleThrough> circleThrough(const RealPoint& a, const RealPoint& b, const RealPoint& c) {
    const RealPoint u = b - a, v = c - a;
    const double size = 2 * cross(u, v);
    if (std::abs(size) < 1e-9) return std::nullopt;
    const double uu = dot(u, u), vv = dot(v, v);
    const RealPoint toCenter{(v.y * uu - u.y * vv) / size, (u.x * vv - v.x * uu) / size};
    return CircleThrough{a + toCenter, std::hypot(toCenter.x, toCenter.y)};
}

bool isClosing(Element element) {
    return element == Element::Arc3PointClose || element == Element::ArcCenterClose ||
           element == Element::EllipticalArcClose;
}

void addArc(OutlineGatherer& outline, const Operation& operation, const ArcPiece& arc) {
    const Points& p = arc.points;
    const bool isEllipse = operation.element >= Element::Ellipse;
    const bool hasMiddle = operation.element == Element::Arc3Point || operation.element == Element::Arc3PointClose;
    // Ellipses and arcs given by three points read p[0] to p[2]; circles and arcs about a center
    // read only p[0].
    if (p.size() < (isEllipse || hasMiddle ? 3u : 1u)) return;
    RoundShape round{p[0], {arc.radius, 0}, {0, arc.radius}};
    if (isEllipse) round = {p[0], p[1] - p[0], p[2] - p[0]};
    double start = 0, sweep = fullTurn;
    if (hasMiddle) {
        const auto circle = circleThrough(p[0], p[1], p[2]);
        // Three points on one line have no circle, so straight lines through them take the arc's
        // place.
        if (!circle) return outline.addLines(p);
        round = {circle->center, {circle->radius, 0}, {0, circle->radius}};
        start = angleOf(round, p[0] - circle->center);
        sweep = turnBetween(start, angleOf(round, p[2] - circle->center));
        // The turn found so far runs towards growing angles. From 90 to 180 degrees it is 90, but
        // a middle point at 0 is reached only after 270, so the arc must run the other way, by
        // -270.
        if (turnBetween(start, angleOf(round, p[1] - circle->center)) > sweep) sweep -= fullTurn;
    } else if (operation.element != Element::Circle && operation.element != Element::Ellipse) {
        start = angleOf(round, arc.startVector);
        sweep = turnBetween(start, angleOf(round, arc.endVector));
    }
    outline.addCurves(curveOf(round, start, sweep));
    if (operation.element == Element::Circle || operation.element == Element::Ellipse) return outline.closeContour();
    if (!isClosing(operation.element)) return;
    // The span views round.center itself, which outlives the call.
    if (arc.close == ArcPiece::Pie) outline.addLines({&round.center, 1});
    outline.closeContour();
}

void addRoundRectangle(OutlineGatherer& outline, const Shape& shape) {
    if (shape.points.size() < 2) return;
    const auto [left, right] = std::minmax(shape.points[0].x, shape.points[1].x);
    const auto [bottom, top] = std::minmax(shape.points[0].y, shape.points[1].y);
    const double x = std::min(std::abs(shape.radiusX), (right - left) / 2),
                 y = std::min(std::abs(shape.radiusY), (top - bottom) / 2);
    // With no radius in one direction there is nothing to round, and an ellipse without area has
    // no usable angles.
    if (x == 0 || y == 0) return outline.addClosed(RealBox{{left, bottom}, {right, top}}.corners());
    const RealPoint centers[] = {
        {right - x, top - y}, {left + x, top - y}, {left + x, bottom + y}, {right - x, bottom + y}};
    outline.startContour();
    // Corners run from the one with the largest x and y towards growing angles, so each quarter
    // ends where the next straight side begins. goOnFrom draws that side.
    for (int corner = 0; corner < 4; ++corner)
        outline.addCurves(curveOf({centers[corner], {x, 0}, {0, y}}, corner * fullTurn / 4, fullTurn / 4));
    outline.closeContour();
}

// A curve through all points. Its direction at each inner point follows the parabolas through that point and its
// neighbours.
Points smoothCurve(const Points& q) {
    if (q.size() < 3) return {};
    // For (0, 0), (3, 3) and (6, 0) this gives (3, 6), the control point of the parabola through
    // all three.
    const auto lean = [&](size_t i) { return q[i] * 2 - q[i - 1] * 0.5 - q[i + 1] * 0.5; };
    const auto control = [](const RealPoint& end, const RealPoint& helper) { return between(end, helper, 2.0 / 3); };
    Points points{q[0]};
    for (size_t i = 0; i + 1 < q.size(); ++i) {
        const bool isFirst = i == 0, isLast = i + 2 == q.size();
        const RealPoint before = lean(isFirst ? 1 : i), after = lean(isLast ? i : i + 1);
        // Half of a parabola has its control point midway between the whole one's and the end it
        // keeps. In the example above the first half gets (1.5, 3), and two thirds of the way
        // there from each end lie the cubic's control points (1, 2) and (2, 3). The first and last
        // stretches use one parabola for both; the others take one from each side.
        points.push_back(control(q[i], between(before, isFirst ? q[0] : q[i + 1], 0.5)));
        points.push_back(
            control(q[i + 1], isFirst ? between(before, q[0], 0.5) : between(after, isLast ? q[i + 1] : q[i], 0.5)));
        points.push_back(q[i + 1]);
    }
    return points;
}

// With the points (0, 0), (2, 2), (4, 0) and a part of 0.5, the first round leaves (1, 1) and (3,
// 1), the second (2, 1).
RealPoint onCurve(Points points, double part) {
    for (size_t left = points.size() - 1; left > 0; --left)
        for (size_t i = 0; i < left; ++i)
            points[i] = between(points[i], points[i + 1], part);
    return points[0];
}

// Each group of `order` points makes a curve; the last group may have fewer.
Points flattened(const Points& points, int order) {
    constexpr int steps = 10;
    Points result;
    // The condition leaves at least two points for each piece as long as the order is 2 or more,
    // which addShape sees to. onCurve needs at least one.
    for (size_t first = 0; first + 1 < points.size(); first += size_t(order)) {
        const size_t end = std::min(points.size(), first + size_t(order));
        const Points piece(points.begin() + long(first), points.begin() + long(end));
        for (int i = 0; i <= steps; ++i)
            result.push_back(onCurve(piece, double(i) / steps));
    }
    return result;
}

void addShape(OutlineGatherer& outline, const Shape& shape) {
    if (shape.kind == Shape::RoundRectangle) return addRoundRectangle(outline, shape);
    if (shape.kind == Shape::SmoothCurve) return outline.addCurves(smoothCurve(shape.points));
    if (shape.kind != Shape::Spline && shape.kind != Shape::WeightedSpline) return;
    // The points are read as a start and three more for each curve.
    if (shape.order == 3) return outline.addCurves(shape.points);
    if (shape.order == 1) return outline.addLines(shape.points);
    if (shape.order > 1 && shape.order <= 5) outline.addLines(flattened(shape.points, shape.order));
}

void addPolygons(OutlineGatherer& outline, const EdgedPolygons& polygons) {
    Points part;
    for (const EdgedPolygons::Corner& corner : polygons.corners) {
        part.push_back(corner.at);
        // Corners are collected until one closes its polygon, so each polygon becomes a contour of
        // its own.
        if (!corner.closes()) continue;
        outline.addClosed(part);
        part.clear();
    }
}

void addPoints(OutlineGatherer& outline, Element element, const Points& points) {
    if (element == Element::Polyline) {
        outline.addLines(points);
    } else if (element == Element::DisjointPolyline) {
        // Each pair is a separate line. An odd point at the end has no partner and is passed over.
        for (size_t i = 0; i + 1 < points.size(); i += 2) {
            outline.startContour();
            outline.addLines(std::span(points).subspan(i, 2));
        }
        outline.startContour();
    } else if (element == Element::Polygon) {
        outline.addClosed(points);
    } else if (element == Element::Rectangle && points.size() == 2) {
        const RealPoint &a = points[0], &b = points[1];
        outline.addClosed(RealBox{a, b}.corners());
    }
}
} // namespace

// Must run before any line or curve is added, so that the outline has a current point. Points are
// compared exactly: even a tiny gap gets a linking line, while an equal point is not repeated.
void OutlineGatherer::goOnFrom(const RealPoint& start) {
    if (!goesOn || outline.isEmpty())
        outline.moveTo(start);
    else if (outline.points.back() != start)
        outline.lineTo(start);
    goesOn = true;
}

void OutlineGatherer::addLines(std::span<const RealPoint> points) {
    if (points.empty()) return;
    goOnFrom(points.front());
    for (const RealPoint& point : points.subspan(1))
        outline.lineTo(point);
}

void OutlineGatherer::addCurves(std::span<const RealPoint> points) {
    if (points.size() < 4) return addLines(points);
    goOnFrom(points.front());
    // The condition asks for three whole points: with 7 points i takes 1 and 4, and with 8 the
    // last one is not used.
    for (size_t i = 1; i + 2 < points.size(); i += 3)
        outline.curveTo(points[i], points[i + 1], points[i + 2]);
}

void OutlineGatherer::addClosed(std::span<const RealPoint> points) {
    startContour();
    addLines(points);
    closeContour();
}

// Does nothing when no contour is under way, so a second call in a row has no effect.
void OutlineGatherer::closeContour() {
    if (goesOn) outline.close();
    goesOn = false;
}

void OutlineGatherer::add(const Operation& operation) {
    if (const auto* points = std::get_if<Points>(&operation.payload)) addPoints(*this, operation.element, *points);
    if (const auto* polygons = std::get_if<EdgedPolygons>(&operation.payload)) addPolygons(*this, *polygons);
    if (const auto* shape = std::get_if<Shape>(&operation.payload)) addShape(*this, *shape);
    if (const auto* arc = std::get_if<ArcPiece>(&operation.payload)) addArc(*this, operation, *arc);
}

// Starts from an empty gatherer, so the result cannot join onto earlier operations. Operations
// without a shape give an empty outline.
Outline outlineOf(const Operation& operation) {
    OutlineGatherer gatherer;
    gatherer.add(operation);
    return std::move(gatherer.outline);
}
