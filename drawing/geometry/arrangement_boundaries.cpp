// Converts an arrangement into outlines: follows the boundaries edge by edge, and joins the edges into complete
// segments.
#include <algorithm>
#include <cmath>

#include "drawing/geometry/arrangement.h"
#include "drawing/geometry/bezier.h"
#include "drawing/geometry/bounds.h"

namespace {
// The projection is clamped to the side, so beyond an end the distance to that end counts. For p
// (5, 3) and the side from (0, 0) to (4, 0), 20 / 16 becomes 1 and the result is hypot(1, 3),
// about 3.2.
double distance(POINT p, POINT a, POINT b) {
    const double dx = double(b.x) - a.x, dy = double(b.y) - a.y;
    const double part = std::clamp(((double(p.x) - a.x) * dx + (double(p.y) - a.y) * dy) / (dx * dx + dy * dy), 0., 1.);
    return std::hypot(a.x + part * dx - p.x, a.y + part * dy - p.y);
}

// Rounding creates gaps between overlapping lines. They are never wider than this.
bool isGap(std::span<const POINT> polygon) {
    constexpr double widest = 1.5;
    const size_t count = polygon.size();
    const auto isClose = [&](size_t corner) { // to a side that doesn't contain the corner
        // Leaves out the two sides that meet in the corner: of 4 corners, corner 0 is compared
        // with the sides 1-2 and 2-3.
        for (size_t i = 1; i + 1 < count; ++i)
            if (distance(polygon[corner], polygon[(corner + i) % count], polygon[(corner + i + 1) % count]) <= widest)
                return true;
        return false;
    };
    // A single corner that is far from the other sides makes the polygon a real area. In a strip
    // of 100 by 1 each corner is 1 away from the opposite long side, so the strip is a gap.
    for (size_t corner = 0; corner < count; ++corner)
        if (!isClose(corner)) return false;
    return true;
}
} // namespace

// Consecutive edges of the same segment.
struct Arrangement::Run {
    const Segment* segment;
    // If false, the boundary runs against the segment: `start` then belongs to `to`, and `end` to
    // `from`.
    bool forward;
    POINT start, end;
    double from, to; // parameters in the segment's own direction
};

// Both directions of an edge give the same pieces; there are several where segments overlap. The
// span refers to `pieces` itself, so pointers to its elements stay valid after the span is gone.
std::span<const Arrangement::Piece> Arrangement::piecesOf(Half half) const {
    const Edge& edge = edges[half / 2];
    return std::span(pieces).subspan(edge.firstPiece, edge.endPiece - edge.firstPiece);
}

std::vector<Arrangement::Boundary> Arrangement::boundaries(const Wanted& wanted) const {
    // At most one half of an edge is set. Edges with the same answer on both sides, such as those
    // inside a union, drop out.
    std::vector<bool> bounding(around.size()); // halves with the wanted side on their left
    const auto isWanted = [&](int side) { return wanted[size_t(byWinding ? side != 0 : side)]; };
    for (Half half = 0; half < around.size(); ++half)
        bounding[half] = isWanted(left[half]) && !isWanted(left[half ^ 1]);
    std::vector<Boundary> result;
    constexpr size_t nowhere = SIZE_MAX;
    // For each place, the index in `way` of the half that starts there. It is shared by all rounds
    // of the loop below, so each round has to reset the entries that it sets.
    std::vector<size_t> visitedAt(places.size(), nowhere);
    for (Half first = 0; first < around.size(); ++first) {
        if (!bounding[first]) continue;
        // If the way returns to a place, the part since the first visit becomes a separate boundary.
        std::vector<Half> way;
        for (const Half half : follow(first, bounding)) {
            // The complete way has already been collected, so clearing the flag doesn't disturb
            // follow(). It prevents a later round from starting at this half again.
            bounding[half] = false;
            visitedAt[start(half)] = way.size();
            way.push_back(half);
            const size_t loop = visitedAt[end(half)];
            if (loop == nowhere) continue;
            // For a way A-B-C-D-B the last half ends at B, which has index 1: B-C-D-B is cut off
            // and A-B remains. The next half starts at B and gets index 1 again.
            const std::vector<Half> closed(way.begin() + long(loop), way.end());
            way.resize(loop);
            for (Half done : closed)
                visitedAt[start(done)] = nowhere;
            Boundary found = boundary(closed);
            if (!found.path.points.empty()) result.push_back(std::move(found));
        }
        // Something is left only if the way ended without closing. It yields no boundary.
        for (Half open : way)
            visitedAt[start(open)] = nowhere;
    }
    return result;
}

