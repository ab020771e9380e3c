/*
 * Writes the outlines of a page as text, either as pen plotter commands or as a DXF drawing. Both
 * writers call eachLine(), which paints the page through listen() on a context that reports shapes
 * instead of showing them. It turns their contours into lines in document units, with y growing
 * upwards, and thins them out with removeNeedless(). The writers then only convert the units and
 * format the points.
 */
#include "drawing/render/vector_writers.h"

#include <algorithm>

#include <fmt/format.h>

#include "drawing/geometry/flatten.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/shape_listener.h"

namespace {
constexpr double unitsPerInch = 25400;

// Paints the page on a device context that reports its shapes. unitsPerPixel is the resolution of this context.
constexpr double unitsPerPixel = 10;
void listen(VectorPage& page, ShapeListener listener) {
    const auto length = [](double from, double to) {
        // The edges may be in either order, so the distance counts. A page 210,000 units wide
        // becomes 21,000 pixels, and an empty one still gets one pixel.
        return std::max(cutHalf(std::abs(to - from) / unitsPerPixel), 1);
    };
    const SIZE size = {length(page.source.left, page.source.right), length(page.source.top, page.source.bottom)};
    const HDC dc = CreateListeningDC(size, std::move(listener));
    PagePlace place;
    place.zoom = 1 / unitsPerPixel;
    // The smaller edges are the upper left corner, even if the source is given the other way
    // round.
    place.documentOrigin = {std::min(page.source.left, page.source.right),
                            std::min(page.source.top, page.source.bottom)};
    paintPage(page.pass, dc, place, {0, 0, size.cx, size.cy});
    DeleteDC(dc);
}

double pixels(int32_t fixed) { return double(fixed) / fixedOne; }

struct VectorLine {
    std::vector<RealPoint> points; // the first point of a closed line isn't repeated
    bool isClosed;
};

double distanceFromSegment(const RealPoint& point, const RealPoint& a, const RealPoint& b) {
    const RealPoint way = b - a;
    // A segment without length has no direction, and dividing by its square would be a division by
    // zero. The clamp makes points beyond an end measure to that end.
    const double part = a == b ? 0 : std::clamp(dot(point - a, way) / dot(way, way), 0.0, 1.0);
    return distance(point, between(a, b, part));
}

// Removes points that hardly bend the line, as flattened curves have hundreds of them. Keeps both ends.
void removeNeedless(std::vector<RealPoint>& points) {
    constexpr double tolerance = 20; // 0.02 mm
    std::vector<bool> needed(points.size());
    needed.front() = needed.back() = true;
    // Parts that are still to be checked. A part is split at the point farthest from its straight
    // line until no point is farther away than the tolerance. The list replaces recursion, so long
    // curves don't need a deep stack. There must be at least one point.
    std::vector<std::pair<size_t, size_t>> parts = {{0, points.size() - 1}};
    while (!parts.empty()) {
        const auto [first, last] = parts.back();
        parts.pop_back();
        const RealPoint a = points[first], b = points[last];
        double farthest = a == b ? 0 : tolerance; // small closed lines don't become points
        size_t corner = first;
        for (size_t i = first + 1; i < last; ++i)
            if (const double away = distanceFromSegment(points[i], a, b); away > farthest) {
                farthest = away;
                corner = i;
            }
        // Nothing in this part is far enough from the straight line, so the points between its
        // ends go.
        if (corner == first) continue;
        needed[corner] = true;
        parts.push_back({first, corner});
        parts.push_back({corner, last});
    }
    // Moves the kept points to the front in their order.
    size_t count = 0;
    for (size_t i = 0; i < points.size(); ++i)
        if (needed[i]) points[count++] = points[i];
    points.resize(count);
}

// Calls `write` with the lines of all shapes, in document units from the lower left corner.
template <typename Write>
void eachLine(VectorPage& page, Write write) {
    page.pass.state = DrawDevice();
    page.pass.state.quality = DrawDevice::onlyOutlines;
    // The context counts y from the top, the lines from the bottom: on a page 1000 units high,
    // pixel row 30 is at 1000 - 300 = 700.
    const double height = std::abs(double(page.source.bottom) - page.source.top);
    listen(
        page, {.shape = [&](HeardShape&& shape) {
            for (const Contour& contour : shape.outline) {
                VectorLine line{{}, contour.closed};
                for (const FixedPoint point : contour.points)
                    line.points.push_back({pixels(point.x) * unitsPerPixel, height - pixels(point.y) * unitsPerPixel});
                if (line.points.size() < 2) continue;
                // A contour that returns to its start counts as closed even if it isn't marked.
                // Three points can only go there and back, so they stay an open line.
                line.isClosed |= line.points.size() > 3 && line.points.front() == line.points.back();
                // The first point is repeated for removeNeedless(), so that it also checks the
                // closing side. Afterwards it is taken away again, as VectorLine requires.
                if (line.isClosed && line.points.front() != line.points.back()) line.points.push_back(line.points[0]);
                removeNeedless(line.points);
                if (line.isClosed) line.points.pop_back();
                if (line.points.size() > 1) write(line);
            }
        }});
}
} // namespace

std::string toPlotter(VectorPage page) {
    // 25400 / 1016 = 25 units, so a point at 1000 units is at step 40.
    constexpr double unitsPerStep = unitsPerInch / 1016;
    std::string out = "IN;SP1;\n";
    eachLine(page, [&](const VectorLine& line) {
        std::vector<POINT> steps;
        for (const RealPoint point : line.points)
            steps.push_back({cutHalf(point.x / unitsPerStep), cutHalf(point.y / unitsPerStep)});
        if (line.isClosed) steps.push_back(steps.front());
        // Removes repeated points: flattened curves contain points that are less than a step apart.
        steps.erase(std::ranges::unique(steps).begin(), steps.end());
        // The pen goes to the first point lifted and to the others lowered: a short line becomes
        // PU0,0;PD40,0;PU; in the output.
        const char* command = "PU";
        for (const POINT step : steps) {
            out += fmt::format("{}{},{};", command, step.x, step.y);
            command = "PD";
        }
        if (steps.size() == 1) out += "PD;"; // a single point
        out += "PU;\n";
    });
    return out + "SP0;\n";
}

std::string toExchange(VectorPage page) {
    // 1000 units. The format consists of pairs of lines, a group code and its value, so a line
    // break too many or too few would shift everything after it.
    constexpr double unitsPerMillimetre = unitsPerInch / 25.4;
    std::string out = "0\nSECTION\n2\nENTITIES\n";
    eachLine(page, [&](const VectorLine& line) {
        // The value after 70 is 1 for a closed line, which tells the reader to draw the last side,
        // so the first point isn't repeated.
        out += fmt::format("0\nPOLYLINE\n8\n0\n66\n1\n70\n{}\n", int(line.isClosed));
        for (const RealPoint point : line.points)
            out += fmt::format("0\nVERTEX\n8\n0\n10\n{:.4f}\n20\n{:.4f}\n", point.x / unitsPerMillimetre,
                               point.y / unitsPerMillimetre);
        out += "0\nSEQEND\n8\n0\n";
    });
    return out + "0\nENDSEC\n0\nEOF\n";
}
