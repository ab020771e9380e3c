/*
 * Rewrites outlines from one representation into another, mostly through templates that serve both
 * integer and float coordinates. Node flags decide how points are read: a segment is described by
 * the flag at its first node, and its end is the first node of the next one. Copies keep curves
 * and flags, while the polygon functions replace curves by points, which Flattener appends to an
 * array that several polylines may share. Conversions that return a raw outline pointer hand its
 * ownership to the caller.
 */
#include "drawing/geometry/conversions.h"

#include <algorithm>

#include "drawing/geometry/flatten.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"

namespace {
// The same test sizes the new outline and selects the lines to fill. If the two differed, target
// would run past the end or leave lines unfilled: lines of 5, 1 and 3 points give two lines.
template <typename To, typename From>
std::unique_ptr<To, OutlineDeleter> copyLines(const From& outline) {
    auto isLine = [](const auto& line) { return line.count >= 2; };
    auto copy = newOutline<To>(int32_t(std::count_if(outline.begin(), outline.end(), isLine)));
    auto* target = copy->lines;
    for (const auto& line : outline) {
        if (!isLine(line)) continue;
        allocatePoints(*target, line.count);
        for (int i = 0; i < line.count; ++i)
            target->points[i] = toPoint<typename To::Line::Point>(line.points[i]);
        std::copy_n(line.flags, line.count, target->flags);
        target++->closed = line.closed;
    }
    return copy;
}

// Null is handled before the copy because copyLines takes a reference.
template <typename To, typename From>
To* convert(const From* outline) {
    if (!outline) return nullptr;
    return exported([&] { return copyLines<To>(*outline); }).release();
}

// All lines are read from one continuous array: counts {3, 2} assign points 0 to 2 to the first
// line and 3 to 4 to the second. Lines with less than two points are kept here, unlike in
// copyLines.
template <typename Point>
tagFMEGAPPLINE* fromPoints(const Point* points, const int* counts, int lines) {
    return exported([&] {
               auto outline = newOutline<tagFMEGAPPLINE>(lines);
               for (tagFMEGAPLINE& line : *outline) {
                   allocatePoints(line, *counts++);
                   std::transform(points, points + line.count, line.points,
                                  [](Point point) { return toPoint<tagFPOINT>(point); });
                   std::fill_n(line.flags, line.count, nodeLine);
                   // An empty line has no last node to mark. A line with one point counts as
                   // closed, since that point is compared with itself.
                   if (line.count > 0) {
                       line.flags[line.count - 1] = nodeEnd;
                       line.closed = points[0] == points[line.count - 1];
                   }
                   points += line.count;
               }
               return outline;
           })
        .release();
}

// Whether straight vertices or the last point are omitted if they are equal to their predecessor.
enum class Repeats { keep, dropLast, dropAll };

// Appends the points of one polyline to an array, which may contain other polylines.
template <typename Line, typename Out>
class Flattener {
public:
    Flattener(const Line& line, std::vector<Out>& out, Repeats repeats)
        : line(line)
        , out(out)
        , first(out.size())
        , repeats(repeats) {}

    void run() {
        for (int i = 0; i < line.count;)
            i += step(i);
    }

private:
    using In = typename Line::Point;

    // Compares after conversion to integers, so float points that fall on the same integer
    // position count as equal. The test against first prevents a match with the end of the
    // preceding polyline in the same array.
    bool repeatsLast(In point) const {
        return out.size() > first && toPoint<POINT>(out.back()) == toPoint<POINT>(point);
    }
    bool isControl(int i) const { return i < line.count && line.flags[i] == nodeQuadraticControl; }

    // onCurve is updated even if the point is omitted, because a following quadratic control needs
    // the start of its curve.
    void addPoint(int i) {
        const bool test = repeats == Repeats::dropAll || (repeats == Repeats::dropLast && line.flags[i] == nodeEnd);
        if (!test || !repeatsLast(line.points[i])) out.push_back(toPoint<Out>(line.points[i]));
        onCurve = line.points[i];
    }
    // Makes room for the largest possible curve, lets `write` fill it, then shrinks the array to
    // the number of points returned. The pointer is taken after the first resize, which may move
    // the array.
    template <typename Write>
    void addCurve(Write write) {
        const size_t size = out.size();
        out.resize(size + maxCurvePoints);
        out.resize(size + size_t(write(out.data() + size)));
    }
    void addQuadratic(In start, In control, In end) {
        addCurve([&](Out* place) { return flattenQuadratic(start, control, end, place); });
        onCurve = end;
    }
    // Integers are added in 64 bits so that large coordinates can't overflow. The division
    // truncates towards zero: -3 and 0 give -1.
    static In halfway(In a, In b) {
        if constexpr (std::is_same_v<In, POINT>)
            return {LONG((int64_t(a.x) + b.x) / 2), LONG((int64_t(a.y) + b.y) / 2)};
        else
            return {(a.x + b.x) * 0.5f, (a.y + b.y) * 0.5f};
    }

