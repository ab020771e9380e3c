#include "graphic_filters/import/psimport/uneven_pen.h"

#include "graphic_filters/import/psimport/dash_pattern.h"
#include "platform/graphics/stroke.h"

namespace {
constexpr double penPixels = 100; // the pen's width while the outline is calculated; large enough for round caps

// Coordinates of a document can be infinite or NaN.
FixedPoint fixed(const RealPoint& point) {
    return {point.x == point.x ? toFixed(point.x) : 0, point.y == point.y ? toFixed(point.y) : 0};
}

// True if a line ends at its start in the same direction, like most circles, but isn't closed. It gets closed, because
// a seam would be visible between its caps.
bool goesRound(const std::vector<FixedPoint>& points) {
    if (points.size() < 4 || points.front() != points.back()) return false;
    const auto way = [&](size_t from) {
        const FixedPoint &a = points[from], &b = points[from + 1];
        return RealPoint{double(b.x) - a.x, double(b.y) - a.y};
    };
    const RealPoint first = way(0), last = way(points.size() - 2);
    return dot(first, last) > 0.99 * length(first) * length(last);
}

Contour flattened(const Outline::Contour& line) {
    Contour flat{{fixed(line.start())}, line.isClosed};
    RealPoint at = line.start();
    const auto addLine = [&](const RealPoint& end) {
        flat.points.push_back(fixed(end));
        at = end;
    };
    line.trace(addLine, [&](const RealPoint& a, const RealPoint& b, const RealPoint& end) {
        constexpr double mostPieces = 400;
        const double bend = std::max(length(at - a * 2 + b), length(a - b * 2 + end));
        const int pieces = int(
            // Flat to a quarter of a pixel.
            std::min(std::max(1.0, std::ceil(std::sqrt(bend * 3))), mostPieces));
        const RealPoint start = at;
        const auto addPoint = [&](double t) {
            const double u = 1 - t;
            addLine(start * (u * u * u) + a * (3 * u * u * t) + b * (3 * u * t * t) + end * (t * t * t));
        };
        constexpr double tip = 0.01; // short pieces at both ends keep the curve's exact direction for caps and joins
        addPoint(tip);
        for (int i = 1; i < pieces; ++i)
            addPoint(double(i) / pieces);
        addPoint(1 - tip);
        addLine(end);
    });
    flat.closed |= goesRound(flat.points);
    return flat;
}
} // namespace

double unevennessOf(const Matrix& pen) {
    const double squares = pen.m11 * pen.m11 + pen.m12 * pen.m12 + pen.m21 * pen.m21 + pen.m22 * pen.m22;
    return std::sqrt(std::max(squares - 2 * std::abs(pen.area()), 0.0));
}

Outline areaOf(const StrokeEvent& line) {
    // In the pen's own coordinates, the width is the same in all directions.
    Outline lines;
    lines.add(line.dashes.empty() ? line.path : cutIntoDashes(line), line.pen.inverse());
    const RealBox box = lines.controlBounds();
    const double reach = std::max({-box.lower.x, -box.lower.y, box.upper.x, box.upper.y}) + line.width;
    const double pixels = std::min(penPixels / line.width, farthestPixel / 2 / reach);
    Outline scaled;
    scaled.add(lines, {pixels, 0, 0, pixels, 0, 0});
    Contours flat;
    for (const Outline::Contour& each : scaled.contours())
        flat.push_back(flattened(each));

    constexpr LineCap caps[] = {LineCap::Flat, LineCap::Round, LineCap::Square, LineCap::Square};
    constexpr LineJoin joins[] = {LineJoin::Miter, LineJoin::Round, LineJoin::Bevel};
    const StrokeStyle style{.width = line.width * pixels,
                            .cap = caps[std::clamp(line.cap, 0, 3)],
                            .join = joins[std::clamp(line.join, 0, 2)],
                            .miterLimit = line.miterLimit};
    const double back = 1 / (pixels * fixedOne);
    Outline area;
    for (const Contour& contour : strokeOutlines(flat, style)) {
        std::vector<RealPoint> corners;
        for (const FixedPoint& point : contour.points)
            corners.push_back(line.pen.way({point.x * back, point.y * back}));
        area.addPolygon(corners);
    }
    return area;
}
