/*
 * Turns a stroke, given as pairs of coordinates, into a path of cubic curves and straight lines
 * that stays within a squared error. FitBezierCurve() removes repeated neighbours and hands the
 * points to CurveFitter, which fits one curve to the whole run. If that is too far off, the run is
 * split at its worst point and both halves are tried again. Finished pieces arrive in order
 * through two callbacks, which append nodes to the path.
 */
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/path.h"

namespace {
RealPoint unit(RealPoint a) {
    const double size = length(a);
    return size > 0 ? a * (1 / size) : a;
}

// A range of points to be fitted by one curve, and the tangents at its ends.
struct Run {
    // Both indices are included, and neighbouring runs share a point. The start tangent points
    // forward into the run, the end tangent backward into it.
    size_t first, last;
    RealPoint startTangent, endTangent;
};

class CurveFitter {
public:
    CurveFitter(std::vector<RealPoint> points, double squaredError)
        : points(std::move(points))
        , allowed(squaredError)
        , params(this->points.size()) {}

    // Passes the pieces in order. Uses an explicit stack instead of recursion, since a long stroke may be split very
    // often.
    template <typename Line, typename Curve>
    void run(Line addLine, Curve addCurve) {
        std::vector<Run> waiting;
        if (points.size() >= 2) {
            const size_t last = points.size() - 1;
            waiting.push_back({0, last, unit(points[1] - points[0]), unit(points[last - 1] - points[last])});
        }
        while (!waiting.empty()) {
            const Run run = waiting.back();
            waiting.pop_back();
            // Two points make a straight line. This also leaves fit() at least one point between
            // the ends, so the worst point has an index above 0 and 0 is free to mean success.
            if (run.last - run.first == 1) {
                addLine(points[run.first]);
                continue;
            }
            size_t worst = 0;
            if (const DCurve curve = fit(run, worst); worst == 0) {
                addCurve(curve);
                continue;
            }
            // Points back to the earlier part of the stroke. It serves the first half as end
            // tangent and, negated, the second half as start tangent, so the two pieces meet
            // without a corner.
            RealPoint tangent = unit(points[worst - 1] - points[worst + 1]);
            // The stroke reverses its direction here.
            if (length(tangent) == 0) tangent = unit(points[worst - 1] - points[worst]);
            // The later half goes onto the stack first, so that the earlier one is taken off next
            // and the pieces come out in order.
            waiting.push_back({worst, run.last, tangent * -1, run.endTangent});
            waiting.push_back({run.first, worst, run.startTangent, tangent});
        }
    }

private:
    // Fits a curve to a run. `worst` receives the point with the largest error, or 0 if the error is small enough.
    DCurve fit(const Run& run, size_t& worst) {
        // Each point's parameter is its share of the length walked along the run: distances of 3
        // and 1 give 0, 0.75 and 1. The total can't be 0, as neighbouring points differ.
        params[run.first] = 0;
        for (size_t i = run.first + 1; i <= run.last; ++i)
            params[i] = params[i - 1] + length(points[i] - points[i - 1]);
        for (size_t i = run.first + 1; i <= run.last; ++i)
            params[i] /= params[run.last];
        params[run.last] = 1;

        DCurve curve = leastSquares(run);
        double error = largestError(run, curve, worst);
        // If the fit is almost good enough, better parameters for the points may improve it.
        for (int round = 0; round < 4 && error > allowed && error < 16 * allowed; ++round) {
            // Errors are squared, so the limit of 16 * allowed means four times the allowed
            // distance. The ends keep their parameters 0 and 1.
            for (size_t i = run.first + 1; i < run.last; ++i)
                params[i] = closer(curve, points[i], params[i]);
            curve = leastSquares(run);
            error = largestError(run, curve, worst);
        }
        if (error <= allowed) worst = 0;
        return curve;
    }

