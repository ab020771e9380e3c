/*
 * Turns glyph shapes into outlines by letting FreeType walk their points and call back for each
 * segment. The flat variant builds on the curved one, then flips, moves and flattens it.
 */
#include "platform/graphics/glyph_outline.h"

#include "platform/graphics/curve.h"

#include FT_OUTLINE_H

Outline outlineOf(GlyphShape shape) {
    Outline outline;
    if (shape.points.empty()) return outline;
    static constexpr auto in = [](void* out) -> Outline& { return *static_cast<Outline*>(out); };
    // Coordinates are in 1/64 pixel: 96 becomes 1.5.
    static constexpr auto at = [](const FT_Vector* point) {
        return RealPoint{double(point->x) / 64, double(point->y) / 64};
    };
    FT_Outline_Funcs steps{};
    // A new contour closes the one before it, and close() after the walk ends the last. Each
    // callback returns 0, as another value would stop the walk.
    steps.move_to = [](const FT_Vector* to, void* out) { return in(out).close(), in(out).moveTo(at(to)), 0; };
    steps.line_to = [](const FT_Vector* to, void* out) { return in(out).lineTo(at(to)), 0; };
    steps.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* out) {
        return in(out).quadraticTo(at(control), at(to)), 0;
    };
    steps.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* out) {
        return in(out).curveTo(at(first), at(second), at(to)), 0;
    };
    FT_Outline view = shape.view();
    FT_Outline_Decompose(&view, &steps, &outline);
    outline.close();
    return outline;
}

Contours flatContours(GlyphShape shape, double x, double y) {
    Outline placed;
    // Flips the y axis: with y = 20, a point 5 above the baseline lands at 15.
    placed.add(outlineOf(std::move(shape)), {1, 0, 0, -1, x, y});
    return flattened(placed);
}
