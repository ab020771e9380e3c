#include "drawing/geometry/outline_pair.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/inside_test.h"

namespace {
constexpr double magnification = 100;
constexpr double pushApart[2] = {9, -9};  // in magnified units, like the next three
constexpr double overlapTolerance = 2500; // maximum distance between overlapping curves
// Two crossings on neighbouring segments that are closer than this count as touching.
constexpr double touchDistance = 10000;
// Shorter parts of an open line are where it only touches the other, and would be seen as dots.
constexpr double shortestPart = 2000;
constexpr int curveSteps = 32;

RealPoint magnified(POINT p, int side) {
    return {p.x * magnification + pushApart[side], p.y * magnification + pushApart[side]};
}

// Whether p is on the left of the line from a to b. The result for a common corner of two edges is the same for both,
// so a line through this corner crosses exactly one of them.
bool isLeft(RealPoint a, RealPoint b, RealPoint p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > 0; }

// Position of the crossing of a-b and c-d, relative to a-b.
double crossingPart(RealPoint a, RealPoint b, RealPoint c, RealPoint d) {
    const double dx = d.x - c.x, dy = d.y - c.y;
    const double scale = (b.x - a.x) * dy - (b.y - a.y) * dx;
    return scale == 0 ? 0.5 : std::clamp(((a.y - c.y) * dx - (a.x - c.x) * dy) / scale, 0.0, 1.0);
}

bool overlap(double low1, double high1, double low2, double high2) { return low1 <= high2 && low2 <= high1; }

// Returns the parameter of the curve's point nearest to p, which is on the given step of the flattened curve.
double paramOnStep(const DCurve& curve, int step, double part, RealPoint p) {
    double t = (step + part) / curveSteps;
    for (int round = 0; round < 4; ++round) {
        const RealPoint at = curvePoint(curve, t), slope = curveSlope(curve, t);
        const double square = slope.x * slope.x + slope.y * slope.y;
        if (square == 0) break;
        t -= ((at.x - p.x) * slope.x + (at.y - p.y) * slope.y) / square;
        t = std::clamp(t, double(step) / curveSteps, double(step + 1) / curveSteps);
    }
    return t;
}

RECT controlBounds(const tagMEGAPLINE& line) {
    POINT corners[2];
    GetPointsBounds(line.points, line.count, corners);
    return {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
}
} // namespace

MEGAPLINE_Pair::MEGAPLINE_Pair(const tagMEGAPLINE& first, const tagMEGAPLINE& second)
    : sides{{first, {}, {}}, {second, {}, {}}} {
    if (first.count < 2 || second.count < 2) return;
    const RECT box1 = controlBounds(first), box2 = controlBounds(second);
    if (!IntersectRects(nullptr, &box1, &box2)) return;
    makeSegments(0);
    makeSegments(1);
    findCrossings();
    const bool areClosed = first.closed && second.closed;
    if (areClosed) removeTouches();
    for (int side : {0, 1}) {
        if (crossings.empty()) {
            contained[side] = liesInside(side);
        } else {
            sortCrossings(side);
            if (areClosed) vote(side);
        }
    }
}

MEGAPLINE_Pair::Segment::Segment(const DCurve& c, bool isCurve)
    : curve(c)
    , isCurve(isCurve) {
    const auto [left, right] = std::minmax({c[0].x, c[1].x, c[2].x, c[3].x});
    const auto [top, bottom] = std::minmax({c[0].y, c[1].y, c[2].y, c[3].y});
    box = {left, top, right, bottom};
}

std::span<const RealPoint> MEGAPLINE_Pair::Segment::points() const {
    if (!isCurve) return std::span(curve).subspan(1, 2);
    if (flattened.empty()) {
        flattened.resize(curveSteps + 1);
        for (int i = 0; i <= curveSteps; ++i)
            flattened[size_t(i)] = curvePoint(curve, double(i) / curveSteps);
        flattened.back() = curve[3];
    }
    return flattened;
}

bool MEGAPLINE_Pair::Segment::crossesRayFrom(RealPoint q) const {
    if (box.top > q.y || box.bottom <= q.y || box.right <= q.x) return false;
    if (box.left > q.x) return (curve[0].y <= q.y) != (curve[3].y <= q.y);
    bool crosses = false;
    const std::span<const RealPoint> line = points();
    for (size_t i = 0; i + 1 < line.size(); ++i)
        crosses ^= crossesRay(line[i], line[i + 1], q);
    return crosses;
}

void MEGAPLINE_Pair::makeSegments(int side) {
    const tagMEGAPLINE& line = sides[side].line;
    std::vector<Segment>& segments = sides[side].segments;
    auto at = [&](int i) { return magnified(line.points[i], side); };
    int i = 0;
    for (int next; (next = segmentLength(line, i)) > 0; i += next)
        segments.push_back({{at(i), at(i + next / 2), at(i + (next + 1) / 2), at(i + next)}, next == 3});
    if (line.closed && line.points[i] != line.points[0]) segments.push_back({{at(i), at(i), at(0), at(0)}, false});
}

void MEGAPLINE_Pair::findCrossings() {
    auto meet = [](const Box& a, const Box& b) {
        return overlap(a.left, a.right, b.left, b.right) && overlap(a.top, a.bottom, b.top, b.bottom);
    };
    // Neighbouring segments are close together, so most can be excluded by the common box of a run.
    constexpr size_t runLength = 32;
    const std::vector<Segment>& others = sides[1].segments;
    std::vector<Box> runs;
    for (size_t j = 0; j < others.size(); ++j) {
        const Box& box = others[j].box;
        if (j % runLength == 0) runs.push_back(box);
        Box& run = runs.back();
        run = {std::min(run.left, box.left), std::min(run.top, box.top), std::max(run.right, box.right),
               std::max(run.bottom, box.bottom)};
    }
    for (size_t i = 0; i < sides[0].segments.size(); ++i)
        for (size_t run = 0; run < runs.size(); ++run) {
            const Box& box = sides[0].segments[i].box;
            if (!meet(box, runs[run])) continue;
            for (size_t j = run * runLength; j < std::min(others.size(), (run + 1) * runLength); ++j)
                if (meet(box, others[j].box)) cross(int(i), int(j));
        }
}

void MEGAPLINE_Pair::cross(int first, int second) {
    const Segment &a = sides[0].segments[size_t(first)], &b = sides[1].segments[size_t(second)];
    const std::span<const RealPoint> line = a.points(), other = b.points();
    const size_t before = crossings.size();
    auto param = [](const Segment& segment, size_t step, double part, RealPoint at) {
        return segment.isCurve ? paramOnStep(segment.curve, int(step), part, at) : part;
    };
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const RealPoint a0 = line[i], a1 = line[i + 1];
        if (!overlap(std::min(a0.x, a1.x), std::max(a0.x, a1.x), b.box.left, b.box.right) ||
            !overlap(std::min(a0.y, a1.y), std::max(a0.y, a1.y), b.box.top, b.box.bottom))
            continue;
        bool left = isLeft(a0, a1, other[0]);
        for (size_t j = 0; j + 1 < other.size(); ++j) {
            const RealPoint b0 = other[j], b1 = other[j + 1];
            const bool wasLeft = std::exchange(left, isLeft(a0, a1, b1));
            if (left == wasLeft || isLeft(b0, b1, a0) == isLeft(b0, b1, a1)) continue;
            const double part1 = crossingPart(a0, a1, b0, b1), part2 = crossingPart(b0, b1, a0, a1);
            const RealPoint at = {a0.x + part1 * (a1.x - a0.x), a0.y + part1 * (a1.y - a0.y)};
            crossings.push_back({at, {first, second}, {param(a, i, part1, at), param(b, j, part2, at)}, {}});
        }
    }
    // Overlapping curves get crossings at both ends of the common part, so that this part belongs to one of them only.
    // With an odd number of crossings the curves really cross; these crossings are kept.
    RealPoint start, end;
    if (!a.isCurve || !b.isCurve || (crossings.size() - before) % 2 != 0) return;
    if (!BezierOverlapD(a.curve, b.curve, start, end, overlapTolerance)) return;
    crossings.resize(before);
    for (RealPoint at : {start, end})
        crossings.push_back({at, {first, second}, {NearestParamD(a.curve, at), NearestParamD(b.curve, at)}, {}});
}

