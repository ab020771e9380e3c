#include "drawing/geometry/arrangement.h"

#include <cmath>
#include <mutex>
#include <optional>
#include <tuple>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/box_tree.h"
#include "drawing/geometry/place_index.h"
#include "platform/base/parallel.h"
#include "platform/geometry/plane.h"

namespace {
constexpr double chordTolerance = 0.25; // maximum distance between a chord and its curve
constexpr double maxChords = 512;

// The result always has the right sign, since a long double stores the product of two distances exactly.
template <typename Real = double>
Real cross(POINT origin, POINT a, POINT b) {
    return (Real(a.x) - Real(origin.x)) * (Real(b.y) - Real(origin.y)) -
           (Real(a.y) - Real(origin.y)) * (Real(b.x) - Real(origin.x));
}

bool before(POINT a, POINT b) { return a.x != b.x ? a.x < b.x : a.y < b.y; }
POINT rounded(RealPoint p) { return {LONG(std::floor(p.x + 0.5)), LONG(std::floor(p.y + 0.5))}; }
bool contains(const RECT& box, POINT p) {
    return p.x >= box.left && p.x <= box.right && p.y >= box.top && p.y <= box.bottom;
}
RECT widened(const RECT& box) { // by 1 on each side, without an overflow
    return {std::max(box.left, INT32_MIN + 1) - 1, std::max(box.top, INT32_MIN + 1) - 1,
            std::min(box.right, INT32_MAX - 1) + 1, std::min(box.bottom, INT32_MAX - 1) + 1};
}

std::optional<POINT> crossing(POINT a, POINT b, POINT c, POINT d) {
    const double atC = cross(a, b, c), atD = cross(a, b, d), atA = cross(c, d, a), atB = cross(c, d, b);
    if (!(atC < 0 ? atD > 0 : atC > 0 && atD < 0) || !(atA < 0 ? atB > 0 : atA > 0 && atB < 0)) return {};
    const double part = atA / (atA - atB);
    return rounded({a.x + part * (double(b.x) - a.x), a.y + part * (double(b.y) - a.y)});
}

// Whether the line passes through the unit square around p. Requires that p is in the line's box.
bool passes(POINT a, POINT b, POINT p) {
    return 2 * std::abs(cross(a, b, p)) <= std::abs(double(b.x) - a.x) + std::abs(double(b.y) - a.y);
}

// Lines are divided into parts with a box each, since the box of a long diagonal line would be mostly empty.
struct LineBoxes {
    std::vector<RECT> boxes;
    std::vector<uint32_t> lines; // for each box: index of its line

    void add(uint32_t line, POINT a, POINT b, double partSize) {
        const double dx = double(b.x) - a.x, dy = double(b.y) - a.y;
        const int parts = 1 + int(std::min(std::abs(dx), std::abs(dy)) / partSize);
        POINT last = a;
        for (int i = 1; i <= parts; ++i) {
            const double part = double(i) / parts;
            const POINT next = i == parts ? b : rounded({a.x + dx * part, a.y + dy * part});
            RECT box = boxBetween(last, next);
            if (parts > 1) box = widened(box);
            boxes.push_back(box);
            lines.push_back(line);
            last = next;
        }
    }
};

double along(POINT a, POINT b, POINT p) {
    return (double(b.x) - a.x) * (double(p.x) - a.x) + (double(b.y) - a.y) * (double(p.y) - a.y);
}
} // namespace

Arrangement::Arrangement(std::span<const Path> first, std::span<const Path> second) {
    for (const Path& path : first)
        addRing(path, 1);
    for (const Path& path : second)
        addRing(path, 2);
    arrange();
}

Arrangement::Arrangement(std::span<const Path> paths)
    : byWinding(true) {
    for (const Path& path : paths)
        addRing(path, 1);
    arrange();
}

void Arrangement::arrange() {
    cut();
    sortAroundPlaces();
    fillSides();
}

void Arrangement::addRing(const Path& path, uint8_t operand) {
    const int ring = int(rings.size());
    rings.push_back({&path, operand, 0});
    const tagMEGAPLINE line = path.line();
    auto add = [&](std::array<POINT, 4> points, bool isCurve) {
        segments.push_back({points, isCurve, ring});
        addChords(int(segments.size()) - 1);
    };
    int i = 0;
    for (int next; (next = segmentLength(line, i)) > 0; i += next)
        add({line.points[i], line.points[i + next / 2], line.points[i + (next + 1) / 2], line.points[i + next]},
            next == 3);
    if (line.count > 0 && line.points[i] != line.points[0])
        add({line.points[i], line.points[i], line.points[0], line.points[0]}, false);
}

