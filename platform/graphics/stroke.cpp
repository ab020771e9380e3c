#include "platform/graphics/stroke.h"

#include <numbers>
#include <numeric>
#include <span>

#include "platform/base/types.h"

namespace {

struct Vector {
    double x = 0, y = 0;
    Vector operator+(Vector other) const { return {x + other.x, y + other.y}; }
    Vector operator-() const { return {-x, -y}; }
    Vector operator*(double factor) const { return {x * factor, y * factor}; }
};
double cross(Vector a, Vector b) { return a.x * b.y - a.y * b.x; }
double dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y; }

// Everything counts 1/64 pixels. Each straight piece becomes a box of its own, joins and caps fill up between them;
// they share their corner points exactly, so nothing shows through.
class Stroker {
public:
    explicit Stroker(const StrokeStyle& style)
        : style(style)
        , radius(style.width * fixedOne / 2)
        , arcStep(2 * std::acos(1 - std::min(1.0, 6.4 / std::max(radius, 6.4)))) {}

    void add(const Contour& line) {
        std::vector<Vector> points;
        points.reserve(line.points.size());
        for (FixedPoint point : line.points)
            if (points.empty() || point.x != points.back().x || point.y != points.back().y)
                points.push_back({double(point.x), double(point.y)});
        bool closed = line.closed && points.size() > 2;
        if (closed && points.front().x == points.back().x && points.front().y == points.back().y) points.pop_back();
        if (points.size() < 2) {
            if (!points.empty()) addDot(points[0]);
            return;
        }
        size_t pieces = closed ? points.size() : points.size() - 1;
        if (result.empty()) result.reserve(2 * pieces + 2); // with joins, and caps
        std::vector<Vector> normals;
        normals.reserve(pieces);
        for (size_t i = 0; i < pieces; ++i) {
            Vector along = points[(i + 1) % points.size()] + -points[i];
            normals.push_back(Vector{-along.y, along.x} * (radius / std::hypot(along.x, along.y)));
        }
        for (size_t i = 0; i < pieces; ++i) {
            Vector from = points[i], to = points[(i + 1) % points.size()], side = normals[i];
            emit({from + side, from + -side, to + -side, to + side});
            if (i + 1 < pieces)
                addJoin(to, side, normals[i + 1]);
            else if (closed)
                addJoin(to, side, normals[0]);
        }
        if (!closed) {
            addCap(points.front(), normals.front());
            addCap(points.back(), -normals.back());
        }
    }
    Contours result;

private:
    // The cap lies on the side that is reached by turning from the normal through the back of the line.
    void addCap(Vector at, Vector normal) {
        Vector back{-normal.y, normal.x};
        if (style.cap == LineCap::Square) emit({at + normal, at + normal + back, at + -normal + back, at + -normal});
        if (style.cap == LineCap::Round) emitFan(at, normal, std::numbers::pi);
    }

    void addDot(Vector at) {
        if (style.cap == LineCap::Round) emitFan(at, {radius, 0}, 2 * std::numbers::pi);
        if (style.cap == LineCap::Square) {
            Vector right{radius, 0}, down{0, radius};
            emit({at + right + down, at + -right + down, at + -right + -down, at + right + -down});
        }
    }

    void addJoin(Vector at, Vector before, Vector after) {
        double turn = cross(before, after), cosine = dot(before, after) / (radius * radius);
        if (turn == 0 && cosine > 0) return;
        // The gap opens on the outer side of the turn.
        if (turn >= 0) {
            before = -before;
            after = -after;
        }
        // Between the pieces of a flattened curve all joins look the same.
        bool slight = cosine > 0.95;
        if (style.join == LineJoin::Round && !slight) {
            emitFan(at, before, std::atan2(cross(before, after), dot(before, after)));
        } else if (style.join == LineJoin::Miter && !slight &&
                   2 <= style.miterLimit * style.miterLimit * (1 + cosine)) {
            emit({at, at + before, at + (before + after) * (1 / (1 + cosine)), at + after});
        } else {
            emit({at, at + before, at + after});
        }
    }

    void emitFan(Vector at, Vector from, double angle) {
        int pieces = std::max(1, int(std::ceil(std::fabs(angle) / arcStep)));
        std::vector<Vector> points;
        points.reserve(size_t(pieces) + 2);
        points.push_back(at);
        for (int i = 0; i <= pieces; ++i) {
            double turned = angle * i / pieces, c = std::cos(turned), s = std::sin(turned);
            points.push_back(at + Vector{from.x * c - from.y * s, from.x * s + from.y * c});
        }
        emit(points);
    }

