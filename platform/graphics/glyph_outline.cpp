#include "platform/graphics/glyph_outline.h"

#include "platform/graphics/curve.h"

#include FT_OUTLINE_H

std::vector<GlyphSegment> segmentsOf(GlyphShape shape) {
    std::vector<GlyphSegment> segments;
    if (shape.points.empty()) return segments;
    FT_Outline outline = shape.view();
    const auto add = [](void* to, GlyphSegment::Kind kind, std::initializer_list<const FT_Vector*> points) {
        GlyphSegment segment{kind, {}, {}};
        size_t i = 0;
        for (const FT_Vector* point : points) {
            segment.x[i] = double(point->x) / 64;
            segment.y[i++] = double(point->y) / 64;
        }
        static_cast<std::vector<GlyphSegment>*>(to)->push_back(segment);
        return 0;
    };
    static constexpr auto adder = add;
    FT_Outline_Funcs steps{};
    steps.move_to = [](const FT_Vector* to, void* out) { return adder(out, GlyphSegment::Move, {to}); };
    steps.line_to = [](const FT_Vector* to, void* out) { return adder(out, GlyphSegment::Line, {to}); };
    steps.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* out) {
        return adder(out, GlyphSegment::Quadratic, {control, to});
    };
    steps.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* out) {
        return adder(out, GlyphSegment::Cubic, {first, second, to});
    };
    FT_Outline_Decompose(&outline, &steps, &segments);
    return segments;
}

Contours flatContours(GlyphShape shape, double x, double y) {
    Contours contours;
    const auto fixed = [&](double px, double py) { return FixedPoint{toFixed(x + px), toFixed(y - py)}; };
    double lastX = 0, lastY = 0;
    for (const auto& [kind, sx, sy] : segmentsOf(std::move(shape))) {
        const int last = kind == GlyphSegment::Cubic ? 2 : kind == GlyphSegment::Quadratic ? 1 : 0;
        if (kind == GlyphSegment::Move) contours.push_back({{}, true});
        std::vector<FixedPoint>& points = contours.back().points;
        if (last == 0) {
            points.push_back(fixed(sx[0], sy[0]));
        } else {
            const bool cubic = last == 2;
            // A quadratic curve is the cubic one whose control points lie two thirds of the way to its own.
            const FixedPoint curve[] = {
                fixed(lastX, lastY),
                cubic ? fixed(sx[0], sy[0]) : fixed((lastX + 2 * sx[0]) / 3, (lastY + 2 * sy[0]) / 3),
                cubic ? fixed(sx[1], sy[1]) : fixed((sx[1] + 2 * sx[0]) / 3, (sy[1] + 2 * sy[0]) / 3),
                fixed(sx[last], sy[last])};
            const std::vector<FixedPoint> flat = flattenBeziers(curve);
            points.insert(points.end(), flat.begin() + 1, flat.end());
        }
        lastX = sx[last];
        lastY = sy[last];
    }
    return contours;
}
