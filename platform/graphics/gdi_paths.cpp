/*
 * Builds a path and then fills it, strokes it or turns it into a clip. BeginPath opens a path, the
 * line functions add contours to it, and EndPath marks it as finished without drawing anything.
 * Only a finished path can be used, and using it removes it from the context, so each path serves
 * once. AbortPath drops a path in either condition.
 */
#include "platform/graphics/context.h"
#include "platform/graphics/scan.h"

namespace {

// Each function that uses the finished path also clears it.
std::optional<Contours> takePath(Context& context) {
    // An open path is refused but stays in place, so the caller can go on adding to it.
    if (!context.path || context.path->open) return std::nullopt;
    Contours contours = std::move(context.path->contours);
    context.path.reset();
    // A contour with a single point, such as one left by a bare MoveToEx, has no line to draw.
    std::erase_if(contours, [](const Contour& contour) { return contour.points.size() < 2; });
    return contours;
}

bool drawPath(HDC dc, DrawCall call, Paint parts) {
    auto context = contexts().find(dc);
    auto contours = context ? takePath(*context) : std::nullopt;
    if (!contours) return false;
    context->record(call, {});
    // Filling needs closed contours, and closing them also makes a combined outline run along the
    // closing edges. StrokePath leaves open contours open.
    if (has(parts, Paint::Inside))
        for (Contour& contour : *contours)
            contour.closed = true;
    // A finished path without lines counts as success, with nothing to draw.
    if (contours->empty()) return true;
    return context->draw(Figure{std::move(*contours), context->state.fillMode == WINDING}, parts);
}

std::optional<Region> takeRegion(Context& context) {
    auto contours = takePath(context);
    if (!contours) return std::nullopt;
    // Starts inside out, so that the first point sets all four edges. Coordinates have 64 steps
    // per pixel, and the shift rounds down for negative ones too: 130 lies in pixel 2 and gives
    // edges 2 and 3, while -1 lies in pixel -1.
    RECT box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Contour& contour : *contours)
        for (FixedPoint point : contour.points)
            box = {std::min(box.left, point.x >> 6), std::min(box.top, point.y >> 6),
                   std::max(box.right, (point.x >> 6) + 1), std::max(box.bottom, (point.y >> 6) + 1)};
    // Damaged drawings contain clips with millions of rows outside of any surface, all of which would be stored. Rows
    // near the origin are kept, since the clip may be moved.
    constexpr int near = 1 << 15;
    const RECT seen = context.sink().visibleArea().box();
    // If the visible area spans 0 to 800, columns from -32768 to 33568 are kept.
    box = {std::max(box.left, seen.left - near), std::max(box.top, seen.top - near),
           std::min(box.right, seen.right + near), std::min(box.bottom, seen.bottom + near)};
    FillRule rule = context.state.fillMode == WINDING ? FillRule::Winding : FillRule::EvenOdd;
    Region region(scanContours(*contours, rule, box));
    // The contours are moved away here, so this must follow the scan that reads them.
    if (context.sink().keepsCurves()) region.setShape(std::move(*contours), rule == FillRule::Winding);
    return region;
}

} // namespace

bool BeginPath(HDC dc) {
    auto context = contexts().find(dc);
    if (!context) return false;
    // Replaces an earlier path, whether open or finished. The current position isn't added yet;
    // drawOn does that with the first line.
    context->path.emplace();
    context->record(DrawCall::BeginPath, {});
    return true;
}

bool CloseFigure(HDC dc) {
    auto context = contexts().find(dc);
    if (!context || !context->makesPath()) return false;
    auto& contours = context->path->contours;
    // Only sets the flag, which makes drawOn begin a new contour for the next line. The current
    // position stays where it is.
    if (!contours.empty()) contours.back().closed = true;
    context->record(DrawCall::CloseFigure, {});
    return true;
}

bool EndPath(HDC dc) {
    auto context = contexts().find(dc);
    if (!context || !context->makesPath()) return false;
    context->path->open = false;
    context->record(DrawCall::EndPath, {});
    return true;
}

bool AbortPath(HDC dc) {
    auto context = contexts().find(dc);
    if (!context) return false;
    context->path.reset();
    context->record(DrawCall::AbortPath, {});
    return true;
}

bool FillPath(HDC dc) { return drawPath(dc, DrawCall::FillPath, Paint::Inside); }
bool StrokePath(HDC dc) { return drawPath(dc, DrawCall::StrokePath, Paint::Outline); }
bool StrokeAndFillPath(HDC dc) { return drawPath(dc, DrawCall::StrokeAndFillPath, Paint::Both); }

bool SelectClipPath(HDC dc, int mode) {
    auto context = contexts().find(dc);
    // takeRegion uses up the path before clipToPath checks the mode.
    auto region = context ? takeRegion(*context) : std::nullopt;
    return region && clipToPath(*context, *region, mode) != ERRORREGION;
}
