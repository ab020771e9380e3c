#include "graphic_filters/export/tiffexport/page_painting.h"

#include <algorithm>
#include <cstring>

#include "platform/base/vector_loops.h"
#include "platform/graphics/pattern_scale.h"

namespace {
constexpr int64_t bandPixels = 1 << 22;
constexpr int screen = 96; // dots per inch

VECTOR_LOOP void takeColors(const uint8_t* from, uint8_t* to, int count) {
    for (int x = 0; x < count; ++x) {
        to[3 * x] = from[4 * x + 2]; // red comes first
        to[3 * x + 1] = from[4 * x + 1];
        to[3 * x + 2] = from[4 * x];
    }
}
} // namespace

PagePainting::PagePainting(SIZE size, int dotsPerInch, Edges edges, Draw draw)
    : whole(size)
    , edges(edges)
    , patternScale(std::clamp((dotsPerInch * edges + screen / 2) / screen, 1, 64))
    , draw(std::move(draw))
    , bandRows(int(std::clamp<int64_t>(bandPixels / size.cx / (edges * edges), 1, size.cy)))
    , pixels(createPixels({size.cx * edges, bandRows * edges, 32, true}))
    , colors(size_t(size.cx) * 3 + 1) {}

void PagePainting::drawBand() {
    const HDC dc = CreateCompatibleDC(nullptr);
    const CBitmap bitmap = bitmapFromPixels(pixels);
    SelectObject(dc, HBITMAP(bitmap));
    FillSolidRect(dc, {0, 0, pixels->width, pixels->height}, RGB(255, 255, 255));
    SetViewportOrgEx(dc, 0, -bandTop * edges);
    SetBrushOrgEx(dc, 0, -bandTop * edges); // patterns go on from band to band
    SetPatternScale(dc, patternScale);
    draw(dc, {whole.cx * edges, whole.cy * edges});
    DeleteDC(dc);
}

const uint8_t* PagePainting::row(int y) {
    const int top = y / bandRows * bandRows;
    if (top != bandTop) {
        bandTop = top;
        drawBand();
    }
    if (edges == Smooth) {
        reduce(y - bandTop);
        return colors.data();
    }
    takeColors(pixels->row(y - bandTop), colors.data(), whole.cx);
    return colors.data();
}

void PagePainting::reduce(int y) {
    const uint8_t *upper = pixels->row(2 * y), *lower = pixels->row(2 * y + 1);
    uint8_t* to = colors.data();
    for (int x = 0; x < whole.cx; ++x, to += 3, upper += 8, lower += 8)
        for (int part = 0; part < 3; ++part)
            to[2 - part] = uint8_t((upper[part] + upper[part + 4] + lower[part] + lower[part + 4] + 2) / 4);
}
