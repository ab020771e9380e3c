// A cell array as pixels, with the place that they fill.
#pragma once

#include <functional>
#include <optional>

#include "graphic_filters/driver_support/operation.h"
#include "platform/graphics/pixels.h"

struct CellPicture {
    Pixels pixels;         // 1, 4, 8 or 24 bits, or 32 with colours multiplied by their alpha
    bool hasAlpha = false; // always when it is turned
    RECT place;            // on the target
    bool isTurned = false; // then these count: its upper left, upper right and lower left corner
    POINT corners[3];
};

// Where the picture's corners lie on the target. Mirrored pictures and those on their side are set upright.
struct CellCorners {
    RealPoint first, last, rowEnd;
};

// Nothing when the data is too short for the picture, or memory for it.
std::optional<CellPicture> pictureOf(const Cells& cells, const CellCorners& corners, COLORREF maskColor,
                                     const std::function<COLORREF(int index)>& colorOf);

// Without alpha by the raster operation.
bool drawPicture(HDC dc, const CellPicture& picture, DWORD rop);

size_t cellRowBytes(int columns, int bits); // padded to 4 bytes
