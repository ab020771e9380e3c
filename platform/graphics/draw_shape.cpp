/*
 * Draws a complete outline with a pen and a brush given by value, so no handles are created.
 * DrawShape() first refuses contexts that it can't serve, then puts temporary objects into the
 * drawing state, draws once, and puts the old state back.
 */
#include "platform/graphics/draw_shape.h"

#include <algorithm>
#include <utility>

#include "platform/graphics/context.h"

namespace {
// Selects a temporary object without a copy; for devices that draw later, a copy.
template <typename Handle, typename Object>
class Lent {
public:
    // The uncounted pointer has an empty owner, so nothing is allocated or freed, but `object`
    // must outlive this Lent. A kept drawing may need the object after that, hence the copy.
    Lent(SelectedObject<Handle, const Object>& place, const Object& object, bool isKept)
        : place(place)
        , old(std::exchange(place,
                            {nullptr, isKept ? std::make_shared<const Object>(object)
                                             : std::shared_ptr<const Object>(std::shared_ptr<void>(), &object)})) {}
    ~Lent() { place = std::move(old); }
    Lent(const Lent&) = delete;
    Lent& operator=(const Lent&) = delete;

private:
    SelectedObject<Handle, const Object>& place;
    SelectedObject<Handle, const Object> old;
};

void move(Contour& contour, FixedPoint by) {
    const auto moved = [by](FixedPoint& point) { point = {point.x + by.x, point.y + by.y}; };
    std::ranges::for_each(contour.points, moved);
    for (Contour::Curve& curve : contour.curves)
        std::ranges::for_each(curve.controls, moved);
}
} // namespace

bool DrawShape(HDC dc, Contours outline, const ShapeLook& look) {
    const auto context = contexts().find(dc);
    if (!context || context->recorder() || context->path ||
        !(context->sink().pixels() || context->sink().keepsCurves()))
        return false;
    DrawState& state = context->state;
    if (!state.mapping.isPlain()) return false;
    // The outline bypasses the usual mapping, so the shift of the context's origin is applied to
    // points and control points by hand.
    const FixedPoint origin = state.mapping.toDevice({0, 0});
    if (origin != FixedPoint())
        for (Contour& contour : outline)
            move(contour, origin);
    const Pen pen = look.pen ? Pen{look.pen->style, look.pen->width, look.pen->color, look.pen->dashes} : Pen{PS_NULL};
    const Brush brush = {look.inside ? Brush::Solid : Brush::Null, look.inside.value_or(0)};
    const bool isKept = !context->sink().pixels();
    // Declared after `pen` and `brush`, so the old objects are back in place before these two are
    // destroyed.
    const Lent lentPen(state.pen, pen, isKept);
    const Lent lentBrush(state.brush, brush, isKept);
    // Lent doesn't cover the miter limit, so it is restored separately after drawing. Without a
    // pen it keeps its value.
    const float miterLimit = std::exchange(state.miterLimit, look.pen ? look.pen->miterLimit : state.miterLimit);
    const bool drawn =
        context->draw(Figure{std::move(outline), look.winding}, look.inside ? Paint::Both : Paint::Outline);
    state.miterLimit = miterLimit;
    return drawn;
}
