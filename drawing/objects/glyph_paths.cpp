/*
 * Turns letters, boxes and bands into at most two outlines in document units. A letter first has
 * its overlapping contours united, with results cached for the whole process, and is then
 * converted to paths by the caller's mapping; boxes and bands skip the first step. Every shape
 * ends in put(), which chooses a layer by comparing bounds, and take() makes an outline of each
 * layer in use.
 */
#include "drawing/objects/glyph_paths.h"

#include "drawing/geometry/arrangement.h"
#include "drawing/geometry/conversions.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

#include <array>
#include <map>
#include <mutex>

namespace {
// Returns an empty outline if no contours overlap.
Outline united(const Outline& glyph) {
    constexpr double steps = 16'384; // across the letter: more than can be seen
    const RealBox box = glyph.controlBounds();
    // A letter 8192 units across gets steps of 0.5. The lower limit of 1.0 keeps the step above
    // zero when the bounds are a single point.
    const double step = std::max({box.upper.x - box.lower.x, box.upper.y - box.lower.y, 1.0}) / steps;
    const std::vector<Path> contours = pathsOf(
        glyph,
        [&](const RealPoint& p) {
            return POINT{roundHalfAway((p.x - box.lower.x) / step), roundHalfAway((p.y - box.lower.y) / step)};
        },
        EmptyLines::Dropped);
    const auto boundaries = Arrangement(contours).boundaries({false, true});
    // As many boundaries as contours, each of them whole, means that nothing was cut or joined.
    // The caller then keeps the glyph's exact points instead of rounded ones.
    Outline result;
    if (boundaries.size() == contours.size() && std::ranges::all_of(boundaries, &Arrangement::Boundary::whole))
        return result;
    for (const Arrangement::Boundary& boundary : boundaries) {
        const Path& path = boundary.path;
        const auto at = [&](int i) {
            const POINT p = path.points[size_t(i)];
            return RealPoint{box.lower.x + p.x * step, box.lower.y + p.y * step};
        };
        result.moveTo(at(0));
        // i is the point where a segment starts. A line uses the next point, a curve the next
        // three, and a length of zero ends the path.
        for (int i = 0, next = 0; (next = segmentLength(path.line(), i)) > 0; i += next)
            if (next == 1)
                result.lineTo(at(i + 1));
            else
                result.curveTo(at(i + 1), at(i + 2), at(i + 3));
        result.close();
    }
    return result;
}

RECT around(std::span<const Path> paths) {
    // Starts inside out, so that the first point sets all four sides.
    RECT box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Path& path : paths)
        for (const POINT point : path.points)
            box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
                   std::max(box.bottom, point.y)};
    return box;
}
} // namespace

Outline wholeLetter(const Outline& glyph) {
    if (glyph.isEmpty()) return glyph;
    static std::mutex lock;
    // The points of known letters relative to the first one, in the steps of font coordinates, and their united
    // contours.
    static auto* known = new std::map<std::vector<int>, Outline>;
    constexpr size_t most = 10'000;
    // Needs at least one point, hence the check for empty glyphs above.
    const RealPoint start = glyph.points[0];
    std::vector<int> points;
    for (const RealPoint& point : glyph.points)
        for (const double offset : {point.x - start.x, point.y - start.y})
            points.push_back(roundHalfAway(offset * 64));
    const std::lock_guard guard(lock);
    // Clearing must come before the insertion, as it would invalidate the iterator to the new
    // entry.
    if (known->size() >= most) known->clear();
    const auto [letter, isNew] = known->try_emplace(std::move(points));
    // Stored relative to the first point, so that one entry serves the letter at every position.
    // An empty result is kept too and saves examining the letter again.
    if (isNew) letter->second.add(united(glyph), {1, 0, 0, 1, -start.x, -start.y});
    if (letter->second.isEmpty()) return glyph;
    Outline whole;
    whole.add(letter->second, {1, 0, 0, 1, start.x, start.y});
    return whole;
}

void GlyphPaths::add(const Outline& glyph, const Place& place) {
    put(pathsOf(wholeLetter(glyph), place, EmptyLines::Kept));
}

void GlyphPaths::addBox(double left, double top, double right, double bottom, const Place& place) {
    addBand(std::array{left, right}, top, bottom, place);
}

void GlyphPaths::addBand(std::span<const double> x, double top, double bottom, const Place& place) {
    std::vector<RealPoint> corners;
    for (const double each : x)
        corners.push_back({each, top});
    // The lower side runs backwards to make a closed ring: x = 0, 5, 10 gives 0, 5, 10 at the top
    // and 10, 5, 0 at the bottom.
    for (size_t i = x.size(); i-- > 0;)
        corners.push_back({x[i], bottom});
    Outline band;
    band.addPolygon(corners);
    put(pathsOf(band, place, EmptyLines::Kept));
}

void GlyphPaths::put(std::vector<Path> paths) {
    if (paths.empty()) return;
    const RECT box = around(paths);
    // A shape that meets the latest one in the first layer goes to the second. In a row where only
    // neighbours overlap, the layers alternate: first, second, first.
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