    // Computes the distances of the control points along the tangents.
    DCurve leastSquares(const Run& run) const {
        const RealPoint start = points[run.first], end = points[run.last];
        double c00 = 0, c01 = 0, c11 = 0, x0 = 0, x1 = 0;
        for (size_t i = run.first; i <= run.last; ++i) {
            const double t = params[i], u = 1 - t;
            const double b0 = u * u * u, b1 = 3 * t * u * u, b2 = 3 * t * t * u, b3 = t * t * t;
            const RealPoint a0 = run.startTangent * b1, a1 = run.endTangent * b2;
            // What remains of the point when both control points sit on the ends. The tangents,
            // scaled by alpha0 and alpha1, have to make up for it.
            const RealPoint rest = points[i] - start * (b0 + b1) - end * (b2 + b3);
            c00 += dot(a0, a0);
            c01 += dot(a0, a1);
            c11 += dot(a1, a1);
            x0 += dot(a0, rest);
            x1 += dot(a1, rest);
        }
        const double determinant = c00 * c11 - c01 * c01, chord = length(end - start);
        double alpha0 = (x0 * c11 - x1 * c01) / determinant, alpha1 = (c00 * x1 - c01 * x0) / determinant;
        const double least = 1e-6 * chord;
        // The comparisons are negated so that NaN, which a determinant of 0 may produce, is caught
        // too. Negative or tiny distances would turn the curve against its tangents, so a third of
        // the chord replaces both.
        if (!(std::abs(determinant) > 1e-12) || !(alpha0 > least) || !(alpha1 > least)) alpha0 = alpha1 = chord / 3;
        return {start, start + run.startTangent * alpha0, end + run.endTangent * alpha1, end};
    }

    double largestError(const Run& run, const DCurve& curve, size_t& worst) const {
        double largest = -1;
        for (size_t i = run.first + 1; i < run.last; ++i) {
            const RealPoint off = curvePoint(curve, params[i]) - points[i];
            if (dot(off, off) > largest) {
                largest = dot(off, off);
                worst = i;
            }
        }
        return largest;
    }

    // One step of Newton's method towards the parameter of the curve's point nearest to `point`.
    static double closer(const DCurve& c, RealPoint point, double t) {
        const double u = 1 - t;
        const RealPoint off = curvePoint(c, t) - point;
        const RealPoint slope = ((c[1] - c[0]) * (u * u) + (c[2] - c[1]) * (2 * t * u) + (c[3] - c[2]) * (t * t)) * 3;
        const RealPoint bend = ((c[2] - c[1] * 2 + c[0]) * u + (c[3] - c[2] * 2 + c[1]) * t) * 6;
        // The derivative of dot(off, slope), which is 0 where the curve is nearest to the point.
        const double divisor = dot(slope, slope) + dot(off, bend);
        return divisor == 0 ? t : std::clamp(t - dot(off, slope) / divisor, 0.0, 1.0);
    }

    // Must be declared before params: the constructor takes the size from this member, because its
    // parameter of the same name has been moved from by then.
    const std::vector<RealPoint> points;
    const double allowed;
    std::vector<double> params;
};
} // namespace

tagMEGAPLINE* FitBezierCurve(tagMEGAPLINE* out, const double* coordinates, int count, double squaredError) {
    std::vector<RealPoint> points;
    for (int i = 0; i < count; ++i)
        if (const RealPoint point = {coordinates[2 * i], coordinates[2 * i + 1]};
            points.empty() || point != points.back())
            points.push_back(point);
    Path path;
    // Read before the vector is moved into the fitter. The callbacks add the start of a piece but
    // not its end, so the last point has to follow separately as the end node.
    const RealPoint last = points.empty() ? RealPoint{} : points.back();
    const bool any = !points.empty();
    CurveFitter(std::move(points), squaredError)
        .run([&](RealPoint start) { path.add(toPoint<POINT>(start), nodeLine); },
             [&](const DCurve& c) { path.addCurve(toPoint<POINT>(c[0]), toPoint<POINT>(c[1]), toPoint<POINT>(c[2])); });
    if (any) path.add(toPoint<POINT>(last), nodeEnd);
    copyLine(*out, path.line());
    return out;
}
