#include "platform/graphics/metafiles/dashed_outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {
// A line or curve of the outline. The parameter of a straight line is proportional to its length.
struct Stretch {
    std::array<RealPoint, 4> points; // straight lines use only the first and the last one
    bool isCurve = false;

    // The blossom of the curve; three equal parameters give a point of the curve.
    RealPoint at(double t, double u, double v) const {
        const RealPoint a = between(points[0], points[1], t), b = between(points[1], points[2], t),
                        c = between(points[2], points[3], t);
        return between(between(a, b, u), between(b, c, u), v);
    }
    RealPoint at(double t) const { return isCurve ? at(t, t, t) : between(points[0], points[3], t); }
    int steps() const { return isCurve ? 32 : 1; }
};

class DashCutter {
public:
    DashCutter(std::span<const double> given, double offset)
        : lengths(given.begin(), given.end()) {
        if (lengths.size() % 2) lengths.insert(lengths.end(), given.begin(), given.end());
        period = std::accumulate(lengths.begin(), lengths.end(), 0.0);
        if (!(period > 0)) return;
        offset = std::fmod(std::fmod(offset, period) + period, period);
        while (offset >= lengths[first] && first + 1 < lengths.size())
            offset -= lengths[first++];
        firstLeft = std::max(lengths[first] - offset, 0.0);
    }

    void add(const Outline::Contour& line) {
        std::vector<Stretch> stretches;
        RealPoint at = line.start();
        const auto addLine = [&](const RealPoint& end) {
            stretches.push_back({{at, at, end, end}});
            at = end;
        };
        line.trace(addLine, [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
            stretches.push_back({{at, control1, control2, end}, true});
            at = end;
        });
        if (line.isClosed && at != line.start()) addLine(line.start());
        double whole = 0;
        for (const Stretch& stretch : stretches)
            for (int i = 0; i < stretch.steps(); ++i)
                whole += distance(stretch.at(double(i) / stretch.steps()), stretch.at(double(i + 1) / stretch.steps()));
        const double dashes = whole / period * double(lengths.size()) / 2;
        if (!(period > 0) || !(dashes < dashesLeft)) return result.add(line);
        dashesLeft -= dashes;
        index = first;
        left = firstLeft;
        isBegun = false;
        for (const Stretch& stretch : stretches)
            walk(stretch);
    }

    Outline result;

private:
    bool isDrawn() const { return index % 2 == 0; }

    void walk(const Stretch& stretch) {
        const int steps = stretch.steps();
        double drawnTo = 0; // the parameter up to which the curve is done
        for (int i = 0; i < steps; ++i) {
            const double length = distance(stretch.at(double(i) / steps), stretch.at(double(i + 1) / steps));
            double done = 0;
            for (; left < length - done; drawnTo = (i + done / length) / steps) {
                done += left;
                turn(stretch, drawnTo, (i + done / length) / steps);
            }
            left -= length - done;
        }
        if (isDrawn() && drawnTo < 1) draw(stretch, drawnTo, 1);
    }

    // Ends a dash and begins a gap, or the reverse.
    void turn(const Stretch& stretch, double from, double to) {
        if (isDrawn()) draw(stretch, from, to);
        index = (index + 1) % lengths.size();
        left = lengths[index];
        isBegun = false;
    }

    void draw(const Stretch& stretch, double from, double to) {
        if (!isBegun) result.moveTo(stretch.at(from));
        isBegun = true;
        if (stretch.isCurve)
            result.curveTo(stretch.at(from, from, to), stretch.at(from, to, to), stretch.at(to));
        else
            result.lineTo(stretch.at(to));
    }

    std::vector<double> lengths;
    double period = 0;
    size_t first = 0, index = 0; // indices in `lengths`: at the start of each contour, and the current one
    double firstLeft = 0, left = 0;
    double dashesLeft = 100'000; // limit for the whole drawing: as many as dashes of half a millimetre on fifty metres
    bool isBegun = false;        // whether the current dash has a starting point
};
} // namespace

Outline dashedOutline(const Outline& lines, std::span<const double> lengths, double offset) {
    DashCutter cutter(lengths, offset);
    for (const Outline::Contour& line : lines.contours())
        cutter.add(line);
    return std::move(cutter.result);
}