void Arrangement::addChords(int segment) {
    const auto& [points, isCurve, ring] = segments[size_t(segment)];
    if (!isCurve) {
        if (points[0] != points[3]) chords.push_back({points[0], points[3], segment, 0, 1});
        return;
    }
    // A curve must have the same chords in both directions.
    const bool backwards = before(points[3], points[0]);
    DCurve curve;
    for (size_t i = 0; i < 4; ++i)
        curve[i] = {double(points[backwards ? 3 - i : i].x), double(points[backwards ? 3 - i : i].y)};
    auto bend = [&](size_t i) {
        return std::hypot(curve[i].x - 2 * curve[i + 1].x + curve[i + 2].x,
                          curve[i].y - 2 * curve[i + 1].y + curve[i + 2].y);
    };
    const int count =
        int(std::clamp(std::ceil(std::sqrt(0.75 * std::max(bend(0), bend(1)) / chordTolerance)), 1.0, maxChords));
    auto at = [&](int i) {
        return i == 0       ? points[0]
               : i == count ? points[3]
                            : rounded(curvePoint(curve, double(backwards ? count - i : i) / count));
    };
    POINT last = points[0];
    double from = 0;
    for (int i = 1; i <= count; ++i) {
        const POINT next = at(i);
        if (next == last) continue;
        const double to = double(i) / count;
        chords.push_back({last, next, segment, from, to});
        last = next;
        from = to;
    }
}

// Rounds each end and each crossing to integers. Every chord that passes through the unit square around such a place
// gets a vertex there. Afterwards there are no crossings, as no place is between a chord and its new course.
void Arrangement::cut() {
    for (const Chord& chord : chords) {
        places.push_back(chord.start);
        places.push_back(chord.end);
    }
    const std::vector<Bend> bends = findCrossings();
    std::sort(places.begin(), places.end(), before);
    places.erase(std::unique(places.begin(), places.end()), places.end());
    const PlaceIndex index(places);
    auto bend = bends.begin();
    std::vector<Cut> cuts;
    for (uint32_t i = 0; i < chords.size(); ++i) {
        const POINT start = chords[i].start, end = chords[i].end;
        auto cutAt = [&](uint32_t place) {
            const POINT at = places[place];
            cuts.push_back({place, at == end ? INFINITY : along(start, end, at) / along(start, end, end)});
        };
        cuts.clear();
        index.visit(start, end, [&](uint32_t place) {
            if (passes(start, end, places[place]) && contains(boxBetween(start, end), places[place])) cutAt(place);
        });
        for (; bend != bends.end() && bend->chord == i; ++bend)
            cutAt(placeAt(bend->at));
        std::sort(cuts.begin(), cuts.end());
        addPieces(chords[i], cuts);
    }
    merge();
}

// Adds the crossings to the places. If a chord doesn't pass through the rounded crossing, a Bend is returned for it.
// The result is sorted by chord.
std::vector<Arrangement::Bend> Arrangement::findCrossings() {
    double slant = 0;
    RECT all = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Chord& chord : chords) {
        const RECT box = boxBetween(chord.start, chord.end);
        all = {std::min(all.left, box.left), std::min(all.top, box.top), std::max(all.right, box.right),
               std::max(all.bottom, box.bottom)};
        slant += std::min(double(box.right) - box.left, double(box.bottom) - box.top);
    }
    const double extent = std::max(double(all.right) - all.left, double(all.bottom) - all.top);
    const double partSize = std::max({16.0, extent / 64, slant / 8 / double(chords.size())});
    LineBoxes parts;
    for (uint32_t i = 0; i < chords.size(); ++i)
        parts.add(i, chords[i].start, chords[i].end, partSize);
    const BoxTree tree(parts.boxes);
    std::vector<Bend> bends;
    std::mutex lock;
    constexpr size_t share = 10'000; // parts that are worth a thread of their own
    inParallel(int(parts.lines.size()), threadsFor(parts.lines.size(), share), [&](int from, int to) {
        std::vector<POINT> found;
        std::vector<Bend> bent;
        for (size_t part = size_t(from); part < size_t(to); ++part) {
            const uint32_t i = parts.lines[part];
            tree.visit(parts.boxes[part], part + 1, [&](size_t other) {
                const uint32_t j = parts.lines[other];
                if (i == j) return;
                const auto at = crossing(chords[i].start, chords[i].end, chords[j].start, chords[j].end);
                if (!at) return;
                found.push_back(*at);
                for (uint32_t chord : {i, j})
                    if (!passes(chords[chord].start, chords[chord].end, *at)) bent.push_back({chord, *at});
            });
        }
        const std::lock_guard guard(lock);
        places.insert(places.end(), found.begin(), found.end());
        bends.insert(bends.end(), bent.begin(), bent.end());
    });
    std::stable_sort(bends.begin(), bends.end(), [](const Bend& a, const Bend& b) { return a.chord < b.chord; });
    return bends;
}

uint32_t Arrangement::placeAt(POINT point) const {
    return uint32_t(std::lower_bound(places.begin(), places.end(), point, before) - places.begin());
}

void Arrangement::addPieces(const Chord& chord, std::span<const Cut> cuts) {
    int order = pieces.empty() || pieces.back().segment != chord.segment ? 0 : pieces.back().order + 1;
    uint32_t last = placeAt(chord.start);
    double from = chord.from;
    for (const Cut& cut : cuts) {
        if (cut.place == last) continue;
        const double to = chord.from + std::min(cut.part, 1.0) * (chord.to - chord.from);
        pieces.push_back({last, cut.place, chord.segment, order++, from, to});
        ++rings[size_t(segments[size_t(chord.segment)].ring)].pieces;
        last = cut.place;
        from = to;
    }
}

