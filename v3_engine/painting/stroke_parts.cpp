#include "v3_engine/painting/stroke_parts.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "v3_engine/geometry/node_path.h"
#include "v3_engine/geometry/polylines.h"

namespace {
// Lengths in halves of the pen's width, with a dash first.
using Pattern = std::vector<int>;
const Pattern patterns[] = {{4, 4}, {6, 6}, {8, 8, 4, 8}, {8, 6, 4, 6, 4, 8}};

Pattern patternOf(int32_t style) {
    return style >= 1 && style <= int32_t(std::size(patterns)) ? patterns[style - 1] : Pattern();
}

std::vector<std::vector<POINT>> dashes(std::span<const POINT> path, const Pattern& pattern, int32_t width,
                                       double pixel) {
    const double unit = std::max(width / 2.0, pixel);
    const int halfInPixels = int(width / pixel) / 2;
    auto length = [&](size_t part) {
        const bool isWideGap = part % 2 == 1 && halfInPixels == 1; // else thin lines would look solid
        return std::max(pattern[part] * unit * (isWideGap ? 2 : 1), 1.0);
    };
    std::vector<std::vector<POINT>> found;
    size_t part = 0;
    double left = length(part);
    found.push_back({path.front()});
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const POINT a = path[i], b = path[i + 1];
        const double whole = std::hypot(double(b.x) - a.x, double(b.y) - a.y);
        double at = 0;
        for (; whole - at > left; left = length(part)) {
            at += left;
            const POINT turn = {roundHalfAway(a.x + (double(b.x) - a.x) * at / whole),
                                roundHalfAway(a.y + (double(b.y) - a.y) * at / whole)};
            if (part % 2 == 0)
                found.back().push_back(turn);
            else
                found.push_back({turn});
            part = (part + 1) % pattern.size();
        }
        left -= whole - at;
        if (part % 2 == 0) found.back().push_back(b);
    }
    std::erase_if(found, [](const auto& dash) { return dash.size() < 2; });
    return found;
}

// Places along the line, outwards, and beside it.
struct EndPoint {
    double out, aside;
};
struct LineEnd {
    int32_t code;
    double inset; // the line ends so much earlier
    std::vector<EndPoint> outline;
    double circle = 0; // its radius, in place of an outline; it stands around the first point
};
// All in sizes of the end.
const LineEnd lineEnds[] = {
    {1, 0, {{0, 0}}, 2},
    {101, 1, {{-1, 0}}, 2},
    {2, 0, {{0.1, 2}, {0.1, -2}, {-1, -2}, {-1, 2}}},
    {102, 0, {{0, 2}, {0, -2}, {1.1, -2}, {1.1, 2}}},
    {3, 0, {{-2, 0}, {2, 2}, {4, 2}, {2, 0}, {4, -2}, {2, -2}}},
    {103, 2, {{2, 0}, {-2, 2}, {-4, 2}, {-2, 0}, {-4, -2}, {-2, -2}}},
    {4, 0, {{2, -2}, {-2, 0}, {2, 2}}},
    {104, 2, {{-2, -2}, {2, 0}, {-2, 2}}},
    {5, 0, {{2, -2}, {0, 0}, {2, 2}, {-2, 0}}},
    {105, 2, {{-2, -2}, {0, 0}, {-2, 2}, {2, 0}}},
    {6, 0, {{-2.1213, -1.4142}, {-2.1213, 1.4142}, {2.1213, 1.4142}, {2.1213, -1.4142}}},
    {106, 0, {{-2.1213, -1.4142}, {-2.1213, 1.4142}, {2.1213, 1.4142}, {2.1213, -1.4142}}},
};

// Shortens the line and gives the outline of what stands at its end; empty for none.
std::vector<POINT> placeLineEnd(std::vector<POINT>& line, PathEnd which, int32_t code, int32_t width) {
    constexpr int32_t atLeast = 635; // wider than the pen
    const auto* shape = std::ranges::find(lineEnds, code, &LineEnd::code);
    const POINT end = which == PathEnd::start ? line.front() : line.back();
    const auto isOther = [end](POINT point) { return point != end; };
    POINT inner = end;
    if (which == PathEnd::start) {
        if (const auto found = std::ranges::find_if(line, isOther); found != line.end()) inner = *found;
    } else if (const auto found = std::find_if(line.rbegin(), line.rend(), isOther); found != line.rend()) {
        inner = *found;
    }
    if (shape == std::end(lineEnds) || inner == end) return {};

    const double size = double(width) + atLeast;
    const double length = std::hypot(double(end.x) - inner.x, double(end.y) - inner.y);
    const double x = (double(end.x) - inner.x) / length, y = (double(end.y) - inner.y) / length;
    auto place = [&](EndPoint at) {
        const double out = (at.out - shape->inset) * size, aside = at.aside * size;
        return POINT{roundHalfAway(end.x + out * x + aside * y), roundHalfAway(end.y + out * y - aside * x)};
    };
    if (shape->inset > 0)
        line = shortened(line, {roundHalfAway(shape->inset * size * x), roundHalfAway(shape->inset * size * y)}, which);
    if (shape->circle > 0) {
        const POINT center = place(shape->outline[0]);
        const int radius = cutHalf(shape->circle * size);
        const LONG left = center.x - radius, right = center.x + radius;
        const LONG top = center.y - radius, bottom = center.y + radius;
        return flattened(ellipsePath({{{left, top}, {right, top}, {right, bottom}, {left, bottom}}}).nodes);
    }
    std::vector<POINT> outline;
    for (const EndPoint at : shape->outline)
        outline.push_back(place(at));
    outline.push_back(outline.front());
    return outline;
}
} // namespace

V3StrokeParts strokeParts(std::span<const POINT> path, const CV3Pen& pen, double pixel) {
    V3StrokeParts parts;
    if (path.size() < 2) return parts;
    std::vector<POINT> line(path.begin(), path.end());
    if (path.front() != path.back() || path.size() < 3) {
        parts.areas.push_back(placeLineEnd(line, PathEnd::start, pen.startArrow, pen.width));
        parts.areas.push_back(placeLineEnd(line, PathEnd::end, pen.endArrow, pen.width));
        std::erase_if(parts.areas, [](const auto& area) { return area.empty(); });
    }
    if (const Pattern pattern = patternOf(pen.style); !pattern.empty())
        parts.lines = dashes(line, pattern, pen.width, pixel);
    else
        parts.lines.push_back(std::move(line));
    return parts;
}
