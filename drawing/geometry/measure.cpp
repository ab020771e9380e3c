/*
 * Measures outlines along their course, finds points on them, and lengthens, reverses or tidies
 * them. Lengths and positions work on the first polyline only: it is flattened and then walked by
 * a table of segment lengths. Hit tests and extensions instead follow the original segments, whose
 * kind is read from the point flags. Extending builds a new outline, while reversing and removing
 * repeated points change the given arrays in place and must keep points and flags parallel.
 */
#include "drawing/geometry/measure.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/bezier.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
// A flattened polyline that finds points by their distance from its start.
template <typename Point>
class Ruler {
public:
    explicit Ruler(std::vector<Point> line)
        : points(std::move(line)) {
        // n points give n - 1 lengths. Writing i + 1 < size() avoids size() - 1, which would wrap
        // around for an empty line. Coordinates become double before the subtraction, so distant
        // points can't overflow.
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            lengths.push_back(
                float(std::hypot(double(points[i + 1].x) - points[i].x, double(points[i + 1].y) - points[i].y)));
            total += lengths.back();
        }
    }

    bool empty() const { return points.empty(); }
    float length() const { return total; }

    // Needs at least one point, so callers check empty() first. A negative distance stays on the
    // first segment that has a length and gives a negative part, which continues the line
    // backwards.
    void place(float distance, POINT& point, float* angle) const {
        if (lengths.empty()) {
            point = toPoint<POINT>(points[0]);
            if (angle) *angle = 0;
            return;
        }
        size_t i = 0;
        // A distance that falls exactly on a corner belongs to the next segment and gets its
        // direction. Stopping at the last segment leaves the excess in `distance`, which continues
        // the line. With lengths 100, 0, 100 and distance 150, 50 remains for the third segment.
        while (i + 1 < lengths.size() && (lengths[i] == 0 || distance >= lengths[i]))
            distance -= lengths[i++];
        // If the last segment has no length, it has no direction either, so the previous one is continued.
        while (i > 0 && lengths[i] == 0)
            distance += lengths[--i];
        const Point a = points[i], b = points[i + 1];
        // The length is 0 here only if no segment has one; the check then avoids a division by
        // zero and the first point is returned.
        const double part = lengths[i] > 0 ? distance / lengths[i] : 0;
        const double dx = double(b.x) - a.x, dy = double(b.y) - a.y;
        if constexpr (std::is_same_v<Point, POINT>)
            point = between(a, b, part);
        else
            point = toPoint<POINT>(a.x + dx * part, a.y + dy * part);
        // With its arguments swapped, atan2 measures from +y. Subtracting a quarter turn makes +x
        // 0, +y -1.57 and -y 1.57. The result isn't brought into the range of -pi to pi: (-1, -1)
        // gives about -3.93.
        if (angle) *angle = lengths[i] > 0 ? float(std::atan2(dx, dy)) - 1.5707964f : 0;
    }

private:
    std::vector<Point> points;
    std::vector<float> lengths;
    float total = 0;
};

Ruler<POINT> rulerOf(const tagMEGAPPLINE* outline) {
    if (!outline || outline->count == 0) return Ruler(std::vector<POINT>());
    // Borrows the array of the outline and must not be freed. The count of 1 keeps the points of
    // further polylines out of the result.
    const tagMEGAPPLINE first = {outline->lines, 1};
    return Ruler(MegaPPLineToMSPPOLY(&first).points);
}

// The length of the extension relative to the end segment.
double extensionPart(int extension, double length) { return length > 0 ? extension / length : 0; }

Path extended(const tagMEGAPLINE& line, int atStart, int atEnd) {
    Path path(line);
    const int n = line.count;
    // Closed polylines have no ends to move, and with fewer than two points flags[n - 2] would lie
    // outside the array.
    if (line.closed || n < 2) return path;
    // These point into the source and not into `path`, so inserting can't invalidate them. Both
    // ends are also computed from the original segment: 100 units with -10 on each side give 10 to
    // 90.
    const POINT *p = line.points, *last = p + n - 1;
    const bool straightStart = line.flags[0] == nodeLine, straightEnd = line.flags[n - 2] == nodeLine;
    // The end is changed first, since a new point at the start would move it in the arrays.
    if (atEnd > 0 || (atEnd < 0 && straightEnd)) {
        const double length = distance(last[-1], last[0]), part = extensionPart(atEnd, length);
        // A line can't be shortened beyond the start of its segment.
        const double reach = length + atEnd > 0 ? part + 1 : 0;
        if (straightEnd) {
            path.points.back() = between(last[-1], last[0], reach);
        } else {
            // A curve keeps its shape and gets a straight segment in the direction of its last
            // control point. The old end becomes the start of that segment.
            path.flags.back() = nodeLine;
            // The step is rounded while pointing backwards and then subtracted. From control point
            // 100 and end 200, extended by 10, the step -110 becomes -109 and the new end is 209.
            const POINT back = moved({}, last[0], last[-1], reach);
            path.add({cut(double(last[-1].x) - back.x), cut(double(last[-1].y) - back.y)}, nodeEnd);
        }
    }
    if (atStart > 0 || (atStart < 0 && straightStart)) {
        const double length = distance(p[0], p[1]);
        // Negative parts lie before the start: 10 on a length of 100 gives -0.1. Shortening by the
        // whole segment or more gives 0 and leaves the start where it is, unlike at the end.
        const double part = length + atStart > 0 ? -extensionPart(atStart, length) : 0;
        const POINT start = between(p[0], p[1], part);
        if (straightStart) {
            path.points[0] = start;
        } else {
            path.points.insert(path.points.begin(), start);
            path.flags.insert(path.flags.begin(), nodeLine);
        }
    }
    return path;
}
} // namespace

