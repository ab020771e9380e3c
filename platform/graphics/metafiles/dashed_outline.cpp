#include "platform/graphics/metafiles/dashed_outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {
using Piece = DrawnContour::Piece;

DrawnPoint between(DrawnPoint a, DrawnPoint b, double t) { return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t}; }
double distance(DrawnPoint a, DrawnPoint b) { return std::hypot(b.x - a.x, b.y - a.y); }

// A straight line is one whose parameter counts its length.
struct Stretch {
    DrawnPoint start;
    Piece piece;

    // The curve's points for three parameters: all the same give a point of it.
    DrawnPoint at(double t, double u, double v) const {
        const std::array points = {start, piece.first, piece.second, piece.end};
        const DrawnPoint a = between(points[0], points[1], t), b = between(points[1], points[2], t),
                         c = between(points[2], points[3], t);
        return between(between(a, b, u), between(b, c, u), v);
    }
    DrawnPoint at(double t) const { return piece.curved ? at(t, t, t) : between(start, piece.end, t); }
    Piece part(double from, double to) const {
        if (!piece.curved) return {at(to)};
        return {at(to), true, at(from, from, to), at(from, to, to)};
    }
    int steps() const { return piece.curved ? 32 : 1; }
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

    void add(const DrawnContour& line) {
        std::vector<Stretch> stretches;
        DrawnPoint at = line.start;
        for (const Piece& piece : line.pieces) {
            stretches.push_back({at, piece});
            at = piece.end;
        }
        if (line.closed && at != line.start) stretches.push_back({at, {line.start}});
        double whole = 0;
        for (const Stretch& stretch : stretches)
            for (int i = 0; i < stretch.steps(); ++i)
                whole += distance(stretch.at(double(i) / stretch.steps()), stretch.at(double(i + 1) / stretch.steps()));
        const double dashes = whole / period * double(lengths.size()) / 2;
        if (!(period > 0) || !(dashes < dashesLeft)) return result.push_back(line);
        dashesLeft -= dashes;
        index = first;
        left = firstLeft;
        if (isDrawn()) result.push_back({line.start});
        for (const Stretch& stretch : stretches)
            walk(stretch);
        if (isDrawn() && result.back().pieces.empty()) result.pop_back();
    }

    DrawnOutline result;

private:
    bool isDrawn() const { return index % 2 == 0; }

    void walk(const Stretch& stretch) {
        const int steps = stretch.steps();
        double drawnTo = 0; // parameter
        for (int i = 0; i < steps; ++i) {
            const double length = distance(stretch.at(double(i) / steps), stretch.at(double(i + 1) / steps));
            double done = 0;
            for (; left < length - done; drawnTo = (i + done / length) / steps) {
                done += left;
                turn(stretch, drawnTo, (i + done / length) / steps);
            }
            left -= length - done;
        }
        if (isDrawn() && drawnTo < 1) result.back().pieces.push_back(stretch.part(drawnTo, 1));
    }

    // From a dash to a gap, or back.
    void turn(const Stretch& stretch, double from, double to) {
        if (isDrawn()) result.back().pieces.push_back(stretch.part(from, to));
        index = (index + 1) % lengths.size();
        left = lengths[index];
        if (isDrawn()) result.push_back({stretch.at(to)});
    }

    std::vector<double> lengths;
    double period = 0;
    size_t first = 0, index = 0; // of the lengths: where lines begin, and where this one is
    double firstLeft = 0, left = 0;
    double dashesLeft = 100'000; // of all lines: half a millimetre each on fifty metres
};
} // namespace

DrawnOutline dashedOutline(const DrawnOutline& lines, std::span<const double> lengths, double offset) {
    DashCutter cutter(lengths, offset);
    for (const DrawnContour& line : lines)
        cutter.add(line);
    return std::move(cutter.result);
}
