// A part of the page as one picture, transparent where nothing is painted. For gradients and patterns that would
// otherwise consist of too many areas to be edited.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/matrix.h"

class AreaPicture {
public:
    // `part` is in the page's units. The resolution is 300 dpi, or lower if that would exceed mostPixels.
    AreaPicture(const RealBox& part, double mostPixels);

    int columns() const { return cells.columns; }
    int rows() const { return cells.rows; } // 0: memory is short
    Matrix toPixels() const;                // maps the page's units to pixels; the first row is the top one
    uint8_t* pixel(int x, int y) { return &cells.data[(size_t(y) * size_t(cells.columns) + size_t(x)) * 4]; }
    Cells take() { return std::move(cells); }

    // Fills the picture with a tile, which has premultiplied alpha. The matrix maps pixels to tiles.
    void layTiles(const PixelMemory& tile, const Matrix& toTiles);

private:
    RealBox part;
    Cells cells;
};
