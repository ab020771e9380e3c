/*
 * Turns whatever a context draws into outlines with colours and hands them to a callback. Figures,
 * boxes, filled rectangles and letters each become a HeardShape, and all of them end in tell(),
 * which adds the clip and drops shapes that would show nothing. Blocks of pixels are accepted but
 * not passed on. The context owns the sink, and the sink owns the listener, so both callbacks live
 * as long as the context does.
 */
#include "platform/graphics/shape_listener.h"

#include <cmath>
#include <tuple>

#include "platform/base/numbers.h"
#include "platform/graphics/context.h"
#include "platform/graphics/ellipse.h"
#include "platform/graphics/glyph_outline.h"
#include "platform/graphics/letter_run.h"
#include "platform/graphics/metafiles/layered_picture.h"
#include "platform/graphics/pen_line.h"

namespace {
class ListeningSink final : public Sink {
public:
    ListeningSink(SIZE pixels, ShapeListener listener)
        : size(pixels)
        , listener(std::move(listener)) {}

    DeviceInfo device() const override {
        DeviceInfo info;
        info.technology = DT_METAFILE;
        info.pixels = size;
        return info;
    }
    bool draw(const DrawState& state, const Figure& figure, Paint parts) override {
        HeardShape shape{figure.contours, figure.winding};
        if (has(parts, Paint::Inside)) shape.inside = colorOf(*state.brush.object);
        // The width and dashes come from helpers that take the whole state, while colour, style
        // and miter limit are passed on as they are stored. A null pen leaves `line` empty, as a
        // null brush leaves `inside` empty.
        if (has(parts, Paint::Outline) && state.pen->kind() != PS_NULL)
            shape.line = {state.pen->color, penWidth(state), state.pen->style, state.miterLimit, penDashes(state)};
        return tell(state, std::move(shape));
    }
    bool draw(const DrawState& state, const RoundBox& box, Paint parts) override {
        return draw(state, Figure{{contourOf(box)}}, parts);
    }
    bool fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable) override {
        // All rectangles go into one shape. Even-odd filling makes no holes here, because the
        // rectangles don't overlap.
        HeardShape shape{{}, false, colorOf(brush)};
        for (const RECT& r : rects) {
            const FixedPoint a = {toFixed(r.left), toFixed(r.top)}, b = {toFixed(r.right), toFixed(r.bottom)};
            shape.outline.push_back({{a, {b.x, a.y}, b, {a.x, b.y}}, true});
        }
        return tell(state, std::move(shape));
    }
    bool copy(const DrawState&, const BlockCopy&) override { return true; }
    bool blend(const DrawState&, const BlockCopy&) override { return true; }
    bool text(const DrawState& state, const TextRun& run) override {
        // The cast is unchecked: a run that isn't a LetterRun must never reach this sink.
        const auto& letters = static_cast<const LetterRun&>(run);
        // Letters are filled by the winding rule, so that they stay solid where neighbours overlap
        // in the common outline.
        HeardShape shape{{}, true, state.textColor};
        for (size_t i = 0; i < letters.line.places.size(); ++i) {
            const RealPoint at = letters.origin(i);
            constexpr double centre = 0.5; // from the corner of a pixel to its centre
            for (Contour& contour :
                 flatContours(letters.line.font->outline(*letters.line.places[i].letter), at.x - centre, at.y - centre))
                shape.outline.push_back(std::move(contour));
        }
        return tell(state, std::move(shape));
    }
    bool postScript(std::string_view text) override {
        if (listener.postScript) listener.postScript(text);
        // The result depends only on whether a callback is set; the callback itself can't report a
        // failure.
        return bool(listener.postScript);
    }

private:
    static std::optional<COLORREF> colorOf(const Brush& brush) {
        return brush.kind == Brush::Null ? std::nullopt : std::optional(brush.color);
    }
    bool tell(const DrawState& state, HeardShape&& shape) const {
        shape.clip = seen(state);
        // The clip must be set before this test, which reads it. A shape that is dropped still
        // counts as drawn, so callers see success even without a listener.
        if (listener.shape && !shape.outline.empty() && (shape.inside || shape.line) && !shape.clip.empty())
            listener.shape(std::move(shape));
        return true;
    }
    // Only the box of the clip is passed on, so a clip of another form is reduced to its bounds.
    // Without a clip it is the whole page.
    RECT seen(const DrawState& state) const { return state.clip ? state.clip->box() : RECT{0, 0, size.cx, size.cy}; }

    const SIZE size;
    const ShapeListener listener;
};
} // namespace

HDC CreateListeningDC(SIZE pixels, ShapeListener listener) {
    return contexts().add(std::make_shared<Context>(std::make_unique<ListeningSink>(pixels, std::move(listener))));
}

bool PassPostScript(HDC dc, std::string_view text) {
    const auto context = contexts().find(dc);
    // An unknown handle gives false, just like a device without PostScript.
    return context && context->sink().postScript(text);
}
