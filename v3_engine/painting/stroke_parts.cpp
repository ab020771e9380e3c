/*
 * Splits a path into polylines for a solid pen and areas to be filled, so that dashes and line
 * ends are plain geometry. strokeParts() first places the line ends, which may shorten a copy of
 * the path, and then cuts what is left into dashes. Lengths are in document units and grow with
 * the pen's width. Dashes are created only within the visible box, but the pattern is counted on
 * outside of it, so its phase doesn't depend on the view.
 */
#include "v3_engine/painting/stroke_parts.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "drawing/geometry/reach.h"
#include "platform/base/numbers.h"
#include "v3_engine/geometry/line_ends.h"
#include "v3_engine/geometry/node_path.h"
#include "v3_engine/geometry/polylines.h"

namespace {
// Lengths of dashes and gaps in halves of the pen's width; the first is a dash.
using Pattern = std::vector<int>;
// Dashes and gaps alternate, so each pattern needs an even count: {4, 4} is a dash of two pen
// widths and a gap of two.
const Pattern patterns[] = {{4, 4}, {6, 6}, {8, 8, 4, 8}, {8, 6, 4, 6, 4, 8}};

// Styles count from 1; any other number gives an empty pattern, which means a solid line.
Pattern patternOf(int32_t style) {
    return style >= 1 && style <= int32_t(std::size(patterns)) ? patterns[style - 1] : Pattern();
}

// The part of the segment from a to b that is in the box, as fractions; both are 0 if none is.
std::pair<double, double> partInside(const RealBox& box, POINT a, POINT b) {
    // Each axis narrows the range in turn. From x = 0 to 100 with a box from 20 to 60, 0.2 to 0.6
    // remains.
    double enter = 0, leave = 1;
    const auto limit = [&](double start, double way, double low, double high) {
        // Parallel to this pair of sides there is nothing to divide by: the segment is either
        // wholly between them or wholly outside.
        if (way == 0) {
            if (start < low || start > high) leave = 0;
            return;
        }
        const double first = (low - start) / way, second = (high - start) / way;
        enter = std::max(enter, std::min(first, second));
        leave = std::min(leave, std::max(first, second));
    };
    limit(a.x, double(b.x) - a.x, box.lower.x, box.upper.x);
    limit(a.y, double(b.y) - a.y, box.lower.y, box.upper.y);
    return enter < leave ? std::pair(enter, leave) : std::pair(0.0, 0.0);
}

// Outside of the visible box no dashes are created, but their lengths are counted.
std::vector<std::vector<POINT>> dashes(std::span<const POINT> path, const Pattern& pattern, int32_t width, double pixel,
                                       const RealBox& visible) {
    constexpr size_t mostDashes = 100'000; // limit for damaged files; a line with more dashes is drawn solid
    const double unit = std::max(width / 2.0, pixel);
    const int halfInPixels = cut(width / pixel) / 2;
    std::vector<double> lengths;
    for (size_t part = 0; part < pattern.size(); ++part) {
        // With a width of 300 and pixels of 100, the unit is 150 and half the width cuts to 1
        // pixel: {4, 4} becomes dashes of 600 and gaps of 1200.
        const bool isWideGap = part % 2 == 1 && halfInPixels == 1; // twice as wide, since thin lines would look solid
        lengths.push_back(std::max(pattern[part] * unit * (isWideGap ? 2 : 1), 1.0));
    }
    const double round = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    std::vector<std::vector<POINT>> found;
    // `part` and `left`, the current piece of the pattern and what remains of it, live on across
    // segments, so dashes continue round corners.
    size_t part = 0;
    double left = lengths[0];
    const auto next = [&] {
        part = (part + 1) % lengths.size();
        left = lengths[part];
    };
    // Advances the pattern without adding dashes and starts a new one at `to`. Whole rounds are
    // dropped first, as they end in the same state; so a long invisible stretch costs little.
    const auto skip = [&](double distance, POINT to) {
        for (distance = std::fmod(distance, round); distance > left; next())
            distance -= left;
        left -= distance;
        if (found.back().size() < 2) found.pop_back(); // the last dash was not visible
        found.push_back({to});
    };
    found.push_back({path.front()});
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const POINT a = path[i], b = path[i + 1];
        // This is 0 for equal neighbours, but then pointAt() isn't reached, so nothing is divided
        // by it.
        const double whole = std::hypot(double(b.x) - a.x, double(b.y) - a.y);
        const auto pointAt = [&](double at) {
            return POINT{roundHalfAway(a.x + (double(b.x) - a.x) * at / whole),
                         roundHalfAway(a.y + (double(b.y) - a.y) * at / whole)};
        };
        const auto [enter, leave] = partInside(visible, a, b);
        double at = enter * whole;
        const double end = leave * whole;
        if (at > 0) skip(at, pointAt(at));
        // With dashes and gaps of 600, a segment of 2000 ends a dash at 600, starts one at 1200
        // and ends it at 1800. The last 200 are in a gap, of which 400 remain for the next
        // segment.
        for (; end - at > left; next()) {
            at += left;
            if (part % 2 == 0)
                found.back().push_back(pointAt(at));
            else
                found.push_back({pointAt(at)});
            if (found.size() > mostDashes) return {{path.begin(), path.end()}};
        }
        left -= end - at;
        // A dash that goes on takes the corner itself as a point, or the place where it leaves the
        // box.
        if (part % 2 == 0 && leave > 0) found.back().push_back(leave < 1 ? pointAt(end) : b);
        if (leave < 1) skip(whole - end, b);
    }
    // Single points remain where a dash was started but never drawn, for example in a gap.
    std::erase_if(found, [](const auto& dash) { return dash.size() < 2; });
    return found;
}

