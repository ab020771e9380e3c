/*
 * Creates region and brush handles that the caller must delete, and paints regions by inverting or
 * framing them. Painting goes through FillRgn with a temporary raster mode or a temporary region,
 * both undone before returning.
 */
#include "platform/graphics/metafiles/metafile_regions.h"

#include <algorithm>
#include <cstdlib>

#include "platform/geometry/plane.h"
#include "platform/graphics/context.h"

HRGN createRegionOf(std::span<const RECT> rects) { return regions().add(std::make_shared<Region>(rects)); }

HBRUSH createNullBrush() { return brushes().add(std::make_shared<const Brush>(Brush{Brush::Null})); }

HRGN toDeviceRegion(HDC dc, HRGN region) {
    std::vector<RECT> rects = GetRgnRects(region);
    for (RECT& rect : rects) {
        POINT corners[] = {{rect.left, rect.top}, {rect.right, rect.bottom}};
        LPtoDP(dc, corners);
        const auto [a, b] = corners;
        // The mapping may flip an axis, so the corners are put in order again.
        rect = boxBetween(a, b);
    }
    return createRegionOf(rects);
}

bool invertRegion(HDC dc, HRGN region) {
    // R2_NOT inverts the pixels whatever the brush's colour is.
    const int mode = SetROP2(dc, R2_NOT);
    const bool done = FillRgn(dc, region, GetStockBrush(StockBrush::Black));
    SetROP2(dc, mode);
    return done;
}

// The frame consists of the pixels that are lost when the region is moved by the thickness in any direction.
bool frameRegion(HDC dc, HRGN handle, HBRUSH brush, SIZE thickness) {
    const auto region = regions().find(handle);
    const int x = std::abs(thickness.cx), y = std::abs(thickness.cy);
    if (!region || x > farthestPixel || y > farthestPixel) return false;
    Region inner = *region;
    // For a square from 0 to 10 and thickness 2, the moves right and left leave 2 to 8, and those
    // down and up do the same vertically. Subtracting this inner part leaves a ring 2 pixels wide.
    for (const POINT by : {POINT{x, 0}, POINT{-x, 0}, POINT{0, y}, POINT{0, -y}}) {
        Region moved = *region;
        moved.offset(by.x, by.y);
        inner &= moved;
    }
    Region frame = *region;
    frame -= inner;
    const HRGN made = regions().add(std::make_shared<Region>(std::move(frame)));
    const bool done = FillRgn(dc, made, brush);
    DeleteObject(made);
    return done;
}