int mpplLength(const tagMEGAPPLINE* outline) {
    return exported([&] { return cutHalf(rulerOf(outline).length()); });
}

void mpplGeneratePointsOnMPPL(const tagMEGAPPLINE* outline, const int* distances, POINT* points, float* angles,
                              int count) {
    exported([&] {
        if (!points || count < 1) return;
        const Ruler ruler = rulerOf(outline);
        // For a null or empty outline nothing is written, so the caller's arrays keep their
        // values.
        for (int i = 0; i < count && !ruler.empty(); ++i)
            ruler.place(float(distances[i]), points[i], angles ? angles + i : nullptr);
    });
}

void GeneratePointsOnFMPPL(const tagFMEGAPPLINE* outline, uint32_t count, POINT* points, float* angles) {
    if (!points || count == 0 || !outline || outline->count == 0) return;
    const tagFMEGAPPLINE first = {outline->lines, 1};
    std::vector<tagFPOINT> line = std::move(FMegaPPLineToFPPOLY(&first).polygons[0]);
    if (line.empty()) return;
    // Has to be read before the line is moved into the ruler.
    const POINT end = toPoint<POINT>(line.back());
    const Ruler ruler(std::move(line));
    for (uint32_t i = 0; i < count; ++i) {
        const bool last = count > 1 && i == count - 1;
        // The last position is set exactly: the sum of rounded lengths may be a little too short.
        const float distance = last ? 2 * ruler.length() : i == 0 ? 0 : float(i) * ruler.length() / float(count - 1);
        ruler.place(distance, points[i], angles ? angles + i : nullptr);
        if (last) points[i] = end;
    }
}

int mpplIsPointOnMPPL(const tagMEGAPPLINE* outline, const POINT* point, int tolerance, int* line, int* start,
                      POINT* foot) {
    // Set before the arguments are checked, so callers find -1 even after null input.
    if (line) *line = -1;
    if (start) *start = -1;
    if (foot) *foot = {-1, -1};
    if (!outline || !point) return 0;
    for (int i = 0; i < outline->count; ++i) {
        const tagMEGAPLINE& polyline = outline->lines[i];
        // segmentLength gives the step to the next segment's start, 1 for a straight one and 3 for
        // a cubic, and ends the loop when none is left. The first hit in drawing order wins, even
        // if a later segment is nearer.
        for (int j = 0, next; (next = segmentLength(polyline, j)) > 0; j += next) {
            const POINT* p = polyline.points + j;
            const int hit = next == 1 ? IsOnLine(p[0], p[1], *point, tolerance, foot)
                                      : IsOnBezier(p[0], p[1], p[2], p[3], *point, tolerance, nullptr, foot);
            if (!hit) continue;
            if (line) *line = i;
            if (start) *start = j;
            return 1;
        }
    }
    return 0;
}

// An index that matches no polyline yields an unchanged copy. The caller owns the result and frees
// it with Delete.
tagMEGAPPLINE* mpplExtend(const tagMEGAPPLINE* outline, int index, int atStart, int atEnd) {
    if (!outline) return nullptr;
    return exported([&] {
               std::vector<Path> paths;
               for (int i = 0; i < outline->count; ++i) {
                   const bool selected = index == -1 || index == i;
                   const tagMEGAPLINE& line = outline->lines[i];
                   paths.push_back(selected ? extended(line, atStart, atEnd) : Path(line));
               }
               return toOutline(paths);
           })
        .release();
}

void ReverseMegaPPLine(tagMEGAPPLINE* outline) {
    if (!outline) return;
    for (tagMEGAPLINE& line : *outline) {
        std::reverse(line.points, line.points + line.count);
        std::reverse(line.flags, line.flags + line.count);
        // The segment that ended at a point now starts there.
        int32_t segment = nodeEnd;
        // Flags belong to the start of a segment, so after the plain reversal they sit at its new
        // end. Going backwards, each node takes the flag of the segment behind it: curve, control
        // 1, control 2, line, end becomes line, curve, control 1, control 2, end.
        for (int i = line.count - 1; i >= 0; --i) {
            const int32_t flag = line.flags[i];
            if (flag != nodeLine && flag != nodeCurve && flag != nodeEnd) continue;
            line.flags[i] = segment;
            segment = flag;
            // The control points changed places, so they are numbered anew. Below index 2 there is
            // no room for them, and writing would leave the array.
            if (flag != nodeCurve || i < 2) continue;
            line.flags[i - 1] = nodeControl2;
            line.flags[i - 2] = nodeControl1;
            i -= 2;
        }
    }
}

int RemoveRepeatedLinePoints(tagMEGAPLINE* line) {
    // Stays 0 for an empty line. `kept` never passes i, so compacting in place doesn't overwrite
    // points still to be read.
    int kept = std::min(line->count, 1);
    for (int i = 1; i < line->count; ++i) {
        // A vertex after a control point is the end of a curve and can't be removed.
        const bool repeated = line->flags[i] == nodeLine && line->points[i] == line->points[kept - 1] &&
                              line->flags[kept - 1] != nodeControl2;
        if (repeated) continue;
        line->points[kept] = line->points[i];
        line->flags[kept++] = line->flags[i];
    }
    // Only the count shrinks; the arrays keep their size. exchange returns the old count, which
    // differs if anything was removed.
    return std::exchange(line->count, kept) != kept;
}