    // Handles a node and returns how many nodes to advance. A curve without enough points is treated as a corner.
    int step(int i) {
        const In* p = line.points + i;
        const int left = line.count - i;
        // Curves advance to their end node without consuming it, since that node's own flag says
        // what follows. Leaving the switch by break adds the node as a corner; flags not listed
        // are skipped without output.
        switch (line.flags[i]) {
        case nodeCurve:
            if (left < 4) break;
            // Removes the previous end if it coincides with the start of this curve, whose points
            // then take its place. This happens whatever the value of repeats.
            if (repeatsLast(p[0])) out.pop_back();
            addCurve([&](Out* place) { return flattenCubic(p, place); });
            onCurve = p[3];
            return 3;
        case nodeQuadratic:
            if (left < 3) break;
            // Two controls in a row imply a point on the curve halfway between them. For (0, 0),
            // controls (10, 0) and (20, 10), and end (20, 20), the first curve ends at (15, 5) and
            // the second starts there. If the second control is the last node, there is nothing
            // for another curve to end at, so it serves as the end itself.
            addQuadratic(p[0], p[1], isControl(i + 2) && left > 3 ? halfway(p[1], p[2]) : p[2]);
            return 2;
        case nodeQuadraticControl:
            // A control without a start before it or an end after it can't form a curve and is
            // skipped.
            if (left < 2 || i == 0) return 1;
            addQuadratic(onCurve, p[0], isControl(i + 1) && left > 2 ? halfway(p[0], p[1]) : p[1]);
            return 1;
        case nodeLine:
        case nodeEnd: break;
        default: return 1;
        }
        addPoint(i);
        return 1;
    }

    const Line& line;
    std::vector<Out>& out;
    // Index in out at which this polyline begins.
    const size_t first;
    const Repeats repeats;
    In onCurve{}; // current end of the chain of quadratic curves
};

// Each polyline adds one count, even if it is 0, so the counts stay in step with the lines. The
// count is the growth of the shared array.
template <typename Set>
MSPPOLY flattenAll(const Set* outline) {
    MSPPOLY result;
    if (!outline) return result;
    for (const auto& line : *outline) {
        const size_t size = result.points.size();
        Flattener(line, result.points, Repeats::keep).run();
        result.counts.push_back(int32_t(result.points.size() - size));
    }
    return result;
}

template <typename Set, typename Tolerance>
int compare(const Set* a, const Set* b, Tolerance tolerance) {
    // Two null outlines are equal; null and an outline aren't.
    if (!a || !b) return a == b;
    auto near = [&](auto one, auto other) {
        // Zero needs its own case, as no difference is less than 0. The limit itself is excluded:
        // with integers, tolerance 1 still demands equality and 2 allows a difference of 1.
        return tolerance == 0 ? one == other : std::abs(double(one) - double(other)) < tolerance;
    };
    auto sameLine = [&](const auto& one, const auto& other) {
        // The negations compare truth only, so different nonzero values of closed are equal.
        if (one.count != other.count || !one.closed != !other.closed) return false;
        for (int i = 0; i < one.count; ++i)
            if (one.flags[i] != other.flags[i] || !near(one.points[i].x, other.points[i].x) ||
                !near(one.points[i].y, other.points[i].y))
                return false;
        return true;
    };
    // With both end iterators given, a different number of lines also makes the result false.
    return std::equal(a->begin(), a->end(), b->begin(), b->end(), sameLine);
}
} // namespace

// out needs room for maxCurvePoints points, as addCurve provides.
int RenderBezier(const tagFPOINT* curve, tagFPOINT* out) { return flattenCubic(curve, out); }

tagMEGAPPLINE* CopyMegaPPLine(const tagMEGAPPLINE* outline) { return convert<tagMEGAPPLINE>(outline); }
tagFMEGAPPLINE* DuplicateFMEGAPPLINE(const tagFMEGAPPLINE* outline) { return convert<tagFMEGAPPLINE>(outline); }
tagFMEGAPPLINE* MegaPPLineToFMegaPPLine(const tagMEGAPPLINE* outline) { return convert<tagFMEGAPPLINE>(outline); }
tagMEGAPPLINE* FMegaPPLineToMegaPPLine(const tagFMEGAPPLINE* outline) { return convert<tagMEGAPPLINE>(outline); }