// Merges pieces between the same two places into one edge. If an operand runs along an edge twice, both sides are
// equal.
void Arrangement::merge() {
    auto ends = [](const Piece& piece) { return std::minmax(piece.start, piece.end); };
    std::vector<uint32_t> next(places.size() + 1);
    for (const Piece& piece : pieces)
        ++next[ends(piece).first + 1];
    for (size_t i = 1; i < next.size(); ++i)
        next[i] += next[i - 1];
    std::vector<Piece> sorted(pieces.size());
    for (const Piece& piece : pieces)
        sorted[next[ends(piece).first]++] = piece;
    pieces = std::move(sorted);
    // Pieces are almost sorted already, as they were added segment by segment.
    for (uint32_t begin = 0; const uint32_t end : next) {
        std::sort(pieces.begin() + begin, pieces.begin() + end, [&](const Piece& a, const Piece& b) {
            return std::tuple(ends(a), a.segment, a.order) < std::tuple(ends(b), b.segment, b.order);
        });
        begin = end;
    }
    for (uint32_t i = 0; i < pieces.size();) {
        const std::pair<uint32_t, uint32_t> both = ends(pieces[i]);
        Edge edge = {both.first, both.second, i, i, 0};
        for (; i < pieces.size() && both == std::pair<uint32_t, uint32_t>(ends(pieces[i])); ++i)
            if (byWinding)
                edge.change += pieces[i].start == edge.low ? 1 : -1;
            else
                edge.change ^= rings[size_t(segments[size_t(pieces[i].segment)].ring)].operand;
        edge.endPiece = i;
        if (edge.change != 0) edges.push_back(edge);
    }
}

void Arrangement::sortAroundPlaces() {
    const Half halves = Half(2 * edges.size());
    fans.resize(places.size() + 1);
    for (Half half = 0; half < halves; ++half)
        ++fans[start(half) + 1];
    for (size_t i = 1; i < fans.size(); ++i)
        fans[i] += fans[i - 1];
    around.resize(halves);
    std::vector<uint32_t> next = fans;
    for (Half half = 0; half < halves; ++half)
        around[next[start(half)]++] = half;
    // The order is -y, +x, +y, -x. Places are sorted by x, so an edge leads towards +x from its low to its high place.
    for (size_t i = 0; i < places.size(); ++i)
        std::sort(around.begin() + fans[i], around.begin() + fans[i + 1], [&](Half a, Half b) {
            if (a % 2 != b % 2) return a % 2 < b % 2;
            const long double turned = cross<long double>(places[i], places[end(a)], places[end(b)]);
            return turned != 0 ? turned > 0 : a < b;
        });
    turn.resize(halves);
    for (uint32_t i = 0; i < halves; ++i)
        turn[around[i]] = i;
}

// Computes both sides of every edge. Starts at a place whose surroundings are known, and follows all connected edges.
// Passing an edge changes the side by the edge's `change`.
void Arrangement::fillSides() {
    std::vector<RECT> boxes;
    for (const Edge& edge : edges)
        boxes.push_back(boxBetween(places[edge.low], places[edge.high]));
    const BoxTree tree(std::move(boxes));
    left.resize(around.size());
    std::vector<bool> seen(places.size());
    std::vector<Half> waiting; // halves whose left sides are known
    auto goAround = [&](uint32_t place, uint32_t first, int side) {
        const uint32_t begin = fans[place], count = fans[place + 1] - begin;
        for (uint32_t i = 0; i < count; ++i) {
            const Half half = around[begin + (first - begin + i) % count];
            left[half ^ 1] = side;
            side = beyond(half, side);
            left[half] = side;
            if (seen[end(half)]) continue;
            seen[end(half)] = true;
            waiting.push_back(half ^ 1);
        }
    };
    for (uint32_t place = 0; place < places.size(); ++place) {
        if (seen[place] || fans[place] == fans[place + 1]) continue;
        seen[place] = true;
        goAround(place, fans[place], sidesAbove(place, tree));
        while (!waiting.empty()) {
            const Half half = waiting.back();
            waiting.pop_back();
            goAround(start(half), turn[half] + 1, left[half]);
        }
    }
}

int Arrangement::beyond(Half half, int side) const {
    const int change = edges[half / 2].change;
    return !byWinding ? side ^ change : half % 2 ? side - change : side + change;
}

// Finds what covers the area just above a place (towards -y) by the edges that a ray in this direction crosses. The ray
// runs a little to the right of the place, so that it never meets the end of an edge.
int Arrangement::sidesAbove(uint32_t place, const BoxTree& tree) const {
    const POINT from = places[place];
    int sides = 0;
    tree.visit({from.x, INT32_MIN, from.x, from.y}, 0, [&](size_t i) {
        const POINT low = places[edges[i].low], high = places[edges[i].high];
        if (low.x <= from.x && high.x > from.x && cross<long double>(low, high, from) > 0)
            sides = beyond(Half(2 * i), sides);
    });
    return sides;
}
