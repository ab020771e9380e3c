/*
 * Cuts each contour into dashes and passes every dash to the callback as a line of its own. Curves
 * are straightened first, so that a single walk along straight pieces can measure the lengths. The
 * pattern starts afresh with each contour.
 */
#include "graphic_filters/driver_support/dash_lines.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <utility>

namespace {
double distance(const RealPoint& a, const RealPoint& b) { return std::hypot(b.x - a.x, b.y - a.y); }

// Evaluates a cubic Bézier curve in equal steps of t. The start is left out because the line
// already ends there.
void addCurve(Points& line, std::span<const RealPoint> curve) {
    constexpr int steps = 16;
    for (int i = 1; i <= steps; ++i) {
        const double t = double(i) / steps, s = 1 - t;
        const double weights[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
        RealPoint point;
        for (size_t k = 0; k < 4; ++k) {
            point.x += weights[k] * curve[k].x;
            point.y += weights[k] * curve[k].y;
        }
        line.push_back(point);
    }
}

Points straightened(const Outline::Contour& contour) {
    Points line{contour.points.front()};
    size_t at = 0;
    for (bool isCurve : contour.isCurve) {
        if (isCurve)
            addCurve(line, std::span(contour.points).subspan(at, 4));
        else
            line.push_back(contour.points[at + 1]);
        // A curve shares its first point with the end of the previous piece and so advances by 3
        // points, a straight piece by 1.
        at += isCurve ? 3 : 1;
    }
    if (contour.isClosed) line.push_back(line.front());
    return line;
}
} // namespace

void splitIntoDashes(const Outline& outline, const std::vector<double>& lengths,
                     const std::function<void(Points&&)>& dash) {
    constexpr double mostDashes = 20'000; // of a contour: half a millimetre each on ten metres
    const double period = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    for (const Outline::Contour& contour : outline.contours) {
        const Points line = straightened(contour);
        double whole = 0;
        for (size_t i = 1; i < line.size(); ++i)
            whole += distance(line[i - 1], line[i]);
        // Also catches an empty list, before lengths[0] is read. Such contours are passed on
        // undivided.
        if (!(period > 0) || whole / period > mostDashes) {
            dash(Points(line));
            continue;
        }
        size_t index = 0;
        double left = lengths[0];
        Points current{line.front()};
        for (size_t i = 1; i < line.size(); ++i) {
            RealPoint from = line[i - 1];
            for (double rest = distance(from, line[i]); rest > 0;) {
                // Each step ends at a pattern change or a corner, whichever is nearer. With the
                // lengths 3 and 1, a line of 10 gives dashes from 0 to 3, 4 to 7 and 8 to 10.
                const double step = std::min(left, rest);
                const double part = step / rest;
                from = {from.x + (line[i].x - from.x) * part, from.y + (line[i].y - from.y) * part};
                rest -= step;
                left -= step;
                if (index % 2 == 0) current.push_back(from);
                if (left > 0) continue;
                if (index % 2 == 0) dash(std::exchange(current, {}));
                // With the single length 2, index 0 is a dash and index 1 a gap of the same
                // length.
                index = (index + 1) % (lengths.size() * 2); // an odd number of lengths swaps dashes and gaps
                left = lengths[index % lengths.size()];
                if (index % 2 == 0) current = {from};
            }
        }
        // A dash that has just begun at the very end has one point and is dropped.
        if (index % 2 == 0 && current.size() > 1) dash(std::move(current));
    }
}
