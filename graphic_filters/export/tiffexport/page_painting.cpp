#include "graphic_filters/export/tiffexport/page_painting.h"

#include <algorithm>
#include <cstring>

#include "platform/graphics/pattern_scale.h"

namespace {
constexpr int64_t bandPixels = 1 << 22;
constexpr int screen = 96; // dots per inch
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
    const uint8_t* from = pixels->row(y - bandTop);
    uint8_t* to = colors.data();
    for (int x = 0; x < whole.cx; ++x, to += 3, from += 4) {
        uint32_t pixel;
        std::memcpy(&pixel, from, sizeof pixel);
        pixel = __builtin_bswap32(pixel) >> 8; // red comes first; the last byte is written over by the next pixel
        std::memcpy(to, &pixel, sizeof pixel);
    }
    return colors.data();
}

void PagePainting::reduce(int y) {
    const uint8_t *upper = pixels->row(2 * y), *lower = pixels->row(2 * y + 1);
    uint8_t* to = colors.data();
    for (int x = 0; x < whole.cx; ++x, to += 3, upper += 8, lower += 8)
        for (int part = 0; part < 3; ++part)
            to[2 - part] = uint8_t((upper[part] + upper[part + 4] + lower[part] + lower[part + 4] + 2) / 4);
}
