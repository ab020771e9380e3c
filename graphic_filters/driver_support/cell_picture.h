// A cell array converted to pixels, with its position on the target.
#pragma once

#include <functional>
#include <optional>

#include "graphic_filters/driver_support/operation.h"
#include "platform/graphics/pixels.h"

struct CellPicture {
    Pixels pixels;         // 1, 4, 8 or 24 bits, or 32 with premultiplied alpha
    bool hasAlpha = false; // always true if isTurned
    RECT place;            // on the target
    // True if rotated by other than right angles: `corners` has the upper left, upper right and lower left corner.
    bool isTurned = false;
    POINT corners[3];
};

// The corners of a cell array on the target (see Cells). Pictures that are mirrored or turned by a right angle get
// their pixels rearranged instead.
struct CellCorners {
    RealPoint first, last, rowEnd;
};

// Returns nothing if the data is too short, the picture has no area, or memory is short.
std::optional<CellPicture> pictureOf(const Cells& cells, const CellCorners& corners, COLORREF maskColor,
                                     const std::function<COLORREF(int index)>& colorOf);

// `rop` applies only to pictures without alpha.
bool drawPicture(HDC dc, const CellPicture& picture, DWORD rop);

size_t cellRowBytes(int columns, int bits); // rows are padded to 4 bytes
