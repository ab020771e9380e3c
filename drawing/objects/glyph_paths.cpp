#include "drawing/objects/glyph_paths.h"

#include "platform/base/plane.h"

#include <span>

namespace {
struct Spot {
    double x = 0, y = 0;
};
Spot between(Spot a, Spot b, double part) { return {a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part}; }

void close(std::vector<Path>& paths) {
    if (paths.empty() || paths.back().closed) return;
    Path& path = paths.back();
    path.closed = true;
    if (path.points.empty())
        paths.pop_back();
    else
        path.add(path.points.front(), nodeEnd); // where the contour ends as well
}

RECT around(std::span<const Path> paths) {
    RECT box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Path& path : paths)
        for (const POINT point : path.points)
            box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
                   std::max(box.bottom, point.y)};
    return box;
}
} // namespace

void GlyphPaths::add(const GlyphContours& glyph, const Place& place) {
    std::vector<Path> paths;
    Spot last;
    auto at = [&](Spot spot) { return place(spot.x, spot.y); };
    for (const GlyphSegment& segment : glyph) {
        const Spot first = {segment.x[0], segment.y[0]}, second = {segment.x[1], segment.y[1]};
        switch (segment.kind) {
        case GlyphSegment::Move:
            close(paths);
            paths.emplace_back();
            last = first;
            break;
        case GlyphSegment::Line:
            paths.back().add(at(last), nodeLine);
            last = first;
            break;
        case GlyphSegment::Quadratic: // the cubic curve whose control points lie two thirds of the way to its own
            paths.back().addCurve(at(last), at(between(last, first, 2.0 / 3)), at(between(second, first, 2.0 / 3)));
            last = second;
            break;
        case GlyphSegment::Cubic:
            paths.back().addCurve(at(last), at(first), at(second));
            last = {segment.x[2], segment.y[2]};
            break;
        }
    }
    close(paths);
    put(std::move(paths));
}

void GlyphPaths::addBox(double left, double top, double right, double bottom, const Place& place) {
    Path box;
    for (const Spot corner : {Spot{left, top}, Spot{right, top}, Spot{right, bottom}, Spot{left, bottom}})
        box.add(place(corner.x, corner.y), nodeLine);
    std::vector<Path> paths = {box};
    close(paths);
    put(std::move(paths));
}

void GlyphPaths::put(std::vector<Path> paths) {
    if (paths.empty()) return;
    const RECT box = around(paths);
    Layer& layer = layers[meet(box, layers[0].last)];
    layer.last = box;
    std::ranges::move(paths, std::back_inserter(layer.paths));
}

std::vector<OutlineHolder> GlyphPaths::take() {
    std::vector<OutlineHolder> outlines;
    for (Layer& layer : layers)
        if (!layer.paths.empty()) outlines.push_back(toOutline(layer.paths));
    return outlines;
}
