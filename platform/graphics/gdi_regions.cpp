/*
 * Creates and combines regions, which are sets of pixels held as rectangles, and applies them to a
 * context as its clip. Regions behind handles are changed in place, while a clip is replaced by a
 * new object each time. A missing clip means that nothing is cut off, and it is treated as one
 * huge rectangle when something must be combined with it. Clip regions are in device pixels, but
 * the rectangle functions and FillRgn take logical coordinates and map them first.
 */
#include "platform/geometry/plane.h"
#include "platform/graphics/context.h"
#include "platform/graphics/scan.h"

namespace {

int kindOf(const Region& region) {
    size_t count = region.rects().size();
    return count == 0 ? NULLREGION : count == 1 ? SIMPLEREGION : COMPLEXREGION;
}

HRGN addRegion(Region region) { return regions().add(std::make_shared<Region>(std::move(region))); }

void combine(Region& target, const Region& other, int mode) {
    switch (mode) {
    case RGN_AND: target &= other; break;
    case RGN_OR: target |= other; break;
    case RGN_XOR: target ^= other; break;
    case RGN_DIFF: target -= other; break;
    // Callers have checked the range of the mode or pass a fixed one, so only RGN_COPY gets here.
    default: target = other;
    }
}

// All pixels that a context can have, for combining a region with "no clip".
Region everything() { return Region(RECT{-farthestPixel, -farthestPixel, farthestPixel, farthestPixel}); }

int combineClip(Context& context, const Region& region, int mode) {
    // Works on a copy, so the old clip object stays unchanged for anyone who still shares it.
    // Without a clip, RGN_DIFF has to cut from something, hence everything().
    auto clip = std::make_shared<Region>(context.state.clip ? *context.state.clip : everything());
    combine(*clip, region, mode);
    // Must be read before the move below, which leaves `clip` empty.
    int kind = kindOf(*clip);
    context.setClip(std::move(clip));
    return kind;
}

Region deviceRect(const Context& context, int left, int top, int right, int bottom) {
    // A mapping can flip an axis, so the mapped corners may have changed sides; boxBetween gets
    // them as two plain points.
    POINT a = context.state.mapping.toPixel({left, top}), b = context.state.mapping.toPixel({right, bottom});
    return Region(boxBetween(a, b));
}

int clipBox(HDC dc, const RECT& box, int mode, DrawCall call) {
    auto context = contexts().find(dc);
    if (!context) return ERRORREGION;
    const int kind = combineClip(*context, deviceRect(*context, box.left, box.top, box.right, box.bottom), mode);
    // Records the logical box, not the mapped one, so that playback can apply its own mapping.
    context->record(call, {box.left, box.top, box.right, box.bottom});
    return kind;
}

} // namespace

int clipToPath(Context& context, const Region& path, int mode) {
    if (mode < RGN_AND || mode > RGN_COPY) return ERRORREGION;
    const int kind = combineClip(context, path, mode);
    context.record(DrawCall::SelectClipPath, {mode});
    return kind;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return addRegion(Region(inOrder({left, top, right, bottom})));
}

HRGN CreatePolygonRgn(std::span<const POINT> points, int fillMode) {
    int count = int(points.size());
    // A polygon is the case of one figure that uses all points, and the checks are left to the
    // general function.
    return CreatePolyPolygonRgn(points, {&count, 1}, fillMode);
}

HRGN CreatePolyPolygonRgn(std::span<const POINT> points, std::span<const int> counts, int fillMode) {
    if (fillMode != ALTERNATE && fillMode != WINDING) return nullptr;
    Contours contours;
    // Inside out at first, so that the points shrink or stretch it to fit. They lie on whole
    // pixels, so the largest coordinates serve as the right and bottom edges without the extra 1
    // that takeRegion adds for fractions.
    RECT box{farthestPixel, farthestPixel, -farthestPixel, -farthestPixel};
    size_t at = 0;
    for (int count : counts) {
        if (count < 2 || size_t(count) > points.size() - at) return nullptr;
        Contour contour{{}, true};
        for (POINT point : points.subspan(at, size_t(count))) {
            // No mapping is applied: these points are already in the region's own units.
            contour.points.push_back({toFixed(point.x), toFixed(point.y)});
            box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
                   std::max(box.bottom, point.y)};
        }
        contours.push_back(std::move(contour));
        at += size_t(count);
    }
    if (contours.empty()) return nullptr;
    return addRegion(Region(scanContours(contours, fillMode == WINDING ? FillRule::Winding : FillRule::EvenOdd, box)));
}

int CombineRgn(HRGN target, HRGN first, HRGN second, int mode) {
    auto result = regions().find(target), a = regions().find(first);
    // RGN_COPY ignores the second handle, which may therefore be null or unknown.
    auto b = mode == RGN_COPY ? a : regions().find(second);
    if (!result || !a || !b || mode < RGN_AND || mode > RGN_COPY) return ERRORREGION;
    // The target may also be one of the sources, so the result is built apart and stored last.
    // With RGN_DIFF and the target as second source, its old content is what gets subtracted.
    Region combined = *a;
    if (mode != RGN_COPY) combine(combined, *b, mode);
    *result = std::move(combined);
    return kindOf(*result);
}

int GetRgnBox(HRGN handle, RECT* box) {
    auto region = regions().find(handle);
    if (!region || !box) return ERRORREGION;
    *box = region->box();
    return kindOf(*region);
}

