/*
 * Builds and measures outlines kept as two lists: steps, and the points they use up in order. Move
 * and Line take one point, Curve takes three and Close takes none, so each change must keep both
 * lists in step. Drawing methods first call goOn(), which makes sure that a contour is open. Arcs
 * and quadratic curves are turned into cubic ones, so the measuring code knows only lines and
 * cubics.
 */
#include "platform/geometry/outline.h"

#include <numbers>

namespace {
// Extends the box by the points where the curve reverses its direction along an axis: there the slope is 0.
void addTurns(RealBox& box, const std::array<RealPoint, 4>& curve, double RealPoint::*axis) {
    const double p0 = curve[0].*axis, p1 = curve[1].*axis, p2 = curve[2].*axis, p3 = curve[3].*axis;
    // A third of the slope is a t² + b t + c. For the values 0, 1, 1, 0 this gives a = 0, b = -2,
    // c = 1, so t = 1/2, where the curve reaches 0.75.
    const double a = p3 - p0 + 3 * (p1 - p2), b = 2 * (p0 - 2 * p1 + p2), c = p1 - p0;
    const double root = std::sqrt(std::max(b * b - 4 * a * c, 0.0));
    for (const double t : {a == 0 ? -c / b : (-b + root) / (2 * a), a == 0 ? -1 : (-b - root) / (2 * a)}) {
        // Written with "not" so that NaN from 0 / 0, when the values are evenly spaced on a point,
        // is skipped too. The ends are added by the caller.
        if (!(t > 0 && t < 1)) continue;
        const double s = 1 - t;
        // The other coordinate stays that of the start, which is already in the box, so the box
        // grows only along this axis.
        RealPoint turn = curve[0];
        turn.*axis = s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3;
        box.add(turn);
    }
}
} // namespace

size_t Outline::countContours() const { return size_t(std::ranges::count(steps, Move)); }
bool Outline::hasCurves() const { return std::ranges::find(steps, Curve) != steps.end(); }

// An empty outline counts as closed.
bool Outline::isClosed() const { return std::ranges::count(steps, Close) == std::ranges::count(steps, Move); }

bool Outline::isRectangle() const {
    size_t lines = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        const bool fits = i == 0 ? steps[i] == Move : steps[i] == Line || (steps[i] == Close && i + 1 == steps.size());
        if (!fits) return false;
        lines += steps[i] == Line;
    }
    // The last side may be left to Close or drawn as a fourth line back to the start. Four lines
    // mean five points, so points[4] exists.
    if (lines != 3 && !(lines == 4 && points[4] == points[0])) return false;
    for (size_t i = 0; i < 4; ++i) {
        const RealPoint &from = points[i], &to = points[(i + 1) % 4], &next = points[(i + 2) % 4];
        // A level side must be followed by an upright one and the reverse, compared exactly,
        // without tolerance.
        const bool isLevel = from.y == to.y && to.x == next.x, isUpright = from.x == to.x && to.y == next.y;
        if (!isLevel && !isUpright) return false;
    }
    return true;
}

void Outline::goOn(const RealPoint& next) {
    // With nothing to continue from, the contour starts at the new segment's own first point.
    if (steps.empty()) return moveTo(next);
    if (steps.back() != Close) return;
    // After Close, drawing goes on from the start of the closed contour. For Move, Line, Curve,
    // Close, 1 + 3 points follow the start, so it is the fifth from the end.
    size_t taken = 0;
    for (size_t i = steps.size() - 1; steps[i] != Move; --i)
        taken += steps[i] == Curve ? 3 : steps[i] == Line;
    const RealPoint start = points[points.size() - taken - 1];
    moveTo(start);
}

void Outline::lineTo(const RealPoint& point) {
    const RealPoint end = point; // a copy, since `point` may belong to this outline, whose points move in memory
    goOn(end);
    add(Line, {&end, 1});
}

void Outline::curveTo(const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
    goOn(control1);
    const RealPoint taken[] = {control1, control2, end};
    add(Curve, taken);
}