    void emit(std::initializer_list<Vector> corners) { emit(std::span(corners.begin(), corners.size())); }
    void emit(std::span<const Vector> corners) {
        double area = 0;
        Contour contour{{}, true};
        contour.points.reserve(corners.size());
        for (size_t i = 0; i < corners.size(); ++i) {
            Vector corner = corners[i];
            area += cross(corner + -corners[0], corners[(i + 1) % corners.size()] + -corners[0]);
            contour.points.push_back({int32_t(std::lround(corner.x)), int32_t(std::lround(corner.y))});
        }
        if (area < 0) std::reverse(contour.points.begin(), contour.points.end());
        result.push_back(std::move(contour));
    }

    const StrokeStyle& style;
    double radius, arcStep;
};

} // namespace

Contours strokeContours(const Contours& lines, const StrokeStyle& style) {
    Stroker stroker(style);
    for (const Contour& line : lines)
        stroker.add(line);
    return std::move(stroker.result);
}

namespace {

class DashCutter {
public:
    DashCutter(std::span<const double> lengths, const RECT& visible)
        : lengths(lengths)
        , visible(visible) {
        for (double length : lengths)
            round += length * fixedOne;
    }

    void add(const Contour& line) {
        current = 0;
        left = lengths[0] * fixedOne;
        dash = {{line.points.front()}};
        for (size_t i = 1; i < line.points.size() + line.closed; ++i)
            addPiece(line.points[i - 1], line.points[i % line.points.size()]);
        finishDash(line.closed ? line.points.front() : line.points.back());
    }
    Contours result;

private:
    void addPiece(FixedPoint from, FixedPoint to) {
        double length = std::hypot(double(to.x) - from.x, double(to.y) - from.y);
        auto pointAt = [&](double done) {
            return FixedPoint{int32_t(std::lround(from.x + (double(to.x) - from.x) * done / length)),
                              int32_t(std::lround(from.y + (double(to.y) - from.y) * done / length))};
        };
        // Far outside nobody sees the dashes: only their phase goes on.
        auto [enter, leave] = visiblePart(from, to);
        double done = enter * length, end = leave * length;
        if (done > 0) skip(done, pointAt(done));
        while (done + left < end) {
            done += left;
            finishDash(pointAt(done));
            next();
        }
        left -= std::max(0.0, end - done);
        if (end < length)
            skip(length - end, to);
        else
            dash.points.push_back(to);
    }

    std::pair<double, double> visiblePart(FixedPoint from, FixedPoint to) const {
        double enter = 0, leave = 1;
        auto limit = [&](double start, double way, double low, double high) {
            if (way == 0) {
                if (start < low || start > high) leave = 0;
                return;
            }
            double a = (low - start) / way, b = (high - start) / way;
            enter = std::max(enter, std::min(a, b));
            leave = std::min(leave, std::max(a, b));
        };
        limit(from.x, double(to.x) - from.x, visible.left * 64.0, visible.right * 64.0);
        limit(from.y, double(to.y) - from.y, visible.top * 64.0, visible.bottom * 64.0);
        return enter < leave ? std::pair(enter, leave) : std::pair(0.0, 0.0);
    }

    void next() {
        current = current + 1 == lengths.size() ? 0 : current + 1;
        left = lengths[current] * fixedOne;
    }

    void skip(double distance, FixedPoint to) {
        finishDash(dash.points.back());
        distance = std::fmod(distance, round);
        while (left <= distance) {
            distance -= left;
            next();
        }
        left -= distance;
        dash = {{to}};
    }

    void finishDash(FixedPoint end) {
        dash.points.push_back(end);
        if (current % 2 == 0) result.push_back(std::move(dash));
        dash = {{end}};
    }

    std::span<const double> lengths;
    const RECT& visible;
    double round = 0, left = 0;
    size_t current = 0;
    Contour dash;
};

} // namespace

Contours cutDashes(const Contours& lines, std::span<const double> lengths, const RECT& visible) {
    // Dashes of a fraction of a pixel, or far too many of them, would only cost time: the line looks solid.
    double round = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    if (round < std::max(0.5, (double(visible.width()) + visible.height()) / 100000)) return lines;
    DashCutter cutter(lengths, visible);
    for (const Contour& line : lines)
        cutter.add(line);
    return std::move(cutter.result);
}
