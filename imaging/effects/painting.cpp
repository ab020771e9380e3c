/*
 * Draws pictures with StretchDIBits(), which scales them on the way. KBLStretchBlt() is the
 * centre: it locks the image for reading, chooses between picture and placeholder, and sends the
 * picture through draw(), which clips on screens, to drawPart(). The zooming function goes
 * straight to drawPart() when it lays out blocks itself. KBLBitmapDrawVFWWhole() needs no image
 * and works on the caller's bitmap.
 */
#include "imaging/effects/painting.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "imaging/core/errors.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/image_store.h"
#include "platform/graphics/saved_state.h"

namespace {
constexpr COLORREF hatchColor = 0xC0C0C0;

// Memory contexts compatible with the screen count as screens too.
bool isScreen(HDC dc) { return GetDeviceCaps(dc, TECHNOLOGY) == DT_RASDISPLAY; }

// The two rectangles can differ: KBLBitmapDrawVFW() hatches just the clip rectangle but frames the
// whole target.
void drawPlaceholder(HDC dc, const RECT& filled, const RECT& frame) {
    const SavedState saved(dc);
    const HBRUSH hatch = CreateHatchBrush(HS_DIAGCROSS, hatchColor);
    SelectObject(dc, hatch);
    SelectObject(dc, GetStockPen(StockPen::Null));
    // Rectangles without a pen are one pixel smaller.
    Rectangle(dc, filled.left, filled.top, filled.right + 1, filled.bottom + 1);
    // The empty brush keeps the frame from covering the hatch. It also takes `hatch` out of the
    // context, since a selected brush must not be deleted.
    SelectObject(dc, GetStockBrush(StockBrush::Null));
    SelectObject(dc, GetStockPen(StockPen::Black));
    Rectangle(dc, frame.left, frame.top, frame.right, frame.bottom);
    DeleteObject(hatch);
}

// `part` starts at the top left of the picture.
int drawPart(HDC dc, const RECT& target, const PixelMemory& pixels, const RECT& part, DWORD rop) {
    BitmapHeader header;
    fillHeader(pixels, header);
    SetStretchBltMode(dc, COLORONCOLOR);
    // The source position counts from the bottom row: in a picture of 100 rows, a part from row 10
    // to 30 starts at 100 - 30 = 70.
    return StretchDIBits(dc, target.left, target.top, target.width(), target.height(), part.left,
                         pixels.height - part.bottom, part.width(), part.height(), pixels.bits,
                         reinterpret_cast<const BITMAPINFO&>(header), rop) > 0;
}

int draw(HDC dc, const RECT& target, const PixelMemory& pixels, const RECT& part, const RECT& clip, DWORD rop) {
    if (target.empty()) return 0;
    std::optional<SavedState> saved;
    // Drawn as a whole with a clip region, so that all pixels are the same as in a complete drawing.
    if (isScreen(dc)) {
        saved.emplace(dc);
        // The corners may come in any order. A clip region excludes its right and bottom edges,
        // hence the 1. Adjacent pieces therefore overlap by one pixel, which doesn't show with
        // operations like SRCCOPY that give the same result when repeated.
        IntersectClipRect(dc, std::min(clip.left, clip.right), std::min(clip.top, clip.bottom),
                          std::max(clip.left, clip.right) + 1, std::max(clip.top, clip.bottom) + 1);
    }
    return drawPart(dc, target, pixels, part, rop);
}
} // namespace

int KBLStretchBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                  int clipRight, int clipBottom, int mode, DWORD rop, int) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        const RECT target{left, top, right, bottom};
        // Printers get the picture even in mode 0, but a rotated image is a placeholder there too.
        if (reading->rotateAngle != 0 || (mode == 0 && isScreen(dc))) {
            drawPlaceholder(dc, target, target);
            return 1;
        }
        const PixelMemory& pixels = reading.pixels();
        return draw(dc, target, pixels, {0, 0, pixels.width, pixels.height}, {clipLeft, clipTop, clipRight, clipBottom},
                    rop);
    });
}

// Not limited to the original size: a rectangle of another size scales the picture here as well.
int KBLBitBlt(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop, int clipRight,
              int clipBottom, int mode, DWORD rop, int unused) {
    return KBLStretchBlt(dc, left, top, right, bottom, image, clipLeft, clipTop, clipRight, clipBottom, mode, rop,
                         unused);
}