void Outline::quadraticTo(const RealPoint& control, const RealPoint& end) {
    // Must come first: points.back() below is the start of the curve only when a contour is open.
    goOn(control);
    const auto towards = [&](const RealPoint& from) {
        // The cubic's controls lie two thirds of the way to the single control: 0, 3, 6 becomes 0,
        // 2, 4, 6.
        return RealPoint{(from.x + 2 * control.x) / 3, (from.y + 2 * control.y) / 3};
    };
    curveTo(towards(points.back()), towards(end), end);
}

// The current point should already be at `angle`, since the arc's start isn't added.
void Outline::arcTo(const RoundShape& ellipse, double angle, double sweep) {
    constexpr double quarter = std::numbers::pi / 2, rounding = 1e-9;
    // At most a quarter turn for each cubic, which keeps the error small. The tolerance stops a
    // half turn that is slightly too large by rounding from taking 3 pieces instead of 2.
    const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / quarter - rounding)));
    const double step = sweep / pieces, reach = 4.0 / 3 * std::tan(step / 4);
    for (int i = 0; i < pieces; ++i) {
        const double from = angle + step * i, to = from + step;
        curveTo(ellipse.at(std::cos(from) - reach * std::sin(from), std::sin(from) + reach * std::cos(from)),
                ellipse.at(std::cos(to) + reach * std::sin(to), std::sin(to) - reach * std::cos(to)), ellipse.at(to));
    }
}

void Outline::close() {
    if (!steps.empty() && steps.back() != Close) steps.push_back(Close);
}

void Outline::closeAll() {
    std::vector<Step> closed;
    closed.reserve(steps.size() + 1);
    for (const Step step : steps) {
        // Close has no points, so only the steps change: Move, Line, Move, Line gets a Close
        // before the second Move and one at the end.
        if (step == Move && !closed.empty() && closed.back() != Close) closed.push_back(Close);
        closed.push_back(step);
    }
    steps = std::move(closed);
    close();
}

void Outline::add(std::span<const Step> newSteps, std::span<const RealPoint> newPoints) {
    steps.insert(steps.end(), newSteps.begin(), newSteps.end());
    // Several points at once must come from elsewhere, since insert can't take a range of its own
    // vector.
    if (newPoints.size() == 1)
        points.push_back(newPoints[0]); // the new points may belong to this outline, too
    else
        points.insert(points.end(), newPoints.begin(), newPoints.end());
}

void Outline::addOpen(const Contour& contour) {
    steps.push_back(Move);
    add(contour.steps, contour.points);
}

void Outline::add(const Contour& contour) {
    addOpen(contour);
    if (contour.isClosed) close();
}

void Outline::goOnWith(const Outline& other) {
    // Leaves out the other's Move and its point, so its first segment starts at this outline's
    // end. The other mustn't be empty.
    add(std::span(other.steps).subspan(1), std::span(other.points).subspan(1));
}

void Outline::add(const Outline& other, const Matrix& matrix) {
    steps.insert(steps.end(), other.steps.begin(), other.steps.end());
    points.reserve(points.size() + other.points.size());
    for (const RealPoint& point : other.points)
        points.push_back(matrix(point));
}

void Outline::addPolygon(std::span<const RealPoint> corners) {
    if (corners.empty()) return;
    steps.push_back(Move);
    steps.insert(steps.end(), corners.size() - 1, Line);
    points.insert(points.end(), corners.begin(), corners.end());
    close();
}

RealBox Outline::bounds() const {
    RealBox box;
    for (const Contour& contour : contours()) {
        RealPoint last = contour.start();
        box.add(last);
        const auto reach = [&](const RealPoint& end) { box.add(last = end); };
        contour.trace(reach, [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
            // Needs `last` from before this curve, so reach() comes after it.
            const std::array<RealPoint, 4> curve = {last, control1, control2, end};
            addTurns(box, curve, &RealPoint::x);
            addTurns(box, curve, &RealPoint::y);
            reach(end);
        });
    }
    return box;
}

// Quicker than bounds() but possibly larger, since curves stay within their control points without
// touching them: heights 0, 1, 1, 0 give 1 here and 0.75 there.
RealBox Outline::controlBounds() const {
    RealBox box;
    for (const RealPoint& point : points)
        box.add(point);
    return box;
}
