/*
 * Draws boxes, ellipses, frames and single pixels on a device context and fills areas found by
 * flood. The functions take handles and logical coordinates, and fail if the handle has no
 * context. Drawing calls reach the recorder in logical units first; only then are corners
 * converted to device pixels and passed on to be drawn. FrameRect is built on FillRect and
 * DrawFocusRect on PatBlt, so each side of a frame is recorded as a fill of its own.
 */
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/context.h"
#include "platform/graphics/flood_fill.h"

namespace {

// The rectangle in device pixels, with ordered corners.
RECT deviceBox(const Context& context, const RECT& rect) {
    POINT a = context.state.mapping.toPixel({rect.left, rect.top});
    POINT b = context.state.mapping.toPixel({rect.right, rect.bottom});
    return boxBetween(a, b);
}

// An empty box counts as success, since there is nothing to draw, and the sink isn't called for
// it.
bool fillRect(Context& context, const RECT& rect, const Brush& brush, BinaryTable table) {
    RECT box = deviceBox(context, rect);
    return box.empty() || context.sink().fill(context.state, {&box, 1}, brush, table);
}

// The corner is limited to the size of the box, so one function serves three shapes: {0, 0} gives
// square corners, and {INT32_MAX, INT32_MAX} on a box of 40 by 20 becomes {40, 20}, which makes an
// ellipse.
bool drawBox(Context& context, const RECT& rect, SIZE corner) {
    RECT box = deviceBox(context, rect);
    if (box.empty()) return true;
    return context.draw(
        RoundBox{box, {std::min(std::abs(corner.cx), box.width()), std::min(std::abs(corner.cy), box.height())}},
        Paint::Both);
}

// For a sink without a lock the guard is empty, so callers needn't tell the two cases apart.
std::unique_lock<std::recursive_mutex> lockOf(Context& context) {
    std::recursive_mutex* lock = context.sink().lock();
    return lock ? std::unique_lock(*lock) : std::unique_lock<std::recursive_mutex>();
}

// The sides of a frame that is one unit wide, without overlaps.
std::array<RECT, 4> sidesOf(const RECT& rect) {
    // Top and bottom take the full width, left and right only the rows between them: {0, 0, 10, 5}
    // gives {0, 0, 10, 1}, {0, 4, 10, 5}, {0, 1, 1, 4} and {9, 1, 10, 4}. If the frame is only one
    // unit high, the last three are empty or inverted, so callers must test each side.
    return {{{rect.left, rect.top, rect.right, std::min(rect.top + 1, rect.bottom)},
             {rect.left, std::max(rect.top + 1, rect.bottom - 1), rect.right, rect.bottom},
             {rect.left, rect.top + 1, std::min(rect.left + 1, rect.right), rect.bottom - 1},
             {std::max(rect.left + 1, rect.right - 1), rect.top + 1, rect.right, rect.bottom - 1}}};
}

} // namespace

bool Rectangle(HDC dc, int left, int top, int right, int bottom) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->record(DrawCall::Rectangle, {left, top, right, bottom});
    return drawBox(*context, {left, top, right, bottom}, {});
}

bool RoundRect(HDC dc, int left, int top, int right, int bottom, int width, int height) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->record(DrawCall::RoundRect, {left, top, right, bottom, width, height});
    const Mapping& mapping = context->state.mapping;
    // drawBox converts only the rectangle, so the corner has to be scaled to pixels here.
    return drawBox(*context, {left, top, right, bottom},
                   {cutHalf(std::fabs(width * mapping.scaleX())), cutHalf(std::fabs(height * mapping.scaleY()))});
}

bool Ellipse(HDC dc, int left, int top, int right, int bottom) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->record(DrawCall::Ellipse, {left, top, right, bottom});
    return drawBox(*context, {left, top, right, bottom}, {INT32_MAX, INT32_MAX});
}

bool FillRect(HDC dc, const RECT& rect, HBRUSH brush) {
    auto context = contexts().find(dc);
    auto object = brushes().find(brush);
    if (!context || !object) return false;
    if (auto* recorder = context->recorder()) recorder->fill(rect, *object, PATCOPY);
    return fillRect(*context, rect, *object, tableOf(R2_COPYPEN));
}

bool FillSolidRect(HDC dc, const RECT& rect, COLORREF color) {
    auto context = contexts().find(dc);
    if (!context) return false;
    Brush brush{Brush::Solid, color};
    if (auto* recorder = context->recorder()) recorder->fill(rect, brush, PATCOPY);
    return fillRect(*context, rect, brush, tableOf(R2_COPYPEN));
}

bool FrameRect(HDC dc, const RECT& rect, HBRUSH brush) {
    if (rect.empty()) return false;
    // Sides are one logical unit wide, so their width in pixels depends on the mapping.
    for (const RECT& side : sidesOf(rect))
        if (!side.empty() && !FillRect(dc, side, brush)) return false;
    return true;
}

