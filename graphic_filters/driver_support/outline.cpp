/*
 * Builds contours of lines and cubic curves out of drawing operations. Outline::add picks a helper
 * by the payload type; the helpers compute points and hand them to addLines, addCurves or
 * addClosed, which append through continued(). The shared state is goesOn: while it is true, new
 * pieces join the last contour, and startContour or closeContour ends that. In a contour with n
 * lines and m curves, points holds 1 + n + 3m entries and isCurve holds n + m, so the two must
 * grow together.
 */
#include "graphic_filters/driver_support/outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace {
RealPoint operator+(const RealPoint& a, const RealPoint& b) { return {a.x + b.x, a.y + b.y}; }
RealPoint operator-(const RealPoint& a, const RealPoint& b) { return {a.x - b.x, a.y - b.y}; }
RealPoint operator*(const RealPoint& a, double factor) { return {a.x * factor, a.y * factor}; }
RealPoint between(const RealPoint& a, const RealPoint& b, double part) { return a + (b - a) * part; }

constexpr double fullTurn = 2 * std::numbers::pi;

// The picture of the unit circle that two half diameters span.
struct Round {
    RealPoint center, first, second;

    RealPoint at(double x, double y) const { return center + first * x + second * y; }
    // Gives the angle to pass to at() for the direction of vector, measured in the frame of first
    // and second, not on the page. With half diameters (2, 0) and (0, 1), the vector (2, 1) has
    // the coordinates 1 and 1 there, so the angle is an eighth of a turn. Half diameters on one
    // line span no area and give 0.
    double angleOf(const RealPoint& vector) const {
        const double size = first.x * second.y - first.y * second.x;
        if (size == 0) return 0;
        // The division by size keeps the signs right when second lies clockwise from first and
        // size is negative.
        return std::atan2((first.x * vector.y - first.y * vector.x) / size,
                          (vector.x * second.y - vector.y * second.x) / size);
    }
    // Returns a start point and then three points for each cubic curve, the layout addCurves
    // takes. A negative sweep runs the other way, since step and reach then turn negative too.
    Points curve(double start, double sweep) const {
        // One curve spans a quarter turn at most, as a cubic strays further from the arc the more
        // it covers. The small subtraction keeps rounding from adding a piece: an exact half turn
        // gives 2, not 3.
        const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (fullTurn / 4) - 1e-9)));
        // This is the control point distance at which a cubic fits an arc of this step, about
        // 0.5523 for a quarter turn.
        const double step = sweep / pieces, reach = 4.0 / 3 * std::tan(step / 4);
        Points points{at(std::cos(start), std::sin(start))};
        for (int i = 0; i < pieces; ++i) {
            const double from = start + step * i, to = from + step;
            points.push_back(at(std::cos(from) - reach * std::sin(from), std::sin(from) + reach * std::cos(from)));
            points.push_back(at(std::cos(to) + reach * std::sin(to), std::sin(to) - reach * std::cos(to)));
            points.push_back(at(std::cos(to), std::sin(to)));
        }
        return points;
    }
};

// The turn from one angle up to the other, above 0. Equal angles give a full turn rather than
// none, and from 90 to 0 degrees the turn is 270.
double turnBetween(double from, double to) {
    double turn = to - from;
    while (turn <= 1e-9)
        turn += fullTurn;
    return turn;
}

struct CircleThrough {
    RealPoint center;
    double radius = 0;
};
// Solves for the point equally far from all three, relative to a. For (0, 0), (2, 0) and (0, 2),
// size is 8 and the center (1, 1). Points on one line, or nearly so, make size almost 0 and have
// no usable circle.
std::optional<CircleThrough> circleThrough(const RealPoint& a, const RealPoint& b, const RealPoint& c) {
    const RealPoint u = b - a, v = c - a;
    const double size = 2 * (u.x * v.y - u.y * v.x);
    if (std::abs(size) < 1e-9) return std::nullopt;
    const double uu = u.x * u.x + u.y * u.y, vv = v.x * v.x + v.y * v.y;
    const RealPoint toCenter{(v.y * uu - u.y * vv) / size, (u.x * vv - v.x * uu) / size};
    return CircleThrough{a + toCenter, std::hypot(toCenter.x, toCenter.y)};
}

bool isClosing(Element element) {
    return element == Element::Arc3PointClose || element == Element::ArcCenterClose ||
           element == Element::EllipticalArcClose;
}