// Where one line only touches the other, there are two crossings in the same place. They are removed.
void MEGAPLINE_Pair::removeTouches() {
    auto neighbours = [&](int side, const Crossing& a, const Crossing& b) {
        const int apart = std::abs(a.segment[side] - b.segment[side]);
        return apart <= 1 || (sides[side].line.closed && apart == int(sides[side].segments.size()) - 1);
    };
    std::vector<bool> removed(crossings.size());
    for (size_t i = 0; i < crossings.size(); ++i)
        for (size_t j = i + 1; j < crossings.size() && !removed[i]; ++j) {
            const Crossing &a = crossings[i], &b = crossings[j];
            if (removed[j] || std::abs(a.at.x - b.at.x) > touchDistance || std::abs(a.at.y - b.at.y) > touchDistance ||
                !neighbours(0, a, b) || !neighbours(1, a, b))
                continue;
            removed[i] = removed[j] = true;
        }
    size_t kept = 0;
    for (size_t i = 0; i < crossings.size(); ++i)
        if (!removed[i]) crossings[kept++] = crossings[i];
    crossings.resize(kept);
}

void MEGAPLINE_Pair::sortCrossings(int side) {
    std::vector<int>& order = sides[side].order;
    order.resize(crossings.size());
    for (size_t i = 0; i < order.size(); ++i)
        order[i] = int(i);
    std::stable_sort(order.begin(), order.end(), [&](int i, int j) {
        const Crossing &a = crossings[size_t(i)], &b = crossings[size_t(j)];
        return std::pair(a.segment[side], a.param[side]) < std::pair(b.segment[side], b.param[side]);
    });
    for (size_t i = 0; i < order.size(); ++i)
        crossings[size_t(order[i])].place[side] = int(i);
}