bool PtInRegion(HRGN handle, int x, int y) {
    auto region = regions().find(handle);
    return region && region->contains(x, y);
}

bool RectInRegion(HRGN handle, const RECT& rect) {
    auto region = regions().find(handle);
    return region && region->touches(rect);
}

bool EqualRgn(HRGN first, HRGN second) {
    auto a = regions().find(first), b = regions().find(second);
    return a && b && *a == *b;
}

std::vector<RECT> GetRgnRects(HRGN handle) {
    auto region = regions().find(handle);
    // An unknown handle gives the same empty list as an empty region.
    if (!region) return {};
    auto rects = region->rects();
    return {rects.begin(), rects.end()};
}

bool FillRgn(HDC dc, HRGN handle, HBRUSH brush) {
    auto context = contexts().find(dc);
    auto region = regions().find(handle);
    auto object = brushes().find(brush);
    if (!context || !region || !object) return false;
    // The recorder gets the rectangles before mapping, like other recorded coordinates.
    if (auto* recorder = context->recorder()) recorder->fill(region->rects(), *object);
    std::vector<RECT> rects;
    for (const RECT& rect : region->rects()) {
        Region mapped = deviceRect(*context, rect.left, rect.top, rect.right, rect.bottom);
        // Small rectangles can vanish in the mapping: at ten logical units per pixel, one from 1
        // to 4 starts and ends at pixel 0.
        if (!mapped.empty()) rects.push_back(mapped.box());
    }
    return context->sink().fill(context->state, rects, *object, tableOf(context->state.rop2));
}

int SelectClipRgn(HDC dc, HRGN handle) {
    // ExtSelectClipRgn calls back only with a null handle, which doesn't get past this line again,
    // so the two can't recurse endlessly.
    if (handle) return ExtSelectClipRgn(dc, handle, RGN_COPY);
    auto context = contexts().find(dc);
    if (!context) return ERRORREGION;
    context->setClip(nullptr);
    context->record(DrawCall::RemoveClip, {});
    return SIMPLEREGION;
}

int GetClipRgn(HDC dc, HRGN handle) {
    auto context = contexts().find(dc);
    auto region = regions().find(handle);
    if (!context || !region) return -1;
    // Returns 0 for no clip and leaves the caller's region as it was; -1 means failure and 1 that
    // the clip was copied.
    if (!context->state.clip) return 0;
    *region = *context->state.clip;
    return 1;
}

int GetClipBox(HDC dc, RECT* box) {
    auto context = contexts().find(dc);
    if (!context || !box) return ERRORREGION;
    Region visible = context->sink().visibleArea();
    if (context->state.clip) visible &= *context->state.clip;
    RECT pixels = visible.box();
    // The box goes back to logical coordinates, but the result describes the region in pixels.
    POINT a = context->state.mapping.toLogical({pixels.left, pixels.top});
    POINT b = context->state.mapping.toLogical({pixels.right, pixels.bottom});
    *box = boxBetween(a, b);
    return kindOf(visible);
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    return clipBox(dc, {left, top, right, bottom}, RGN_AND, DrawCall::IntersectClipRect);
}

int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    return clipBox(dc, {left, top, right, bottom}, RGN_DIFF, DrawCall::ExcludeClipRect);
}

int OffsetClipRgn(HDC dc, int x, int y) {
    auto context = contexts().find(dc);
    if (!context) return ERRORREGION;
    if (!context->state.clip) return SIMPLEREGION;
    const Mapping& mapping = context->state.mapping;
    // Mapping the zero point as well cancels the origins, leaving a pure distance. With 2 pixels
    // per unit and an origin at pixel 10, moving by 5 gives 20 - 10 = 10 pixels.
    const POINT start = mapping.toPixel({0, 0}), end = mapping.toPixel({x, y});
    auto clip = std::make_shared<Region>(*context->state.clip);
    clip->offset(end.x - start.x, end.y - start.y);
    const int kind = kindOf(*clip);
    context->setClip(std::move(clip));
    context->record(DrawCall::OffsetClipRgn, {x, y});
    return kind;
}

int ExtSelectClipRgn(HDC dc, HRGN handle, int mode) {
    auto region = regions().find(handle);
    // An unknown handle that isn't null is an error even with RGN_COPY, so a stale handle doesn't
    // remove the clip.
    if (!region) return mode == RGN_COPY && !handle ? SelectClipRgn(dc, nullptr) : ERRORREGION;
    auto context = contexts().find(dc);
    if (!context || mode < RGN_AND || mode > RGN_COPY) return ERRORREGION;
    const int kind = combineClip(*context, *region, mode);
    // Recorded as rectangles, since the handle may be changed or deleted before playback.
    if (auto* recorder = context->recorder()) recorder->selectClip(region->rects(), mode);
    return kind;
}

bool RectVisible(HDC dc, const RECT& rect) {
    auto context = contexts().find(dc);
    if (!context) return false;
    Region visible = deviceRect(*context, rect.left, rect.top, rect.right, rect.bottom);
    visible &= context->sink().visibleArea();
    if (context->state.clip) visible &= *context->state.clip;
    // True if at least one pixel is left, so a rectangle that maps to no pixels is never visible.
    return !visible.empty();
}
