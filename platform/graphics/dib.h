// Device-independent bitmaps as callers pass them: a header with colours or masks, and the rows separately.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/gdi.h"

struct DibLayout {
    int width = 0, height = 0, depth = 0;
    bool topDown = false;
    bool runLength = false;                // compressed with BI_RLE4 or BI_RLE8
    uint32_t red = 0, green = 0, blue = 0; // bit masks, for 16 bits per pixel and more
    size_t rowBytes = 0;
    size_t imageBytes = 0; // rowBytes * height; for run lengths, the size given in the header

    bool fiveSixFive() const { return green == 0x7E0; }
    bool usualMasks() const;
    // Converts a row's number in memory order to y from the top.
    int topRow(int y, int rows) const { return topDown ? y : height - y - rows; }
};

// Empty if the header is inconsistent or describes more than 2 GiB.
std::optional<DibLayout> layoutOf(const BITMAPINFO& info);
// Filled up to the number of colours that the depth allows.
std::vector<RGBQUAD> colorsOf(const BITMAPINFO& info, int depth);

// A readable bitmap: a view of the caller's rows, or a converted copy where their format requires it.
struct DibPicture {
    DibLayout layout;
    Bitmap view;
    std::vector<RGBQUAD> colors;
    Pixels translated;
};
// `bits` contains only rowCount rows, starting with the picture's row firstRow in memory order.
std::optional<DibPicture> openDib(const BITMAPINFO& info, std::span<const uint8_t> bits, int firstRow, int rowCount);
// For callers that don't know the size of `bits`: it must have as many bytes as the header describes.
std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits);
std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits, int firstRow, int rowCount);

// Decodes rows of 4 or 8 bits per pixel. Skipped pixels stay 0, and codes that lead outside of the picture are ignored.
void decodeRunLengths(std::span<const uint8_t> codes, PixelMemory& out);
