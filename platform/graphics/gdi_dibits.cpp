/*
 * Moves pixels between bitmaps and device-independent pictures in the caller's memory. In both
 * directions the memory is described as a Bitmap, and copyBlock() converts between the depths. Row
 * numbers need care: they count from the bottom unless the picture has its top row first, while
 * the views count from the top. GetDIBits() without a buffer only fills in the header, so that the
 * caller can allocate enough and call again.
 */
#include <cstring>

#include "platform/graphics/context.h"
#include "platform/graphics/dib.h"

namespace {

// Source and target rectangle are the same, so nothing is scaled, and what lies outside the target
// is cut off.
void copyWhole(const Bitmap& target, const Bitmap& source) {
    BlockCopy copy{source, source.bounds, source.bounds};
    copyBlock(target, Region(target.bounds), copy, nullptr);
}

// The colour table for true-colour pictures that are requested with 1, 4 or 8 bits: black and white, the 16 basic
// colours, or a cube of 6 x 6 x 6 colours with a ramp of greys.
std::vector<RGBQUAD> standardColors(int depth) {
    std::vector<RGBQUAD> colors;
    if (depth == 1) return {{0, 0, 0}, {255, 255, 255}};
    if (depth == 4) {
        for (int i = 0; i < 16; ++i) {
            BYTE level = i < 8 ? 128 : 255;
            // The bits of the index stand for red, green and blue: 1 is dark red (128) and 9
            // bright red (255). Entries 7 and 8 don't fit this pattern and are replaced by two
            // greys below.
            colors.push_back({BYTE(i & 4 ? level : 0), BYTE(i & 2 ? level : 0), BYTE(i & 1 ? level : 0)});
        }
        colors[7] = {192, 192, 192};
        colors[8] = {128, 128, 128};
        return colors;
    }
    // Blue changes fastest and red slowest: index 37 = 36 + 1 has red 51, green 0 and blue 51, and
    // index 215 is white.
    for (int i = 0; i < 216; ++i)
        colors.push_back({BYTE(i % 6 * 51), BYTE(i / 6 % 6 * 51), BYTE(i / 36 * 51)});
    // 40 greys fill the table up to 256. They run from 6 to 248, since the cube already has black
    // and white.
    for (int i = 1; i <= 40; ++i) {
        BYTE level = BYTE(i * 255 / 41);
        colors.push_back({level, level, level});
    }
    return colors;
}

void fillHeader(BITMAPINFOHEADER& header, const PixelMemory& pixels) {
    header.biWidth = pixels.width;
    // The sign is kept, because a negative height asks for the top row first.
    header.biHeight = header.biHeight < 0 ? -pixels.height : pixels.height;
    header.biPlanes = 1;
    // A depth that the caller has set is kept and also determines the image size below.
    if (!header.biBitCount) header.biBitCount = WORD(pixels.bitsPerPixel);
    header.biCompression = BI_RGB;
    header.biSizeImage = DWORD(rowBytesFor(pixels.width, header.biBitCount) * size_t(pixels.height));
}

} // namespace

int GetDIBits(HDC, HBITMAP bitmap, int firstRow, int rowCount, void* bits, BITMAPINFO* info) {
    Pixels pixels = pixelsOfBitmap(bitmap);
    if (!pixels || !info) return 0;
    if (!bits) {
        fillHeader(info->bmiHeader, *pixels);
        return pixels->height;
    }
    auto layout = layoutOf(*info);
    if (!layout || layout->runLength || !layout->usualMasks() || layout->width != pixels->width || firstRow < 0)
        return 0;
    // Rows that the bitmap lacks aren't written.
    int rows = std::min({rowCount, layout->height - firstRow, pixels->height - firstRow});
    if (rows < 1) return 0;
    std::vector<RGBQUAD> colors;
    if (layout->depth <= 8) {
        // If the bitmap's indexes fit the requested depth, its own colours are used; deeper pixels
        // have to be matched to the standard ones.
        colors = pixels->bitsPerPixel <= layout->depth ? pixels->colors : standardColors(layout->depth);
        // The full table is written, so at 8 bits the caller needs room for 256 entries after the
        // header.
        colors.resize(size_t(1) << layout->depth);
        std::memcpy(reinterpret_cast<uint8_t*>(info) + info->bmiHeader.biSize, colors.data(),
                    colors.size() * sizeof(RGBQUAD));
        info->bmiHeader.biClrUsed = 0;
    }
    // Describes the caller's buffer as pixel memory without owning it, so that copyBlock() writes
    // straight into it.
    PixelMemory part{pixels->width,
                     rows,
                     layout->depth,
                     layout->topDown,
                     layout->fiveSixFive(),
                     layout->rowBytes,
                     {},
                     static_cast<uint8_t*>(bits)};
    Bitmap target = viewOf(part);
    target.colors = colors;
    // Rows are counted from the bottom, or from the top if the top row comes first in memory.
    int top = layout->topDown ? firstRow : pixels->height - firstRow - rows;
    // For 100 rows in the bitmap, firstRow 10 and 20 rows, a bottom-up request starts at 100 - 10
    // - 20 = 70 and takes the rows 70 to 89.
    BlockCopy copy{viewOf(*pixels), {0, top, pixels->width, top + rows}, target.bounds};
    copyBlock(target, Region(target.bounds), copy, nullptr);
    return rows;
}

int SetDIBits(HDC, HBITMAP bitmap, int firstRow, int rowCount, const void* bits, const BITMAPINFO& info) {
    Pixels pixels = pixelsOfBitmap(bitmap);
    auto picture = openDib(info, bits, firstRow, rowCount);
    if (!pixels || !picture) return 0;
    Bitmap source = picture->view;
    // Aligns both pictures at their first rows in memory.
    int shift = picture->layout.topDown ? 0 : pixels->height - picture->layout.height;
    // A bottom-up picture of 80 rows in a bitmap of 100 is moved down by 20. The origin moves back
    // by as many rows, so that row 20 still reads the picture's first row. Origin and bounds must
    // change together.
    source.origin -= source.stride * shift;
    source.bounds.top += shift;
    source.bounds.bottom += shift;
    copyWhole(viewOf(*pixels), source);
    return rowCount;
}

HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFO& info, const void* bits, size_t byteCount) {
    auto layout = layoutOf(info);
    if (!layout) return nullptr;
    // Without bits, the info supplies just the size. The depth follows the context in either case.
    if (!bits) return CreateCompatibleBitmap(dc, layout->width, layout->height);
    auto picture = openDib(info, std::span(static_cast<const uint8_t*>(bits), byteCount), 0, layout->height);
    if (!picture) return nullptr;
    HBITMAP bitmap = CreateCompatibleBitmap(dc, layout->width, layout->height);
    if (Pixels pixels = pixelsOfBitmap(bitmap)) copyWhole(viewOf(*pixels), picture->view);
    return bitmap;
}
