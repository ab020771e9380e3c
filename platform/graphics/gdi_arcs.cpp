/*
 * Draws arcs, pies and chords, which differ only in how the ends of the same curve are joined. The
 * three public functions pack their arguments into an ArcCall; drawArc() records the call in
 * logical units, gets the curve from pieceOf() in device coordinates and passes the finished
 * contour to the context.
 */
#include <numbers>

#include "platform/geometry/plane.h"
#include "platform/graphics/context.h"
#include "platform/graphics/ellipse.h"

namespace {

struct ArcCall {
    RECT rect;
    POINT first, last;
};

// The arc runs counter-clockwise on the device, from the ray through the first point to the ray through the last one.
// Equal rays give the whole ellipse.
std::vector<FixedPoint> pieceOf(const Mapping& mapping, const ArcCall& arc) {
    POINT a = mapping.toPixel({arc.rect.left, arc.rect.top}), b = mapping.toPixel({arc.rect.right, arc.rect.bottom});
    RECT box = boxBetween(a, b);
    if (box.empty()) return {};
    // Right and bottom edge are left out, so a box 101 pixels wide has radius 50. The minimum of
    // 0.5 prevents a division by zero for a width of 1.
    double radiusX = std::max(0.5, (box.width() - 1) / 2.0), radiusY = std::max(0.5, (box.height() - 1) / 2.0);
    auto angleOf = [&](POINT logical) {
        POINT point = mapping.toPixel(logical);
        double x = point.x - (box.left + (box.width() - 1) / 2.0), y = point.y - (box.top + (box.height() - 1) / 2.0);
        // Dividing by the radii turns the ray's direction into the ellipse's own parameter. The
        // minus makes angles grow counter-clockwise, as y points down.
        return std::atan2(-y / radiusY, x / radiusX);
    };
    double first = angleOf(arc.first), last = angleOf(arc.last);
    // From pi / 2 to 0, the end becomes 2 * pi: three quarters of the ellipse.
    if (last <= first) last += 2 * std::numbers::pi;
    return arcPoints(box, first, last);
}

bool drawArc(HDC dc, DrawCall call, const ArcCall& arc) {
    auto context = contexts().find(dc);
    if (!context) return false;
    const RECT& r = arc.rect;
    context->record(call, {r.left, r.top, r.right, r.bottom, arc.first.x, arc.first.y, arc.last.x, arc.last.y});
    Contour contour{pieceOf(context->state.mapping, arc)};
    if (contour.points.empty()) return true;
    if (call == DrawCall::Arc) return context->draw(Figure{{std::move(contour)}}, Paint::Outline);
    contour.closed = true;
    if (call == DrawCall::Pie) {
        FixedPoint a = context->state.mapping.toDevice({r.left, r.top}),
                   b = context->state.mapping.toDevice({r.right, r.bottom});
        // The same centre as in pieceOf(): edges at 0 and 101 pixels give 50. The 64-bit
        // parameters keep the sum from overflowing.
        const auto middle = [](int64_t from, int64_t to) { return int((from + to - fixedOne) / 2); };
        contour.points.push_back({middle(a.x, b.x), middle(a.y, b.y)});
    }
    return context->draw(Figure{{std::move(contour)}}, Paint::Both);
}

} // namespace

bool Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    return drawArc(dc, DrawCall::Arc, {{left, top, right, bottom}, {x1, y1}, {x2, y2}});
}
bool Pie(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    return drawArc(dc, DrawCall::Pie, {{left, top, right, bottom}, {x1, y1}, {x2, y2}});
}
bool Chord(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    return drawArc(dc, DrawCall::Chord, {{left, top, right, bottom}, {x1, y1}, {x2, y2}});
}