void addArc(Outline& outline, const Operation& operation, const ArcPiece& arc) {
    const Points& p = arc.points;
    // This comparison depends on the order of the Element values: Ellipse and all that follow it
    // count as elliptical here.
    const bool isEllipse = operation.element >= Element::Ellipse;
    const bool hasMiddle = operation.element == Element::Arc3Point || operation.element == Element::Arc3PointClose;
    if (p.size() < (isEllipse || hasMiddle ? 3u : 1u)) return;
    Round round{p[0], {arc.radius, 0}, {0, arc.radius}};
    // An ellipse comes as its center and the ends of two half diameters.
    if (isEllipse) round = {p[0], p[1] - p[0], p[2] - p[0]};
    double start = 0, sweep = fullTurn;
    if (hasMiddle) {
        const auto circle = circleThrough(p[0], p[1], p[2]);
        if (!circle) return outline.addLines(p);
        round = {circle->center, {circle->radius, 0}, {0, circle->radius}};
        start = round.angleOf(p[0] - circle->center);
        sweep = turnBetween(start, round.angleOf(p[2] - circle->center));
        // The arc must pass through the middle point. With the start at 0, the end at 90 and the
        // middle at 180 degrees, the turn of 90 would miss it, so the sweep becomes -270.
        if (turnBetween(start, round.angleOf(p[1] - circle->center)) > sweep) sweep -= fullTurn;
    } else if (operation.element != Element::Circle && operation.element != Element::Ellipse) {
        start = round.angleOf(arc.startVector);
        sweep = turnBetween(start, round.angleOf(arc.endVector));
    }
    outline.addCurves(round.curve(start, sweep));
    if (operation.element == Element::Circle || operation.element == Element::Ellipse) return outline.closeContour();
    if (!isClosing(operation.element)) return;
    // A pie goes through the center before it closes; otherwise the closing line joins the two
    // ends of the arc directly.
    if (arc.close == ArcPiece::Pie) outline.addLines({round.center});
    outline.closeContour();
}

void addRoundRectangle(Outline& outline, const Shape& shape) {
    if (shape.points.size() < 2) return;
    const auto [left, right] = std::minmax(shape.points[0].x, shape.points[1].x);
    const auto [bottom, top] = std::minmax(shape.points[0].y, shape.points[1].y);
    // Radii are cut to half a side so that opposite corners cannot overlap: a radius of 8 on a
    // side of 10 becomes 5.
    const double x = std::min(std::abs(shape.radiusX), (right - left) / 2),
                 y = std::min(std::abs(shape.radiusY), (top - bottom) / 2);
    if (x == 0 || y == 0) return outline.addClosed({{left, bottom}, {right, bottom}, {right, top}, {left, top}});
    // The order matches the quarter turns below, which start at 0, 90, 180 and 270 degrees. The
    // straight sides come from continued(), which links each corner to the one before, and closing
    // adds the last side.
    const RealPoint centers[] = {
        {right - x, top - y}, {left + x, top - y}, {left + x, bottom + y}, {right - x, bottom + y}};
    outline.startContour();
    for (int corner = 0; corner < 4; ++corner)
        outline.addCurves(Round{centers[corner], {x, 0}, {0, y}}.curve(corner * fullTurn / 4, fullTurn / 4));
    outline.closeContour();
}

// Each inner point's curve leans on the parabolas through it and its neighbours.
Points smoothCurve(const Points& q) {
    if (q.size() < 3) return {};
    // The control point of the parabola that starts at the point before i, passes i at its half
    // and ends at the point after. For (0, 0), (1, 1) and (2, 0) it is (1, 2). It needs a
    // neighbour on both sides, so the ends borrow the nearest inner point's parabola.
    const auto lean = [&](size_t i) { return q[i] * 2 - q[i - 1] * 0.5 - q[i + 1] * 0.5; };
    // A parabola becomes an equal cubic when each control point lies two thirds of the way from
    // its end to the parabola's control point.
    const auto control = [](const RealPoint& end, const RealPoint& helper) { return between(end, helper, 2.0 / 3); };
    Points points{q[0]};
    for (size_t i = 0; i + 1 < q.size(); ++i) {
        const bool isFirst = i == 0, isLast = i + 2 == q.size();
        const RealPoint before = lean(isFirst ? 1 : i), after = lean(isLast ? i : i + 1);
        points.push_back(control(q[i], between(before, isFirst ? q[0] : q[i + 1], 0.5)));
        points.push_back(
            control(q[i + 1], isFirst ? between(before, q[0], 0.5) : between(after, isLast ? q[i + 1] : q[i], 0.5)));
        points.push_back(q[i + 1]);
    }
    return points;
}

// Repeatedly replaces neighbours by the point between them until one is left, which lies on the
// curve. The list is taken by value because it is overwritten, and it must not be empty, or size()
// - 1 would wrap around.
RealPoint onCurve(Points points, double part) {
    for (size_t left = points.size() - 1; left > 0; --left)
        for (size_t i = 0; i < left; ++i)
            points[i] = between(points[i], points[i + 1], part);
    return points[0];
}