// If there are no crossings, several points are tested and the majority decides, since points near a touching line may
// be on the wrong side.
bool MEGAPLINE_Pair::liesInside(int side) const {
    const std::vector<Segment>& segments = sides[side].segments;
    const size_t tested = std::min<size_t>(segments.size(), 13);
    size_t count = 0;
    for (size_t i = 0; i < tested; ++i) {
        const RealPoint place = middle({segments[i].curve, segments[i].isCurve});
        bool inside = false;
        for (const Segment& other : sides[1 - side].segments)
            inside ^= other.crossesRayFrom(place);
        count += inside;
    }
    return 2 * count > tested;
}

std::vector<RealPoint> MEGAPLINE_Pair::polygonOf(int side) const {
    std::vector<RealPoint> polygon;
    for (const Segment& segment : sides[side].segments)
        polygon.insert(polygon.end(), segment.points().begin(), segment.points().end() - 1);
    return polygon;
}

// Stretches are alternately inside and outside. Whether the first one is inside is decided by the majority of all
// pieces.
void MEGAPLINE_Pair::vote(int side) {
    const InsideTest test(polygonOf(1 - side));
    size_t tested = 0, mismatches = 0;
    for (int stretch = 0; stretch < sides[side].stretches(); ++stretch)
        for (const Piece& piece : pieces(side, stretch)) {
            ++tested;
            mismatches += test.contains(middle(piece)) != sides[side].inside(stretch);
        }
    sides[side].startsInside = mismatches > tested / 2;
}

RealPoint MEGAPLINE_Pair::middle(const Piece& piece) {
    const DCurve& c = piece.curve;
    return piece.isCurve ? curvePoint(c, 0.5) : RealPoint{(c[0].x + c[3].x) / 2, (c[0].y + c[3].y) / 2};
}

std::vector<MEGAPLINE_Pair::Piece> MEGAPLINE_Pair::pieces(int side, int stretch) const {
    const Side& s = sides[side];
    const int crossingCount = int(s.order.size()), last = int(s.segments.size()) - 1;
    const Crossing* from = stretch > 0     ? &crossings[size_t(s.order[size_t(stretch) - 1])]
                           : s.line.closed ? &crossings[size_t(s.order.back())]
                                           : nullptr;
    const Crossing* to = stretch < crossingCount ? &crossings[size_t(s.order[size_t(stretch)])] : nullptr;
    const int end = to ? to->segment[side] : last;
    int at = from ? from->segment[side] : 0;
    bool pastEnd = stretch > 0 || !from; // the first stretch of a closed polyline passes its end first

    std::vector<Piece> result;
    auto add = [&](bool cutStart, bool cutEnd) {
        const Segment& segment = s.segments[size_t(at)];
        DCurve curve = segment.curve;
        if (segment.isCurve) curve = curvePart(curve, cutStart ? from->param[side] : 0, cutEnd ? to->param[side] : 1);
        if (cutStart) curve[0] = from->at;
        if (cutEnd) curve[3] = to->at;
        result.push_back({curve, segment.isCurve});
    };
    for (bool cutStart = from != nullptr; !(pastEnd && at == end); cutStart = false) {
        add(cutStart, false);
        if (++at > last) {
            at = 0;
            pastEnd = true;
        }
    }
    add(from && result.empty(), to != nullptr);
    return result;
}

// Builds the result from magnified coordinates and converts it back.
class MEGAPLINE_Pair::Writer {
public:
    void add(RealPoint at, int32_t flag) { current.add(back(at), flag); }
    void add(const Piece& piece, bool forward) {
        DCurve c = piece.curve;
        if (!forward) std::reverse(c.begin(), c.end());
        if (piece.isCurve)
            current.addCurve(back(c[0]), back(c[1]), back(c[2]));
        else
            add(c[0], nodeLine);
    }
    void addWhole(const tagMEGAPLINE& line, int side) {
        for (int i = 0; i < line.count; ++i)
            add(magnified(line.points[i], side), line.flags[i]);
        finish(line.closed != 0);
    }
    void finish(bool closed) {
        current.closed = closed;
        dropShortEdges();
        paths.push_back(std::exchange(current, {}));
    }
    std::vector<Path> paths;

private:
    static LONG back(double value) { return cut(std::trunc((std::trunc(value + 0.5) + 5) / magnification)); }
    static POINT back(RealPoint p) { return {back(p.x), back(p.y)}; }

