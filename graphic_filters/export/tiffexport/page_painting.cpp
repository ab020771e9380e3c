#include "graphic_filters/export/tiffexport/page_painting.h"

#include <algorithm>

namespace {
constexpr int64_t bandPixels = 1 << 26;
constexpr int perPixel = 16; // lines and curves need finer places than pixels
} // namespace

PagePainting::PagePainting(SIZE size, const Corners& extent)
    : whole(size)
    , extent(extent)
    , bandRows(int(std::clamp<int64_t>(bandPixels / size.cx, 1, size.cy)))
    , pixels(createPixels({size.cx, bandRows, 32, true}))
    , colors(size_t(size.cx) * 3) {
    if (pixels) beginBand(0);
}

PagePainting::~PagePainting() { endBand(); }

void PagePainting::beginBand(int top) {
    bandTop = top;
    dc = CreateCompatibleDC(nullptr);
    bitmap = bitmapFromPixels(pixels);
    SelectObject(dc, HBITMAP(bitmap));
    FillSolidRect(dc, {0, 0, whole.cx, bandRows}, RGB(255, 255, 255));
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, whole.cx * perPixel, whole.cy * perPixel);
    SetViewportExtEx(dc, whole.cx, whole.cy);
    SetViewportOrgEx(dc, 0, -top);
    const double left = std::min(extent.first.x, extent.last.x), right = std::max(extent.first.x, extent.last.x),
                 low = std::min(extent.first.y, extent.last.y), high = std::max(extent.first.y, extent.last.y);
    const double scaleX = whole.cx * perPixel / (right - left), scaleY = -whole.cy * perPixel / (high - low);
    painter.emplace(dc, PaintPlace{scaleX, scaleY, -left * scaleX, -high * scaleY});
}

void PagePainting::endBand() {
    painter.reset();
    DeleteDC(dc);
}

void PagePainting::perform(const Operation& operation) {
    painter->perform(operation);
    if (bandRows < whole.cy) performed.push_back(operation);
}

const uint8_t* PagePainting::row(int y) {
    if (y < bandTop || y >= bandTop + bandRows) {
        endBand();
        beginBand(y / bandRows * bandRows);
        for (const Operation& operation : performed)
            painter->perform(operation);
    }
    const uint8_t* from = pixels->row(y - bandTop);
    for (uint8_t* to = colors.data(); to != colors.data() + colors.size(); to += 3, from += 4) {
        to[0] = from[2];
        to[1] = from[1];
        to[2] = from[0];
    }
    return colors.data();
}