// Always continues with the next bounding edge around the wanted side.
std::vector<Arrangement::Half> Arrangement::follow(Half first, const std::vector<bool>& bounding) const {
    std::vector<Half> way;
    Half half = first;
    do {
        way.push_back(half);
        // The halves of a place are sorted, so its range ends where that of the next place begins.
        // This also needs an entry after the last place.
        const uint32_t place = end(half), begin = fans[place], count = fans[place + 1] - begin;
        const uint32_t back = turn[half ^ 1] - begin;
        // Goes backwards through the fan from the edge just used, because the wanted side lies
        // there. With count 4 and back 1 it tries 0, 3, 2; adding count keeps the unsigned index
        // from dropping below zero.
        uint32_t step = 1;
        while (step < count && !bounding[around[begin + (back + count - step) % count]])
            ++step;
        // Only the way back is left. The way then stays open and boundaries() discards its
        // unclosed part.
        if (step == count) break;
        half = around[begin + (back + count - step) % count];
    } while (half != first && way.size() <= around.size());
    return way;
}

Arrangement::Boundary Arrangement::boundary(std::vector<Half> way) const {
    Boundary result = {};
    double length = 0;
    for (const Half half : way)
        result.polygon.push_back(places[start(half)]);
    const POINT origin = result.polygon[0];
    // Coordinates relative to the first point keep the products small and therefore precise. A
    // square (0, 0), (10, 0), (10, 10), (0, 10) yields 200, and -200 in the opposite direction.
    for (size_t i = 0; i < result.polygon.size(); ++i) {
        const POINT a = result.polygon[i], b = result.polygon[i + 1 < result.polygon.size() ? i + 1 : 0];
        result.area +=
            (double(a.x) - origin.x) * (double(b.y) - origin.y) - (double(a.y) - origin.y) * (double(b.x) - origin.x);
        length += std::hypot(double(b.x) - a.x, double(b.y) - a.y);
    }
    POINT corners[2];
    GetPointsBounds(result.polygon.data(), int(result.polygon.size()), corners);
    result.box = {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
    result.ring = wholeRing(way);
    result.whole = result.ring >= 0;
    // An unchanged path is kept however thin it is. Otherwise twice the area is compared with the
    // outline's length first: a strip of 100 by 2 has 400 against 204 and is kept at once, while
    // one of 100 by 1 has 200 against 202 and goes to isGap(). For a gap the path stays empty,
    // which makes boundaries() drop it.
    if (result.whole) {
        result.path = *rings[size_t(result.ring)].path;
    } else if (std::abs(result.area) > length || !isGap(result.polygon)) {
        const std::vector<Run> parts = runs(way);
        result.path = joined(parts);
        result.ring = int(rings.size());
        for (const Run& run : parts)
            result.ring = std::min(result.ring, run.segment->ring);
    }
    return result;
}

// Returns the index of the ring that consists of exactly these edges, or -1.
int Arrangement::wholeRing(std::span<const Half> way) const {
    // The ring must have a piece on the first edge too, so no other rings need to be tried. If
    // identical paths lie on top of each other, the first match wins.
    for (const Piece& candidate : piecesOf(way[0])) {
        const int ring = segments[size_t(candidate.segment)].ring;
        if (rings[size_t(ring)].pieces != way.size()) continue;
        const bool all = std::all_of(way.begin(), way.end(), [&](Half half) {
            const auto choice = piecesOf(half);
            return std::any_of(choice.begin(), choice.end(),
                               [&](const Piece& piece) { return segments[size_t(piece.segment)].ring == ring; });
        });
        if (all) return ring;
    }
    return -1;
}

// Returns the piece with which the segment continues along the next half, or null.
const Arrangement::Piece* Arrangement::pieceBehind(const Piece& piece, Half half, Half after) const {
    // Running forward on the piece with order 2, only order 3 of the same segment continues it;
    // running backward, only order 1. Comparing the direction as well excludes a segment that
    // turns back along itself.
    const bool forward = isForward(piece, half);
    for (const Piece& other : piecesOf(after))
        if (other.segment == piece.segment && isForward(other, after) == forward &&
            other.order == piece.order + (forward ? 1 : -1))
            return &other;
    return nullptr;
}

bool Arrangement::shareRing(Half half, Half after) const {
    for (const Piece& piece : piecesOf(half))
        for (const Piece& other : piecesOf(after))
            if (segments[size_t(piece.segment)].ring == segments[size_t(other.segment)].ring) return true;
    return false;
}

// Rotates the way so that it starts at a crossing or, if there is none, at the end of a segment.
void Arrangement::startAtJoint(std::vector<Half>& way) const {
    // Each half is compared with the one before it, and the first with the last, as the way is
    // closed. If no joint is found, the way stays as it is.
    auto startWhere = [&](auto isJoint) {
        for (size_t i = 0; i < way.size(); ++i)
            if (isJoint(way[i == 0 ? way.size() - 1 : i - 1], way[i])) {
                std::rotate(way.begin(), way.begin() + long(i), way.end());
                return true;
            }
        return false;
    };
    auto goesOn = [&](Half half, Half after) {
        const auto choice = piecesOf(half);
        return std::any_of(choice.begin(), choice.end(),
                           [&](const Piece& piece) { return pieceBehind(piece, half, after) != nullptr; });
    };
    if (!startWhere([&](Half half, Half after) { return !shareRing(half, after); }))
        startWhere([&](Half half, Half after) { return !goesOn(half, after); });
}

std::vector<Arrangement::Run> Arrangement::runs(std::vector<Half>& way) const {
    // The last run is never merged with the first, so a start in the middle of a segment would
    // split that segment in two.
    startAtJoint(way);
    std::vector<Run> result;
    const Piece* current = nullptr;
    for (size_t i = 0; i < way.size(); ++i) {
        const Half half = way[i];
        // Staying on the current segment has priority over choosing a new one, so that overlapping
        // shapes don't break it up.
        const Piece* same = current ? pieceBehind(*current, way[i - 1], half) : nullptr;
        if (same) {
            Run& run = result.back();
            run.end = places[end(half)];
            (run.forward ? run.to : run.from) = run.forward ? same->to : same->from;
            current = same;
            continue;
        }
        const auto choice = piecesOf(half);
        auto best = choice.begin();
        // Of several overlapping segments, prefers one that also covers the next edge. If none
        // does, the first one is as good as any.
        if (i + 1 < way.size())
            best = std::find_if(choice.begin(), choice.end(),
                                [&](const Piece& piece) { return pieceBehind(piece, half, way[i + 1]) != nullptr; });
        current = best == choice.end() ? &choice[0] : &*best;
        result.push_back({&segments[size_t(current->segment)], isForward(*current, half), places[start(half)],
                          places[end(half)], current->from, current->to});
    }
    return result;
}

Path Arrangement::joined(const std::vector<Run>& runs) const {
    // Removes the corner where a straight side of one shape continues in a straight side of another.
    auto isCorner = [&](const Run& run, const Run& next) {
        // Corners within one shape are its own nodes and are kept, even on a straight line.
        if (run.segment->isCurve || next.segment->isCurve || run.segment->ring == next.segment->ring) return true;
        const double dx1 = double(run.end.x) - run.start.x, dy1 = double(run.end.y) - run.start.y,
                     dx2 = double(next.end.x) - next.start.x, dy2 = double(next.end.y) - next.start.y;
        // Parallel and not turning back: (4, 2) followed by (6, 3) gives 12 on both sides and a
        // positive dot product, so the node between them is omitted.
        return dx1 * dy2 != dy1 * dx2 || dx1 * dx2 + dy1 * dy2 < 0;
    };
    Path path;
    for (size_t i = 0; i < runs.size(); ++i) {
        const Run& run = runs[i];
        const auto& points = run.segment->points;
        if (!run.segment->isCurve) {
            if (isCorner(runs[i == 0 ? runs.size() - 1 : i - 1], run)) path.add(run.start, nodeLine);
            continue;
        }
        DCurve curve;
        for (size_t k = 0; k < 4; ++k)
            curve[k] = {double(points[k].x), double(points[k].y)};
        // Cuts before reversing, because the parameters count in the segment's own direction.
        if (run.from > 0 || run.to < 1) curve = curvePart(curve, run.from, run.to);
        if (!run.forward) std::reverse(curve.begin(), curve.end());
        auto control = [&](RealPoint p) { return POINT{LONG(std::floor(p.x + 0.5)), LONG(std::floor(p.y + 0.5))}; };
        // Adds only the start and the control points; the end is the start of the next run. Using
        // the place instead of the computed curve end makes neighbouring runs meet exactly.
        path.addCurve(run.start, control(curve[1]), control(curve[2]));
    }
    path.add(path.points[0], nodeEnd);
    path.closed = true;
    return path;
}
