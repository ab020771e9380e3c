/*
 * Lets a caller draw into memory at several times the resolution of a target and averages the
 * result down to the target's pixels. drawSmoothly() works through the area in bands: it copies
 * the present pixels enlarged into one Canvas, calls `draw` on it, lets reduce() fill a second
 * Canvas and copies that back. A Canvas owns its bitmap and context, and it is false if the bitmap
 * couldn't be created.
 */
#include "drawing/render/smooth_canvas.h"

#include <algorithm>

Canvas::Canvas(int width, int height)
    : width(width)
    , height(height)
    , context(CreateCompatibleDC(nullptr)) {
    BITMAPINFO info;
    info.bmiHeader.biWidth = width;
    // A negative height puts the top row first in memory, which row() relies on.
    info.bmiHeader.biHeight = -height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    void* memory = nullptr;
    bitmap = CreateDIBSection(info, &memory);
    if (!bitmap) return;
    old = SelectObject(context, bitmap);
    bits = static_cast<uint32_t*>(memory);
}

Canvas::~Canvas() {
    // GDI doesn't delete a bitmap that is still selected, so the old one goes back first.
    if (old) SelectObject(context, old);
    if (bitmap) DeleteObject(bitmap);
    DeleteDC(context);
}

bool isReadable(HDC dc) { return GetDeviceCaps(dc, TECHNOLOGY) == DT_RASDISPLAY; }

namespace {
// The mean of each block; blocks of one colour stay exactly that colour.
void reduce(const Canvas& fine, Canvas& out, int factor) {
    // Adding half of the count rounds to the nearest value: with a factor of 4, a sum of 104 gives
    // (104 + 8) / 16 = 7.
    const uint32_t count = uint32_t(factor * factor), half = count / 2;
    for (int y = 0; y < out.height; ++y) {
        uint32_t* to = out.row(y);
        for (int x = 0; x < out.width; ++x) {
            const uint32_t first = fine.row(y * factor)[x * factor];
            uint32_t different = 0, low = half, middle = half, high = half;
            for (int v = 0; v < factor; ++v) {
                const uint32_t* from = fine.row(y * factor + v) + x * factor;
                for (int u = 0; u < factor; ++u) {
                    different |= from[u] ^ first;
                    low += from[u] & 0xFF;
                    middle += from[u] >> 8 & 0xFF;
                    high += from[u] >> 16 & 0xFF;
                }
            }
            to[x] = different ? (first & 0xFF000000) | high / count << 16 | middle / count << 8 | low / count : first;
        }
    }
}
} // namespace

bool drawSmoothly(HDC dc, const RECT& area, int factor, const std::function<bool(const FineArea&)>& draw) {
    constexpr int64_t mostPixels = 16 << 20; // in memory at a time
    const int64_t rowPixels = int64_t(area.width()) * factor * factor;
    // An area 1000 pixels wide with a factor of 4 needs 16,000 fine pixels for a row, so a band
    // has 1048 rows. Very wide areas still get one row at a time.
    const int rows = int(std::clamp<int64_t>(mostPixels / std::max<int64_t>(rowPixels, 1), 1, area.height()));
    for (int top = area.top; top < area.bottom; top += rows) {
        const RECT part = {area.left, top, area.right, std::min(top + rows, int(area.bottom))};
        const Canvas fine(part.width() * factor, part.height() * factor);
        Canvas reduced(part.width(), part.height());
        if (!fine || !reduced) return draw({dc, 1, part});
        // Drawing that blends needs the background. Where nothing is drawn, the blocks keep one
        // colour, and reduce() gives it back unchanged.
        StretchBlt(fine.dc(), 0, 0, fine.width, fine.height, dc, part.left, part.top, part.width(), part.height(),
                   SRCCOPY);
        const bool goesOn = draw({fine.dc(), factor, part});
        reduce(fine, reduced, factor);
        BitBlt(dc, part.left, part.top, part.width(), part.height(), reduced.dc(), 0, 0, SRCCOPY);
        if (!goesOn) return false;
    }
    return true;
}