// Shortens the line if necessary, and returns the outline of the shape at its end; empty if there is none.
std::vector<POINT> placeLineEnd(std::vector<POINT>& line, PathEnd which, int32_t code, int32_t width) {
    const LineEnd* const shape = findLineEnd(code);
    const POINT end = which == PathEnd::start ? line.front() : line.back();
    // The direction comes from the nearest point that differs from the end, so repeated points do
    // no harm. If all are equal there is no direction, and the length below would be 0.
    const auto isOther = [end](POINT point) { return point != end; };
    POINT inner = end;
    if (which == PathEnd::start) {
        if (const auto found = std::ranges::find_if(line, isOther); found != line.end()) inner = *found;
    } else if (const auto found = std::find_if(line.rbegin(), line.rend(), isOther); found != line.rend()) {
        inner = *found;
    }
    if (!shape || inner == end) return {};

    const double size = lineEndSize(width);
    const double length = std::hypot(double(end.x) - inner.x, double(end.y) - inner.y);
    const double x = (double(end.x) - inner.x) / length, y = (double(end.y) - inner.y) / length;
    // Turns the shape along the line: `out` goes on beyond the end, `aside` at right angles. For a
    // line to the right with size 100 and no inset, out 2 and aside 1 give an offset of 200, -100.
    auto place = [&](EndPoint at) {
        const double out = (at.out - shape->inset) * size, aside = at.aside * size;
        return POINT{roundHalfAway(end.x + out * x + aside * y), roundHalfAway(end.y + out * y - aside * x)};
    };
    // `end` is a copy, so shortening the line doesn't move the shape.
    if (shape->inset > 0)
        line = shortened(line, {roundHalfAway(shape->inset * size * x), roundHalfAway(shape->inset * size * y)}, which);
    if (shape->circle > 0) {
        // For circles, the first point of the outline is the centre.
        const POINT center = place(shape->outline[0]);
        const double radius = cutHalf(shape->circle * size);
        const RECT box = withinReach(
            RECT{cut(center.x - radius), cut(center.y - radius), cut(center.x + radius), cut(center.y + radius)});
        return flattened(ellipsePath(frameOf(box)).nodes);
    }
    std::vector<POINT> outline;
    for (const EndPoint at : shape->outline)
        outline.push_back(place(at));
    outline.push_back(outline.front());
    return outline;
}
} // namespace

V3StrokeParts strokeParts(std::span<const POINT> path, const CV3Pen& pen, double pixel, const RealBox& visible) {
    V3StrokeParts parts;
    if (path.size() < 2) return parts;
    std::vector<POINT> line(path.begin(), path.end());
    // Two equal points count as open here, but placeLineEnd() finds no direction in them and adds
    // nothing.
    if (path.front() != path.back() || path.size() < 3) {
        parts.areas.push_back(placeLineEnd(line, PathEnd::start, pen.startArrow, pen.width));
        // Works on the line that the first call may have shortened; the order of the areas is
        // start, then end.
        parts.areas.push_back(placeLineEnd(line, PathEnd::end, pen.endArrow, pen.width));
        std::erase_if(parts.areas, [](const auto& area) { return area.empty(); });
    }
    if (const Pattern pattern = patternOf(pen.style); !pattern.empty())
        parts.lines = dashes(line, pattern, pen.width, pixel, visible);
    else
        parts.lines.push_back(std::move(line));
    return parts;
}
