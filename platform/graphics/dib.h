// Bitmaps as callers pass them: a header with colours or masks, and rows that lie elsewhere.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/gdi.h"

struct DibLayout {
    int width = 0, height = 0, depth = 0;
    bool topDown = false;
    bool runLength = false;                // BI_RLE4 or BI_RLE8
    uint32_t red = 0, green = 0, blue = 0; // masks, from 16 bits on
    size_t rowBytes = 0;
    size_t imageBytes = 0; // of rowBytes * height, or as the header says for run lengths

    bool fiveSixFive() const { return green == 0x7E0; }
    bool usualMasks() const;
    int topRow(int y, int rows) const { return topDown ? y : height - y - rows; } // y counts as the rows lie in memory
};

// Nothing when the header contradicts itself or asks for more than 2 GiB.
std::optional<DibLayout> layoutOf(const BITMAPINFO& info);
std::vector<RGBQUAD> colorsOf(const BITMAPINFO& info, int depth); // as many as the depth can have

// A readable picture: the caller's rows in place, or memory of its own where they had to be translated.
struct DibPicture {
    DibLayout layout;
    Bitmap view;
    std::vector<RGBQUAD> colors;
    Pixels translated;
};
// Only rowCount rows lie in the bits, starting at firstRow of the picture in memory order.
std::optional<DibPicture> openDib(const BITMAPINFO& info, std::span<const uint8_t> bits, int firstRow, int rowCount);
// Without a known size: as many bytes as the header tells.
std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits);
std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits, int firstRow, int rowCount);

// Rows of 4 or 8 bits; pixels that the codes skip stay 0, and codes that lead outside are ignored.
void decodeRunLengths(std::span<const uint8_t> codes, PixelMemory& out);
