/*
 * Turns clips into outlines in target coordinates, cuts other outlines with them, and tests
 * whether they leave a box whole. Both cut and showAll get their shapes from shapeOf, which keeps
 * them in a shared store by clip and kind. The exact shape comes first, with its winding areas
 * united, and the widened kind is derived from it. An empty holder stands for an outline with
 * nothing in it, so a clip without a shape hides everything.
 */
#include "drawing/render/import_clips.h"

#include <algorithm>
#include <iterator>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/unite_polygons.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
constexpr int farthest = 1 << 27; // limit that avoids overflows in sums and areas

// Moves each edge away from the inside of the ring, or towards it, by an invisible amount, which is more than the error
// of flattened curves.
Path withMovedEdges(const Ring& ring, bool outwards) {
    // The smaller side counts, so that thin rings move little: a ring of 20000 by 40000 moves by
    // 10 + 20000 / 2000 = 20.
    constexpr double least = 10, part = 1.0 / 2000; // in micrometres, and relative to the size
    const double by = least + part * std::min(ring.box.width(), ring.box.height());
    const std::vector<POINT>& points = ring.points;
    const size_t count = points.size();
    const auto way = [&](size_t from, size_t to) {
        return RealPoint{double(points[to].x) - points[from].x, double(points[to].y) - points[from].y};
    };
    // Sums a fan of triangles around the first point. This gives twice the signed area, but only
    // the sign is used, to find which side of the edges is outside for either direction of the
    // ring.
    double area = 0;
    for (size_t i = 1; i + 1 < count; ++i)
        area += cross(way(0, i), way(0, i + 1));
    const double side = (area > 0) == outwards ? by : -by;
    Path moved = ring;
    for (size_t i = 0; i < count; ++i) {
        // A closed ring can repeat its first point at the end. Skipping equal points gives both
        // copies the same neighbours, so they move alike and the ring stays closed. If all points
        // are equal, the search stops at i and the lower limit of 1 avoids a division by zero.
        const auto direction = [&](size_t step) { // to the nearest corner that lies elsewhere
            size_t other = (i + step) % count;
            while (other != i && points[other] == points[i])
                other = (other + step) % count;
            const RealPoint to = way(i, other);
            return to * (1 / std::max(length(to), 1.0));
        };
        const RealPoint before = -direction(count - 1), after = direction(1), sum = before + after;
        // In the square (0,0), (100,0), (100,100), (0,100), the corner (100,0) has the directions
        // (1,0) and (0,1), so it moves outwards to (100 + by, -by). The limit 0.1 keeps a corner
        // within about 4.5 times by.
        const double scale = side / std::max(1 + dot(before, after), 0.1); // sharp corners don't move far
        moved.points[i] = {cutHalf(points[i].x + sum.y * scale), cutHalf(points[i].y - sum.x * scale)};
    }
    return moved;
}

// Enlarges a clip, and makes its holes smaller.
OutlineHolder widened(const tagMEGAPPLINE& outline) {
    std::vector<Path> paths;
    for (const Region& region : StructureMegaPPLine(outline).regions) {
        paths.push_back(withMovedEdges(region.outer, true));
        for (const Ring& hole : region.holes)
            paths.push_back(withMovedEdges(hole, false));
    }
    return toOutline(paths);
}
} // namespace

RECT boxOf(const tagMEGAPPLINE& outline) {
    RECT box;
    GetMPPLineBoundRect(&outline, &box, 0);
    return box;
}

OutlineHolder outlineOf(const RECT& box) {
    Path around;
    around.closed = true;
    for (const POINT corner :
         {POINT{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}})
        around.add(corner, nodeLine);
    around.add(around.points.front(), nodeEnd);
    return toOutline(around);
}

// With target.left 1000 and scale 2, x = 300 becomes 1600. Points beyond the limit land on it.
POINT ImportClips::place(RealPoint point) const {
    return {std::clamp(cutHalf(target.left + point.x * scale), -farthest, farthest),
            std::clamp(cutHalf(target.top + point.y * scale), -farthest, farthest)};
}

// Returns an empty holder if uniting changes nothing, so that the caller keeps its own outline
// instead of one rebuilt from straight lines.
OutlineHolder fullAreaOf(const tagMEGAPPLINE& outline) {
    MSPPOLY before;
    MegaPPLineToMSPPOLY(&outline).any([&](std::span<const POINT> polygon) {
        const size_t start = before.points.size(); // without repeated points, which would count as intersections
        std::ranges::unique_copy(polygon, std::back_inserter(before.points));
        before.counts.push_back(int32_t(before.points.size() - start));
        // False makes any() go on to the next polygon.
        return false;
    });
    const MSPPOLY full = UniteByWinding(before);
    // Compares with the points after repeats were dropped, so dropping them doesn't count as a
    // change by itself.
    if (full.points == before.points && full.counts == before.counts) return {};
    std::vector<Path> paths;
    full.any([&](std::span<const POINT> polygon) {
        Path& path = paths.emplace_back();
        path.closed = true;
        for (const POINT point : polygon)
            path.add(point, nodeLine);
        if (path.points.back() != path.points.front()) path.add(path.points.front(), nodeLine);
        path.flags.back() = nodeEnd;
        return false;
    });
    return toOutline(paths);
}

OutlineHolder ImportClips::outlineOf(const Outline& drawn) const {
    const auto paths = pathsOf(
        drawn, [this](const RealPoint& point) { return place(point); }, EmptyLines::Dropped);
    return paths.empty() ? OutlineHolder() : toOutline(paths);
}

// The reference into shapes is held while the nested call may add the Area entry, so the container
// must keep references valid on insertion. An empty result isn't told apart from a missing one,
// and is worked out again on the next call.
const tagMEGAPPLINE* ImportClips::shapeOf(const Clip& clip, Kind kind) {
    OutlineHolder& shape = shapes[{clip, kind}];
    if (shape) return shape.get();
    if (kind == Area) {
        shape = outlineOf(clip->outline);
        if (shape && clip->winding)
            if (OutlineHolder full = fullAreaOf(*shape)) shape = std::move(full);
    } else if (const tagMEGAPPLINE* exact = shapeOf(clip, Area)) {
        shape = widened(*exact);
    }
    return shape.get();
}

OutlineHolder ImportClips::cut(OutlineHolder outline, const DrawnClips& clips, Kind kind) {
    for (const auto& clip : clips) {
        if (!outline) return outline;
        const tagMEGAPPLINE* shape = shapeOf(clip, kind);
        if (!shape) return {};
        const RECT around = boxOf(*shape), own = boxOf(*outline);
        // Only for a rectangular clip does its box prove that nothing is cut off; this saves the
        // intersection.
        if (clip->box && holds(around, own)) continue;
        outline.reset(MegaPPLineBoolean(outline.get(), shape, opIntersect));
    }
    return outline;
}

// True if each clip covers the whole box, and also if there are no clips.
bool ImportClips::showAll(const RECT& box, const DrawnClips& clips) {
    for (const auto& clip : clips) {
        const tagMEGAPPLINE* shape = shapeOf(clip, Area);
        if (!shape || !holds(boxOf(*shape), box)) return false;
        if (clip->box) continue;
        // A round clip can have the same bounds as the box and still cut its corners, so whatever
        // remains of the box outside the clip decides. The :: is needed because the member
        // outlineOf hides the free function.
        const OutlineHolder rest(MegaPPLineBoolean(::outlineOf(box).get(), shape, opSubtract));
        if (rest && rest->count > 0) return false;
    }
    return true;
}
