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

// Enlarges a clip by an invisible amount, which is more than the error of flattened curves.
OutlineHolder widened(const tagMEGAPPLINE& outline) {
    constexpr double least = 10, part = 1.0 / 1000; // in micrometres, and relative to the size
    OutlineHolder wider(CopyMegaPPLine(&outline));
    const RECT box = boxOf(outline);
    const double x = (double(box.left) + box.right) / 2, y = (double(box.top) + box.bottom) / 2;
    const auto factor = [](LONG size) { return 1 + part + 2 * least / std::max<LONG>(size, 1); };
    const double acrossFactor = factor(box.width()), downFactor = factor(box.height());
    for (tagMEGAPLINE& line : *wider)
        for (POINT& point : std::span(line.points, size_t(line.count)))
            point = {cutHalf(x + (point.x - x) * acrossFactor), cutHalf(y + (point.y - y) * downFactor)};
    return wider;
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

POINT ImportClips::place(RealPoint point) const {
    return {std::clamp(cutHalf(target.left + point.x * scale), -farthest, farthest),
            std::clamp(cutHalf(target.top + point.y * scale), -farthest, farthest)};
}

OutlineHolder fullAreaOf(const tagMEGAPPLINE& outline) {
    MSPPOLY before;
    MegaPPLineToMSPPOLY(&outline).any([&](std::span<const POINT> polygon) {
        const size_t start = before.points.size(); // without repeated points, which would count as intersections
        std::ranges::unique_copy(polygon, std::back_inserter(before.points));
        before.counts.push_back(int32_t(before.points.size() - start));
        return false;
    });
    const MSPPOLY full = UniteByWinding(before);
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
        if (clip->box && holds(around, own)) continue;
        outline.reset(MegaPPLineBoolean(outline.get(), shape, opIntersect));
    }
    return outline;
}

bool ImportClips::showAll(const RECT& box, const DrawnClips& clips) {
    for (const auto& clip : clips) {
        const tagMEGAPPLINE* shape = shapeOf(clip, Area);
        if (!shape || !holds(boxOf(*shape), box)) return false;
        if (clip->box) continue;
        const OutlineHolder rest(MegaPPLineBoolean(::outlineOf(box).get(), shape, opSubtract));
        if (rest && rest->count > 0) return false;
    }
    return true;
}
