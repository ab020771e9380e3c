/*
 * Draws lines, Bézier curves and polygons for a device context found by its handle. The drawing
 * calls check their arguments, record themselves in logical coordinates, convert the points with
 * the current mapping and hand contours to the context. Those that continue from the current
 * position go through drawOn, which moves the position and, while a path is being made, extends
 * that path instead of drawing. The position is kept in logical coordinates, so a change of
 * mapping also changes where the next line starts on the device.
 */
#include <numeric>

#include "platform/graphics/context.h"
#include "platform/graphics/curve.h"

namespace {

std::vector<FixedPoint> deviceLine(const Context& context, std::span<const POINT> points) {
    std::vector<FixedPoint> line;
    // The spare place lets withPosition insert the current position in front without a new
    // allocation.
    line.reserve(points.size() + 1);
    for (POINT point : points)
        line.push_back(context.state.mapping.toDevice(point));
    return line;
}

bool drawOpen(Context& context, Contours contours) {
    return context.draw(Figure{std::move(contours), false, false}, Paint::Outline);
}

// Draws from the current position, and moves that to the end.
bool drawOn(Context& context, Contour line, POINT end) {
    // Callers have already built the line from the old position, so it can be overwritten here.
    context.state.position = end;
    if (!context.makesPath()) return drawOpen(context, {std::move(line)});
    auto& contours = context.path->contours;
    // A contour can be continued only if it is open and ends exactly where the line starts. After
    // CloseFigure, or when a new mapping has shifted the position, a new contour is begun. The
    // test for an empty list comes first because back() needs an element.
    if (contours.empty() || contours.back().closed || contours.back().points.back() != line.points.front())
        context.path->moveTo(line.points.front());
    // Taken only after moveTo, which may add a contour and so move the elements of the vector.
    Contour& last = contours.back();
    // The line's first point equals the contour's last and is not stored twice, hence the minus
    // one. If the contour has 4 points, index 1 of the line becomes 3 + 1 = 4, which is where the
    // insertion below puts that point.
    const size_t before = last.points.size() - 1;
    for (const auto& [from, to, controls] : line.curves)
        last.curves.push_back({before + from, before + to, {controls[0], controls[1]}});
    last.points.insert(last.points.end(), line.points.begin() + 1, line.points.end());
    return true;
}

Contour curvesOf(const Context& context, const std::vector<FixedPoint>& points) {
    return context.sink().keepsCurves() ? keepBeziers(points) : Contour{flattenBeziers(points)};
}

std::vector<FixedPoint> withPosition(const Context& context, std::span<const POINT> points) {
    auto line = deviceLine(context, points);
    line.insert(line.begin(), context.state.mapping.toDevice(context.state.position));
    return line;
}

// Splits the points into figures; empty if the counts are invalid.
template <typename Count>
std::optional<std::vector<std::span<const POINT>>> figuresOf(std::span<const POINT> points,
                                                             std::span<const Count> counts) {
    std::vector<std::span<const POINT>> figures;
    size_t at = 0;
    for (Count count : counts) {
        // Testing for less than 2 first keeps a negative count from turning into a huge size. `at`
        // never exceeds the number of points, so the subtraction can't wrap. With 5 points, counts
        // of 2 and 3 give points 0 to 1 and 2 to 4, while 2 and 4 fail because only 3 points are
        // left. Surplus points are ignored.
        if (count < 2 || size_t(count) > points.size() - at) return std::nullopt;
        figures.push_back(points.subspan(at, size_t(count)));
        at += size_t(count);
    }
    if (figures.empty()) return std::nullopt;
    return figures;
}

} // namespace

bool MoveToEx(HDC dc, int x, int y, POINT* old) {
    auto context = contexts().find(dc);
    if (!context) return false;
    if (old) *old = context->state.position;
    context->state.position = {x, y};
    if (context->makesPath()) context->path->moveTo(context->state.mapping.toDevice({x, y}));
    context->record(DrawCall::MoveTo, {x, y});
    return true;
}

bool GetCurrentPositionEx(HDC dc, POINT* position) {
    auto context = contexts().find(dc);
    if (!context || !position) return false;
    *position = context->state.position;
    return true;
}

bool LineTo(HDC dc, int x, int y) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->record(DrawCall::LineTo, {x, y});
    POINT end{x, y};
    return drawOn(*context, {withPosition(*context, {&end, 1})}, end);
}

bool Polyline(HDC dc, std::span<const POINT> points) {
    auto context = contexts().find(dc);
    if (!context || points.size() < 2) return false;
    context->record(DrawCall::Polyline, points);
    // The current position is neither used nor moved here, unlike in PolylineTo.
    return drawOpen(*context, {{deviceLine(*context, points)}});
}

bool PolylineTo(HDC dc, std::span<const POINT> points) {
    auto context = contexts().find(dc);
    // One point is enough, since the current position supplies the start.
    if (!context || points.empty()) return false;
    context->record(DrawCall::PolylineTo, points);
    return drawOn(*context, {withPosition(*context, points)}, points.back());
}

bool PolyPolyline(HDC dc, std::span<const POINT> points, std::span<const DWORD> counts) {
    auto context = contexts().find(dc);
    auto figures = figuresOf(points, counts);
    if (!context || !figures) return false;
    context->record(DrawCall::PolyPolyline, points, std::vector<int>(counts.begin(), counts.end()));
    Contours contours;
    for (auto figure : *figures)
        contours.push_back({deviceLine(*context, figure)});
    return drawOpen(*context, std::move(contours));
}

bool PolyBezier(HDC dc, std::span<const POINT> points) {
    auto context = contexts().find(dc);
    // A start point and three more for each curve make 4, 7, 10 and so on.
    if (!context || points.size() < 4 || points.size() % 3 != 1) return false;
    context->record(DrawCall::PolyBezier, points);
    return drawOpen(*context, {curvesOf(*context, deviceLine(*context, points))});
}

bool PolyBezierTo(HDC dc, std::span<const POINT> points) {
    auto context = contexts().find(dc);
    // The current position is the start point, so only the three points of each curve are passed.
    // Zero would pass the remainder test and is refused by the size.
    if (!context || points.size() < 3 || points.size() % 3 != 0) return false;
    context->record(DrawCall::PolyBezierTo, points);
    return drawOn(*context, curvesOf(*context, withPosition(*context, points)), points.back());
}

bool Polygon(HDC dc, std::span<const POINT> points) {
    auto context = contexts().find(dc);
    if (!context || points.size() < 2) return false;
    context->record(DrawCall::Polygon, points);
    bool winding = context->state.fillMode == WINDING;
    // The contour is marked as closed, so the last point need not repeat the first.
    return context->draw(Figure{{{deviceLine(*context, points), true}}, winding}, Paint::Both);
}

bool PolyPolygon(HDC dc, std::span<const POINT> points, std::span<const int> counts) {
    auto context = contexts().find(dc);
    auto figures = figuresOf(points, counts);
    if (!context || !figures) return false;
    context->record(DrawCall::PolyPolygon, points, counts);
    Figure shape{{}, context->state.fillMode == WINDING};
    for (auto figure : *figures)
        shape.contours.push_back({deviceLine(*context, figure), true});
    return context->draw(shape, Paint::Both);
}
