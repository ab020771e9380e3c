/*
 * Turns the 32-bit pixels of a drawn picture into the packed rows of cells that an operation
 * carries. Both functions look at the pixels before anything is converted, and stop at the first
 * one that settles the answer. The caller hands the result of the alpha test on as `withAlpha`,
 * which together with the colours decides how many bits a cell takes.
 */
#include "graphic_filters/import/wmfimport/picture_cells.h"

#include <algorithm>
#include <cstring>

#include "graphic_filters/driver_support/cell_picture.h"

namespace {
constexpr uint32_t colorBits = 0xFFFFFF;

uint32_t pixelAt(const uint8_t* row, int x) {
    uint32_t pixel;
    std::memcpy(&pixel, row + size_t(x) * 4, sizeof pixel);
    return pixel;
}

template <typename Check>
bool allPixels(const PixelMemory& pixels, const Check& check) {
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            if (!check(pixelAt(pixels.row(y), x))) return false;
    return true;
}
} // namespace

bool isSeeThrough(const DrawnPicture& picture) {
    return picture.hasAlpha && !allPixels(*picture.pixels, [](uint32_t pixel) { return pixel >> 24 == 0xFF; });
}

Cells cellsOf(const PixelMemory& pixels, bool withAlpha) {
    const bool isFax = !withAlpha && allPixels(pixels, [](uint32_t pixel) {
        return (pixel & colorBits) == 0 || (pixel & colorBits) == colorBits;
    });
    Cells cells;
    cells.columns = pixels.width;
    cells.rows = pixels.height;
    cells.bits = isFax ? 1 : withAlpha ? 32 : 24;
    cells.hasAlpha = withAlpha;
    const size_t rowBytes = cellRowBytes(cells.columns, cells.bits);
    cells.data.resize(rowBytes * size_t(cells.rows));
    for (int y = 0; y < cells.rows; ++y) {
        const uint8_t* in = pixels.row(y);
        uint8_t* out = &cells.data[rowBytes * size_t(y)];
        for (int x = 0; x < cells.columns; ++x) {
            const uint32_t pixel = pixelAt(in, x);
            if (isFax) {
                // Eight cells share a byte, the leftmost in its highest bit: x = 10 sets 0x80 >> 2
                // = 0x20 in out[1]. White needs no write, since resize() has filled the data with
                // zeros.
                if ((pixel & colorBits) == 0) out[x / 8] |= uint8_t(0x80 >> x % 8);
                continue;
            }
            *out++ = uint8_t(pixel >> 16);
            *out++ = uint8_t(pixel >> 8);
            *out++ = uint8_t(pixel);
            if (withAlpha) *out++ = uint8_t(pixel >> 24);
        }
    }
    return cells;
}