tagFMEGAPPLINE* CreateFMegaPPLineFromPoints(const POINT* points, int count) { return fromPoints(points, &count, 1); }
tagFMEGAPPLINE* CreateFMegaPPLineFromFPoints(const tagFPOINT* points, int count) {
    return fromPoints(points, &count, 1);
}
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyPoints(const POINT* points, const int* counts, int lines) {
    return fromPoints(points, counts, lines);
}
tagFMEGAPPLINE* CreateFMegaPPLineFromPolyFPoints(const tagFPOINT* points, const int* counts, int lines) {
    return fromPoints(points, counts, lines);
}

// Each step writes only its start, with the flag of the segment that leaves it; the end waits in
// last until the next step or the final nodeEnd. A closed triangle A, B, C thus becomes A, B, C,
// A.
std::vector<Path> pathsOf(const Outline& outline, const std::function<POINT(const RealPoint&)>& place,
                          EmptyLines emptyLines) {
    std::vector<Path> paths;
    for (const Outline::Contour& contour : outline.contours()) {
        if (contour.steps.empty()) continue;
        Path& path = paths.emplace_back();
        path.closed = contour.isClosed;
        POINT last = place(contour.start());
        contour.trace(
            [&](const RealPoint& to) {
                const POINT end = place(to);
                // Compared after `place`, so a short line whose ends are placed on the same point
                // also counts as empty.
                if (end != last || emptyLines == EmptyLines::Kept) path.add(last, nodeLine);
                last = end;
            },
            [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                path.addCurve(last, place(control1), place(control2));
                last = place(end);
            });
        if (path.points.empty()) path.add(last, nodeLine); // a contour that is a single point
        path.add(last, nodeEnd);
        // Closing needs an explicit last segment unless the contour already returned to its start.
        // The former end then becomes the start of that line.
        if (path.closed && last != path.points.front()) {
            path.flags.back() = nodeLine;
            path.add(path.points.front(), nodeEnd);
        }
    }
    return paths;
}

// Control points are counted too, and null gives 0.
int CountMegaPPLinePoints(const tagMEGAPPLINE* outline) {
    int count = 0;
    if (outline)
        for (const tagMEGAPLINE& line : *outline)
            count += line.count;
    return count;
}

POLYGON MEGAPLINEToPOLYGON(const tagMEGAPLINE* line) {
    POLYGON polygon;
    // Only the node flagged nodeEnd is tested for repetition, so a final curve doesn't leave its
    // end twice while repeated corners elsewhere remain.
    if (line) Flattener(*line, polygon.points, Repeats::dropLast).run();
    return polygon;
}

MSPPOLY MegaPPLineToMSPPOLY(const tagMEGAPPLINE* outline) { return flattenAll(outline); }
MSPPOLY FMegaPPLineToMSPPOLY(const tagFMEGAPPLINE* outline) { return flattenAll(outline); }

FPPOLY FMegaPPLineToFPPOLY(const tagFMEGAPPLINE* outline) {
    FPPOLY result;
    if (!outline) return result;
    for (const tagFMEGAPLINE& line : *outline) {
        std::vector<tagFPOINT>& points = result.polygons.emplace_back();
        Flattener(line, points, Repeats::dropAll).run();
        // Clears a degenerate polygon instead of removing it, because callers match polygons to
        // lines by index.
        if (points.size() < 2) points.clear();
    }
    return result;
}

FPPOLY FlattenForMetafile(const tagFMEGAPPLINE& outline, float error) {
    // A curve split into n pieces has n + 1 points.
    constexpr float mostPieces = maxCurvePoints - 1;
    FPPOLY result;
    for (const tagFMEGAPLINE& line : outline) {
        std::vector<tagFPOINT>& points = result.polygons.emplace_back();
        if (line.count < 2) continue;
        const auto add = [&](tagFPOINT point) { points.push_back(point); };
        add(line.points[0]);
        // The start is added once above, and each segment then adds only what follows its own
        // start. A length of 0 ends the loop.
        for (int i = 0; const int length = segmentLength(line, i); i += length)
            if (length == 1)
                add(line.points[i + 1]);
            else
                eachCurvePoint(line.points + i, add, error, mostPieces);
    }
    return result;
}

MSPPOLY FloatPolysToMSPPOLY(const FPPOLY& polygons) {
    MSPPOLY result;
    for (const std::vector<tagFPOINT>& polygon : polygons.polygons) {
        if (polygon.empty()) continue;
        const size_t first = result.points.size();
        for (tagFPOINT point : polygon)
            if (const POINT rounded = toPoint<POINT>(point);
                result.points.size() == first || rounded != result.points.back())
                result.points.push_back(rounded);
        result.counts.push_back(int32_t(result.points.size() - first));
    }
    return result;
}

int ComparePPLines(const tagMEGAPPLINE* a, const tagMEGAPPLINE* b, int tolerance) { return compare(a, b, tolerance); }
int ComparePPLines(const tagFMEGAPPLINE* a, const tagFMEGAPPLINE* b, float tolerance) {
    return compare(a, b, tolerance);
}