    // Removes vertices that crossings have created next to existing ones. A vertex that ends a curve must be kept.
    void dropShortEdges() {
        for (size_t i = 1; i < current.points.size(); ++i)
            if (current.flags[i] == nodeLine && current.flags[i - 1] != nodeControl2 &&
                IsOnPoint(current.points[i], current.points[i - 1], 25)) {
                current.points.erase(current.points.begin() + long(i));
                current.flags.erase(current.flags.begin() + long(i));
            }
    }

    Path current;
};

std::vector<Path> MEGAPLINE_Pair::CreateResult(MPLOP_OP operation) const {
    Writer writer;
    const bool open[2] = {!sides[0].line.closed, !sides[1].line.closed};
    if (!open[0] && !open[1]) {
        if (separate())
            withoutCrossings(operation, writer);
        else
            loops(operation, writer);
    } else if (operation == opUnite) {
        writer.addWhole(sides[0].line, 0);
        writer.addWhole(sides[1].line, 1);
    } else if (operation == opIntersect && open[0] != open[1]) {
        clip(open[1], true, writer);
    } else if (operation == opSubtract && !open[1]) {
        clip(0, false, writer);
    }
    return std::move(writer.paths);
}

void MEGAPLINE_Pair::withoutCrossings(MPLOP_OP operation, Writer& writer) const {
    bool wanted[2] = {};
    switch (operation) {
    case opIntersect:
        wanted[0] = firstInside();
        wanted[1] = secondInside() && !firstInside();
        break;
    case opSubtract: // the second polyline becomes a hole
        wanted[0] = !firstInside();
        wanted[1] = secondInside() && !firstInside();
        break;
    case opUnite:
        wanted[0] = !firstInside();
        wanted[1] = firstInside() || !secondInside();
        break;
    }
    for (int side : {0, 1})
        if (wanted[side]) writer.addWhole(sides[side].line, side);
}

void MEGAPLINE_Pair::loops(MPLOP_OP operation, Writer& writer) const {
    auto wanted = [&](int side, int stretch) {
        const bool inside = sides[side].inside(stretch);
        return operation == opIntersect || (operation == opSubtract && side == 1) ? inside : !inside;
    };
    std::vector<bool> visited(crossings.size());
    const int count = int(crossings.size());
    for (int first = 0; first < count; ++first) {
        int side = operation == opIntersect && first == 0 ? 1 : 0;
        int at = first;
        while (!visited[size_t(at)]) {
            visited[size_t(at)] = true;
            side = 1 - side;
            // Exactly one of the two stretches that meet here is wanted.
            const int before = crossings[size_t(at)].place[side], after = (before + 1) % count;
            const bool forward = wanted(side, after);
            std::vector<Piece> way = pieces(side, forward ? after : before);
            if (!forward) std::reverse(way.begin(), way.end());
            for (const Piece& piece : way)
                writer.add(piece, forward);
            at = sides[side].order[size_t(forward ? after : (before + count - 1) % count)];
            if (!visited[size_t(at)]) continue;
            writer.add(crossings[size_t(at)].at, nodeEnd);
            writer.finish(true);
        }
    }
}

// Adds the parts of an open polyline that are inside or outside the closed one. Tests every piece, since those on both
// sides of a crossing may be inside: the line may turn back where it reaches the edge.
void MEGAPLINE_Pair::clip(int openSide, bool wantsInside, Writer& writer) const {
    const Side& side = sides[openSide];
    if (separate()) {
        if (contained[openSide] == wantsInside) writer.addWhole(side.line, openSide);
        return;
    }
    std::vector<Piece> part;
    double length = 0;
    const auto write = [&] {
        if (length >= shortestPart) {
            for (const Piece& piece : part)
                writer.add(piece, true);
            writer.add(part.back().curve[3], nodeEnd);
            writer.finish(false);
        }
        part.clear();
        length = 0;
    };
    const InsideTest test(polygonOf(1 - openSide));
    for (int stretch = 0; stretch < side.stretches(); ++stretch)
        for (const Piece& piece : pieces(openSide, stretch)) {
            const RealPoint half = middle(piece);
            if (test.contains(half) == wantsInside) {
                part.push_back(piece);
                length += 2 * std::hypot(half.x - piece.curve[0].x, half.y - piece.curve[0].y);
            } else {
                write();
            }
        }
    write();
}