// As many points as the order make a curve; what is left over is shorter.
Points flattened(const Points& points, int order) {
    constexpr int steps = 10;
    Points result;
    for (size_t first = 0; first + 1 < points.size(); first += size_t(order)) {
        const size_t end = std::min(points.size(), first + size_t(order));
        const Points piece(points.begin() + long(first), points.begin() + long(end));
        for (int i = 0; i <= steps; ++i)
            result.push_back(onCurve(piece, double(i) / steps));
    }
    return result;
}

void addShape(Outline& outline, const Shape& shape) {
    if (shape.kind == Shape::RoundRectangle) return addRoundRectangle(outline, shape);
    if (shape.kind == Shape::SmoothCurve) return outline.addCurves(smoothCurve(shape.points));
    if (shape.kind != Shape::Spline && shape.kind != Shape::WeightedSpline) return;
    // Only this order stays a true curve; the others become straight lines, and an order outside 1
    // to 5 adds nothing.
    if (shape.order == 3) return outline.addCurves(shape.points);
    if (shape.order == 1) return outline.addLines(shape.points);
    if (shape.order > 1 && shape.order <= 5) outline.addLines(flattened(shape.points, shape.order));
}

void addPolygonSet(Outline& outline, const Points& points) {
    Points part;
    for (const RealPoint& point : points) {
        part.push_back(point);
        // A corner with this bit ends its polygon. Corners after the last such one are not added.
        if (!(point.edge & RealPoint::CloseHidden)) continue;
        outline.addClosed(part);
        part.clear();
    }
}

void addPoints(Outline& outline, Element element, const Points& points) {
    if (element == Element::Polyline) {
        outline.addLines(points);
    } else if (element == Element::DisjointPolyline) {
        for (size_t i = 0; i + 1 < points.size(); i += 2) {
            outline.startContour();
            outline.addLines({points[i], points[i + 1]});
        }
        // Without this, the next operation would be joined to the last pair.
        outline.startContour();
    } else if (element == Element::Polygon) {
        outline.addClosed(points);
    } else if (element == Element::PolygonSet) {
        addPolygonSet(outline, points);
    } else if (element == Element::Rectangle && points.size() == 2) {
        const RealPoint &a = points[0], &b = points[1];
        outline.addClosed({{a.x, a.y}, {b.x, a.y}, {b.x, b.y}, {a.x, b.y}});
    }
}
} // namespace

// Returns the contour to append to, ending at start. If the last contour goes on but ended
// elsewhere, a line to start is added, with its own isCurve entry. The reference holds only until
// contours grows.
Outline::Contour& Outline::continued(const RealPoint& start) {
    if (!goesOn || contours.empty()) {
        contours.push_back({{start}, {}, false});
        goesOn = true;
    } else if (Contour& contour = contours.back(); !(contour.points.back() == start)) {
        contour.points.push_back(start);
        contour.isCurve.push_back(false);
    }
    return contours.back();
}

void Outline::addLines(const Points& points) {
    if (points.empty()) return;
    Contour& contour = continued(points.front());
    contour.points.insert(contour.points.end(), points.begin() + 1, points.end());
    contour.isCurve.resize(contour.isCurve.size() + points.size() - 1, false);
}

void Outline::addCurves(const Points& points) {
    if (points.size() < 4) return addLines(points);
    // Points that do not fill a curve are left out: 9 points make 2 curves and the last two are
    // unused.
    const size_t curves = (points.size() - 1) / 3;
    Contour& contour = continued(points.front());
    contour.points.insert(contour.points.end(), points.begin() + 1, points.begin() + 1 + long(curves) * 3);
    contour.isCurve.resize(contour.isCurve.size() + curves, true);
}

void Outline::addClosed(const Points& points) {
    startContour();
    addLines(points);
    closeContour();
}

void Outline::closeContour() {
    // After startContour the last contour is left open, and an empty list given to addClosed
    // closes nothing.
    if (goesOn && !contours.empty()) contours.back().isClosed = true;
    goesOn = false;
}

bool Outline::hasCurves() const { return std::ranges::any_of(contours, &Contour::hasCurves); }

void Outline::add(const Operation& operation) {
    if (const auto* points = std::get_if<Points>(&operation.payload)) addPoints(*this, operation.element, *points);
    if (const auto* shape = std::get_if<Shape>(&operation.payload)) addShape(*this, *shape);
    if (const auto* arc = std::get_if<ArcPiece>(&operation.payload)) addArc(*this, operation, *arc);
}