int KBLStretchBltZoom(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                      int clipRight, int clipBottom, int mode, DWORD rop, int unused, int zoom) {
    const auto plain = [&](int how) {
        return KBLStretchBlt(dc, left, top, right, bottom, image, clipLeft, clipTop, clipRight, clipBottom, how, rop,
                             unused);
    };
    // Blocks are laid out only when the picture begins at or before the origin of the target;
    // otherwise the ordinary drawing is tried first.
    if (zoom <= 100 || left > 0 || top > 0)
        if (const int done = plain(mode)) return done;
    const int drawn = kxlExported([&] {
        const ReadLock reading(image);
        if (!reading) return 0;
        const PixelMemory& pixels = reading.pixels();
        // Whole factors only: 250 percent gives blocks of 2.
        const int block = std::max(zoom / 100, 1);
        // With left = -10 and blocks of 4, two source pixels are skipped and startX becomes -2,
        // because % keeps the sign. Source pixel 2 thus starts at -10 + 2 * 4 = -2, where it would
        // be if all blocks were drawn.
        const int x = std::abs(left) / block, y = std::abs(top) / block;
        // Rounded up to keep an incomplete last block, then limited to the pixels the image still
        // has.
        const int width = std::min((right - left + block - 1) / block, pixels.width - x);
        const int height = std::min((bottom - top + block - 1) / block, pixels.height - y);
        if (width < 1 || height < 1) return 0;
        const int startX = left % block, startY = top % block;
        return drawPart(dc, {startX, startY, startX + width * block, startY + height * block}, pixels,
                        {x, y, x + width, y + height}, rop);
    });
    return drawn ? drawn : plain(3);
}

int KBLStretchBltSeparate(HDC dc, int left, int top, int right, int bottom, HIMAGE image, int clipLeft, int clipTop,
                          int clipRight, int clipBottom, int mode, DWORD rop, int unused, int positive, int ink) {
    // Other ink numbers, or a separation that can't be made, lead to the image itself being drawn.
    // The separation must live until the drawing is done.
    const OwnedImage separated(ink >= 2 && ink <= 5 ? KBLCreateImageSeparateColor(image, ink, positive) : HIMAGE(0));
    return KBLStretchBlt(dc, left, top, right, bottom, separated ? separated.get() : image, clipLeft, clipTop,
                         clipRight, clipBottom, mode, rop, unused);
}

int KBLBitmapDrawVFW(HIMAGE image, const BITMAPINFO*, const void*, HDC dc, int left, int top, int right, int bottom,
                     int sourceLeft, int sourceTop, int sourceRight, int sourceBottom, int clipLeft, int clipTop,
                     int clipRight, int clipBottom, int mode, DWORD rop, HBITMAP) {
    return kxlExported([&] {
        const ReadLock reading(image);
        const RECT target{left, top, right, bottom}, clip{clipLeft, clipTop, clipRight, clipBottom};
        if (!reading || target.empty()) return 0;
        // Unlike in KBLStretchBlt(), this also applies to printers.
        if (mode == 0) {
            drawPlaceholder(dc, clip, target);
            return 0;
        }
        return draw(dc, target, reading.pixels(), {0, 0, sourceRight - sourceLeft, sourceBottom - sourceTop}, clip,
                    rop);
    });
}

int KBLBitmapDrawVFWWhole(const BITMAPINFO* info, const void* bits, HDC dc, int x, int y, int right, int bottom,
                          int sourceX, int sourceY, HDC) {
    if (!info || !bits) return 0;
    // A negative height marks a bitmap stored top down.
    const int height = std::abs(info->bmiHeader.biHeight);
    // Moves the start back to multiples of 8 and 4. For x = 13 and y = 6 that is by 5 and 2, so
    // drawing starts at 8, 4, and a source of 10, 9 becomes 5, 7.
    int moveX = x % 8, moveY = y % 4;
    if (sourceX - moveX < 0) moveX = sourceX; // the bitmap starts at 0
    if (sourceY - moveY < 0) moveY = sourceY;
    const int fromX = sourceX - moveX, fromY = sourceY - moveY;
    // Includes the distance moved back: with right = 33 the width is 33 - 8 = 25, unless the
    // bitmap ends earlier.
    const int width = std::min(std::abs(right - (x - moveX)), info->bmiHeader.biWidth - fromX);
    const int rows = std::min(std::abs(bottom - (y - moveY)), height - fromY);
    if (width < 1 || rows < 1) return 0;
    // The source row counts from the bottom again: of 30 rows, 22 from row 7 on start at 30 - 7 -
    // 22 = 1.
    return StretchDIBits(dc, x - moveX, y - moveY, width, rows, fromX, height - fromY - rows, width, rows, bits, *info,
                         SRCCOPY) > 0;
}
