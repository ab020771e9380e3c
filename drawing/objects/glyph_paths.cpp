#include "drawing/objects/glyph_paths.h"

#include "drawing/geometry/conversions.h"
#include "platform/geometry/plane.h"

#include <span>

namespace {
RECT around(std::span<const Path> paths) {
    RECT box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Path& path : paths)
        for (const POINT point : path.points)
            box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
                   std::max(box.bottom, point.y)};
    return box;
}
} // namespace

void GlyphPaths::add(const Outline& glyph, const Place& place) { put(pathsOf(glyph, place, EmptyLines::Kept)); }

void GlyphPaths::addBox(double left, double top, double right, double bottom, const Place& place) {
    add(outlineOf(RealBox{{left, top}, {right, bottom}}), place);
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
