/*
 * Turns overlapping polygons into ones that the winding rule and the even-odd rule fill alike.
 * UniteByWinding views the outlines as spans without repeated end points, and two tests decide
 * whether they need work: countMeetings looks for sides that meet, and coverTheSame, valid only if
 * none do, compares the two rules. If nothing needs to change, or there are too many meetings, the
 * input is returned as it came; otherwise an Arrangement of the paths yields the new boundaries.
 */
#include "drawing/geometry/unite_polygons.h"

#include <algorithm>

#include "drawing/geometry/arrangement.h"
#include "drawing/geometry/box_tree.h"
#include "drawing/geometry/hit_testing.h"
#include "platform/geometry/plane.h"

namespace {
using Polygon = std::span<const POINT>;

// Zero if the points are on one line; otherwise the sign tells on which side of a-b the point c
// lies: (0,0), (10,0), (0,10) gives 100. Doubles keep differences and products of large
// coordinates from overflowing.
double cross(POINT a, POINT b, POINT c) {
    return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
}

// A side of a polygon. The sides of all polygons are in one list.
struct Side {
    POINT a, b;
    uint32_t next; // index of the next side of the polygon

    RECT box() const { return boxBetween(a, b); }
    // Whether the sides intersect. Requires that their boxes do.
    bool meets(const Side& other) const {
        // Each product is negative if the ends of one side are on different sides of the other,
        // and zero if an end touches its line. Sides on one line give zero throughout, hence the
        // need for overlapping boxes.
        return cross(a, b, other.a) * cross(a, b, other.b) <= 0 &&
               cross(other.a, other.b, a) * cross(other.a, other.b, b) <= 0;
    }
    bool turnsBack(const Side& after) const {
        // On one line and with a negative dot product: (0,0) to (10,0) to (4,0) gives 10 * -6 =
        // -60.
        return cross(a, b, after.b) == 0 &&
               (double(b.x) - a.x) * (double(after.b.x) - b.x) + (double(b.y) - a.y) * (double(after.b.y) - b.y) < 0;
    }
};

// Counts intersections between sides that aren't neighbours. Stops when it reaches `most`.
size_t countMeetings(const std::vector<Polygon>& polygons, size_t most) {
    std::vector<Side> sides;
    for (const Polygon polygon : polygons) {
        const auto first = uint32_t(sides.size());
        for (size_t i = 0; i < polygon.size(); ++i)
            sides.push_back({polygon[i], polygon[(i + 1) % polygon.size()], uint32_t(sides.size()) + 1});
        // The last side was given the index after the end, so it is linked back to the first.
        // Needs a polygon that isn't empty.
        sides.back().next = first;
    }
    std::vector<RECT> boxes;
    for (const Side& side : sides)
        boxes.push_back(side.box());
    const BoxTree tree(std::move(boxes));
    size_t count = 0;
    // The limit is checked only between sides, so the result can exceed `most`; callers compare
    // with >=.
    for (uint32_t i = 0; i < sides.size() && count < most; ++i) {
        const Side& side = sides[i];
        count += side.turnsBack(sides[side.next]);
        tree.visit(side.box(), i + 1, [&](size_t other) {
            // Neighbours share a corner and would always meet. Both directions are checked because
            // the last side of a polygon precedes its first.
            count += other != side.next && sides[other].next != i && side.meets(sides[other]);
        });
    }
    return count;
}

// Twice the signed area, summed over triangles that share the first point. Only its sign, the
// direction of the outline, is used.
double areaOf(Polygon polygon) {
    double area = 0;
    for (size_t i = 2; i < polygon.size(); ++i)
        area += cross(polygon[0], polygon[i - 1], polygon[i]);
    return area;
}

// Whether both fill rules cover the same area. Requires polygons without intersections.
bool coverTheSame(const std::vector<Polygon>& polygons) {
    if (polygons.size() < 2) return true;
    std::vector<RECT> boxes;
    for (const Polygon polygon : polygons) {
        RECT box = {polygon[0].x, polygon[0].y, polygon[0].x, polygon[0].y};
        for (const POINT p : polygon)
            box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x),
                   std::max(box.bottom, p.y)};
        boxes.push_back(box);
    }
    const BoxTree tree(std::move(boxes));
    return std::ranges::all_of(polygons, [&](const Polygon& polygon) {
        // Without intersections, one corner stands for the whole outline. For a square in another
        // of the same direction, count and winding are both 2: filled by winding, but a hole by
        // parity. With opposite directions winding is 0, and the rules agree.
        int count = 0, winding = 0; // just inside this polygon
        const POINT at = polygon[0];
        tree.visit({at.x, at.y, at.x, at.y}, 0, [&](size_t i) {
            // The polygon itself is recognised by its address, since its corner is on its own
            // edge, where a hit test is no reliable answer. The lambda must therefore take it by
            // reference.
            if (&polygons[i] != &polygon && !IsPointInPolygon(polygons[i].data(), int(polygons[i].size()), &at)) return;
            ++count;
            winding += areaOf(polygons[i]) > 0 ? 1 : -1;
        });
        return (winding != 0) == (count % 2 != 0);
    });
}
} // namespace

MSPPOLY UniteByWinding(MSPPOLY set) {
    std::vector<Polygon> polygons;
    set.any([&](Polygon polygon) {
        // A repeated closing point would make a side of zero length. Outlines with fewer than
        // three points left have no area and are skipped.
        while (polygon.size() > 2 && polygon.front() == polygon.back())
            polygon = polygon.first(polygon.size() - 1);
        if (polygon.size() > 2) polygons.push_back(polygon);
        return false;
    });
    constexpr size_t tooMany = 400'000; // more intersections would take too long
    const size_t meetings = countMeetings(polygons, tooMany);
    if (meetings >= tooMany || (meetings == 0 && coverTheSame(polygons))) return set;
    std::vector<Path> paths;
    for (const Polygon polygon : polygons) {
        Path& path = paths.emplace_back();
        path.reserve(polygon.size() + 1);
        for (const POINT point : polygon)
            path.add(point, nodeLine);
        // The path repeats its first point as the end, for which one more place was reserved.
        path.add(polygon[0], nodeEnd);
        path.closed = true;
    }
    MSPPOLY united;
    for (const Arrangement::Boundary& boundary : Arrangement(paths).boundaries({false, true})) {
        const std::vector<POINT>& points = boundary.path.points;
        united.points.insert(united.points.end(), points.begin(), points.end());
        united.counts.push_back(int32_t(points.size()));
    }
    return united;
}