bool InvertRect(HDC dc, const RECT& rect) {
    auto context = contexts().find(dc);
    if (!context) return false;
    // R2_NOT gives the same result for each pen colour, so a default brush will do.
    const Brush any;
    if (auto* recorder = context->recorder()) recorder->fill(rect, any, DSTINVERT);
    return fillRect(*context, rect, any, tableOf(R2_NOT));
}

// The pattern is aligned to the context's origin, so that a second call inverts the same dots.
bool DrawFocusRect(HDC dc, const RECT& rect) {
    // Made once, at the first call, and kept for later ones. PATINVERT inverts pixels under the
    // white dots and leaves those under the black ones.
    static const HBRUSH dots = [] {
        Pixels pattern = createPixels({8, 8, 32, true});
        for (int y = 0; y < 8; ++y)
            for (int x = 0; x < 8; ++x)
                viewOf(*pattern).setPixel(x, y, (x + y) % 2 ? 0 : 0xFFFFFF);
        HBITMAP bitmap = bitmapFromPixels(pattern);
        HBRUSH brush = CreatePatternBrush(bitmap);
        DeleteObject(bitmap);
        return brush;
    }();
    HBRUSH old = SelectObject(dc, dots);
    POINT origin;
    if (!old || !SetBrushOrgEx(dc, 0, 0, &origin)) return false;
    bool done = true;
    // The sides mustn't overlap here: a pixel inverted twice would be back at its old colour.
    for (const RECT& side : sidesOf(rect))
        done = done && (side.empty() || PatBlt(dc, side.left, side.top, side.width(), side.height(), PATINVERT));
    SetBrushOrgEx(dc, origin.x, origin.y);
    SelectObject(dc, old);
    return done;
}

bool PatBlt(HDC dc, int x, int y, int width, int height, DWORD rop) {
    auto context = contexts().find(dc);
    if (!context || readsSource(tableOf(rop))) return false;
    // Adds in 64 bits and clamps, so a huge width ends at INT32_MAX instead of overflowing. A
    // negative width is fine, as deviceBox orders the corners: x = 10 and width = -4 cover 6 to 10
    // before mapping.
    auto sum = [](int a, int b) { return int(std::clamp<int64_t>(int64_t(a) + b, INT32_MIN, INT32_MAX)); };
    RECT rect{x, y, sum(x, width), sum(y, height)};
    if (auto* recorder = context->recorder()) recorder->fill(rect, *context->state.brush.object, rop);
    const Brush any;
    // The selected brush matters only if the operation reads the pattern.
    const Brush& brush = readsPattern(tableOf(rop)) ? *context->state.brush.object : any;
    return fillRect(*context, rect, brush, withoutSource(tableOf(rop)));
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    auto context = contexts().find(dc);
    if (!context) return CLR_INVALID;
    context->record(DrawCall::SetPixel, {x, y, int(color)});
    POINT at = context->state.mapping.toPixel({x, y});
    // A clipped pixel is reported as CLR_INVALID, though the call has been recorded.
    if (context->state.clip && !context->state.clip->contains(at.x, at.y)) return CLR_INVALID;
    RECT pixel{at.x, at.y, at.x + 1, at.y + 1};
    if (!context->sink().fill(context->state, {&pixel, 1}, Brush{Brush::Solid, color}, tableOf(R2_COPYPEN)))
        return CLR_INVALID;
    const Bitmap* pixels = context->sink().pixels();
    if (!pixels) return color;
    // Returns the colour that the bitmap can really hold, which may differ from the one asked for,
    // by converting it to a pixel and back.
    return pixels->bounds.contains(at) ? pixels->color(pixels->pixelFor(color)) : CLR_INVALID;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    auto context = contexts().find(dc);
    const Bitmap* pixels = context ? context->sink().pixels() : nullptr;
    if (!pixels) return CLR_INVALID;
    POINT at = context->state.mapping.toPixel({x, y});
    if (!pixels->bounds.contains(at) || (context->state.clip && !context->state.clip->contains(at.x, at.y)))
        return CLR_INVALID;
    // Taken only once the point is known to be inside the bitmap and the clip region.
    auto guard = lockOf(*context);
    return pixels->color(pixels->pixel(at.x, at.y));
}

bool ExtFloodFill(HDC dc, int x, int y, COLORREF color, bool surface) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->record(DrawCall::FloodFill, {x, y, int(color), surface});
    const Bitmap* pixels = context->sink().pixels();
    // Without pixels there is nothing to search; the call succeeds only if a recorder has taken
    // it.
    if (!pixels) return context->recorder() != nullptr;
    Region visible = context->sink().visibleArea();
    if (context->state.clip) visible &= *context->state.clip;
    Runs area;
    {
        // The whole area is collected before anything is painted, so the fill can't disturb the
        // search.
        auto guard = lockOf(*context);
        area = floodArea(*pixels, visible, context->state.mapping.toPixel({x, y}), color, surface);
    }
    if (area.empty()) return false;
    Region region(area);
    // `color` only steers the search; the area is painted with the selected brush.
    return context->sink().fill(context->state, region.rects(), *context->state.brush.object, tableOf(R2_COPYPEN));
}
