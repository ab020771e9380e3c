#include "drawing/render/import_clips.h"

#include <algorithm>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/path.h"
#include "platform/base/numbers.h"

namespace {
constexpr int farthest = 1 << 27; // sums and areas still fit

bool contains(const RECT& outer, const RECT& inner) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
           inner.bottom <= outer.bottom;
}
bool meet(const RECT& a, const RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// Its sign tells the direction.
double areaOf(const Path& path) {
    double area = 0;
    for (size_t i = 1; i < path.points.size(); ++i)
        area += double(path.points[i - 1].x) * path.points[i].y - double(path.points[i].x) * path.points[i - 1].y;
    return area;
}

bool mustBeJoined(const std::vector<Path>& paths) {
    if (paths.size() < 2 || !std::ranges::all_of(paths, &Path::closed)) return false;
    const bool isPositive = areaOf(paths[0]) > 0;
    if (!std::ranges::all_of(paths, [&](const Path& path) { return (areaOf(path) > 0) == isPositive; })) return false;
    std::vector<RECT> boxes;
    for (const Path& path : paths) {
        const RECT box = boxOf(*toOutline(path));
        if (std::ranges::any_of(boxes, [&](const RECT& other) { return meet(box, other); })) return true;
        boxes.push_back(box);
    }
    return false;
}

OutlineHolder joined(const std::vector<Path>& paths) {
    std::vector<OutlineHolder> parts;
    std::vector<tagMEGAPPLINE*> shapes;
    for (const Path& path : paths)
        shapes.push_back(parts.emplace_back(toOutline(path)).get());
    return OutlineHolder(MEGAPPLINE_Operator().CreateOutput(shapes.data(), int(shapes.size()), nullptr, 0, opUnite));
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

POINT ImportClips::place(DrawnPoint point) const {
    return {std::clamp(cutHalf(target.left + point.x * scale), -farthest, farthest),
            std::clamp(cutHalf(target.top + point.y * scale), -farthest, farthest)};
}

OutlineHolder ImportClips::outlineOf(const DrawnOutline& drawn, bool winding) const {
    std::vector<Path> paths;
    for (const DrawnContour& contour : drawn) {
        Path path;
        path.closed = contour.closed;
        POINT last = place(contour.start);
        for (const DrawnContour::Piece& piece : contour.pieces) {
            const POINT end = place(piece.end);
            if (piece.curved)
                path.addCurve(last, place(piece.first), place(piece.second));
            else if (end != last)
                path.add(last, nodeLine);
            last = end;
        }
        if (path.points.empty()) continue;
        path.add(last, nodeEnd);
        if (path.closed && last != path.points.front()) {
            path.flags.back() = nodeLine;
            path.add(path.points.front(), nodeEnd);
        }
        paths.push_back(std::move(path));
    }
    if (paths.empty()) return {};
    if (winding && mustBeJoined(paths))
        if (OutlineHolder one = joined(paths)) return one;
    return toOutline(paths);
}

const tagMEGAPPLINE* ImportClips::shapeOf(const std::shared_ptr<const DrawnClip>& clip) {
    OutlineHolder& shape = shapes[clip];
    if (!shape) shape = outlineOf(clip->outline, clip->winding);
    return shape.get();
}

OutlineHolder ImportClips::cut(OutlineHolder outline, const DrawnClips& clips) {
    for (const auto& clip : clips) {
        if (!outline) return outline;
        const tagMEGAPPLINE* shape = shapeOf(clip);
        if (!shape) return {};
        const RECT around = boxOf(*shape), own = boxOf(*outline);
        if (clip->box && contains(around, own)) continue;
        outline.reset(MegaPPLineBoolean(outline.get(), shape, opIntersect));
    }
    return outline;
}

bool ImportClips::showAll(const RECT& box, const DrawnClips& clips) {
    for (const auto& clip : clips) {
        const tagMEGAPPLINE* shape = shapeOf(clip);
        if (!shape || !contains(boxOf(*shape), box)) return false;
        if (clip->box) continue;
        const OutlineHolder rest(MegaPPLineBoolean(::outlineOf(box).get(), shape, opSubtract));
        if (rest && rest->count > 0) return false;
    }
    return true;
}
