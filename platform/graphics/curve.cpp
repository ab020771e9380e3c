/*
 * Turns cubic curves in fixed-point coordinates into chains of lines, and converts between such
 * contours and the real-valued Outline. One template does the subdivision and reports each
 * finished curve to a callback, which either ignores it or records its index range and control
 * points. The way back walks points and recorded curves side by side and puts a curve where its
 * lines were, so the records must stay sorted by their first index.
 */
#include "platform/graphics/curve.h"

// Needs at least one point, as points[0] is read unchecked. Fewer than three points left over at
// the end are ignored. The callback gets the indexes of the curve's two ends in the result.
template <typename Finished>
static std::vector<FixedPoint> flatten(std::span<const FixedPoint> points, Finished finished) {
    std::vector<FixedPoint> line{points[0]};
    for (size_t i = 0; i + 3 < points.size(); i += 3) {
        const size_t first = line.size() - 1;
        const FixedPoint* p = &points[i];
        // The second differences of the points limit the distance between a curve and its chords.
        auto bend = [&](int a, int b, int c) {
            return std::hypot(double(p[a].x) - 2.0 * p[b].x + p[c].x, double(p[a].y) - 2.0 * p[b].y + p[c].y);
        };
        double most = std::max(bend(0, 1, 2), bend(1, 2, 3)) / fixedOne;
        // The error of a chord falls with the square of the number of pieces. If `most` is 10
        // pixels, sqrt(75) is 8.66, so 9 pieces are used; evenly spaced points on a line give 0
        // and are clamped to 1 piece.
        int pieces = std::clamp(int(std::ceil(std::sqrt(0.75 * most / 0.1))), 1, 1000);
        for (int k = 1; k < pieces; ++k) {
            double t = double(k) / pieces, u = 1 - t;
            double a = u * u * u, b = 3 * u * u * t, c = 3 * u * t * t, d = t * t * t;
            line.push_back({int32_t(std::lround(a * p[0].x + b * p[1].x + c * p[2].x + d * p[3].x)),
                            int32_t(std::lround(a * p[0].y + b * p[1].y + c * p[2].y + d * p[3].y))});
        }
        // The end is copied, not calculated, so the next curve starts at exactly the same point.
        line.push_back(p[3]);
        finished(first, line.size() - 1, p);
    }
    return line;
}

std::vector<FixedPoint> flattenBeziers(std::span<const FixedPoint> points) {
    return flatten(points, [](size_t, size_t, const FixedPoint*) {});
}

Contour keepBeziers(std::span<const FixedPoint> points) {
    Contour contour;
    contour.points = flatten(points, [&](size_t first, size_t last, const FixedPoint* p) {
        contour.curves.push_back({first, last, {p[1], p[2]}});
    });
    return contour;
}

Contours flattened(const Outline& outline) {
    Contours contours;
    const auto fixed = [](const RealPoint& p) { return FixedPoint{toFixed(p.x), toFixed(p.y)}; };
    for (const Outline::Contour& contour : outline.contours()) {
        std::vector<FixedPoint>& points = contours.emplace_back(Contour{{}, contour.isClosed}).points;
        points.push_back(fixed(contour.start()));
        contour.trace([&](const RealPoint& end) { points.push_back(fixed(end)); },
                      [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                          const FixedPoint curve[] = {points.back(), fixed(control1), fixed(control2), fixed(end)};
                          const std::vector<FixedPoint> flat = flattenBeziers(curve);
                          // The first flat point is points.back(), which is there already;
                          // inserting it again would double it.
                          points.insert(points.end(), flat.begin() + 1, flat.end());
                      });
    }
    return contours;
}

Outline outlineOf(const Contours& contours, double shift) {
    Outline outline;
    const auto at = [&](FixedPoint point) {
        return RealPoint{point.x / double(fixedOne) + shift, point.y / double(fixedOne) + shift};
    };
    for (const Contour& contour : contours) {
        auto curve = contour.curves.begin();
        for (size_t i = 0; i < contour.points.size(); ++i) {
            if (i == 0)
                outline.moveTo(at(contour.points[i]));
            else
                outline.lineTo(at(contour.points[i]));
            // A loop, because curves may follow each other directly: with ranges 0 to 5 and 5 to
            // 9, `i` jumps to 5, matches the second curve, jumps to 9, and lines continue from
            // point 10.
            for (; curve != contour.curves.end() && curve->first == i; ++curve) {
                i = curve->last;
                outline.curveTo(at(curve->controls[0]), at(curve->controls[1]), at(contour.points[i]));
            }
        }
        if (contour.closed) outline.close();
    }
    return outline;
}
