// A part of the page as one picture, clear where nothing is painted: for gradients and patterns of so many pieces that
// nobody could use them as areas.
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/matrix.h"

class AreaPicture {
public:
    // In the page's units. It has 300 dots to the inch, or fewer where those would be too many.
    AreaPicture(const RealBox& part, double mostPixels);

    int columns() const { return cells.columns; }
    int rows() const { return cells.rows; } // 0: there is no memory for it
    Matrix toPixels() const;                // from the page's units; the first row is on top
    uint8_t* pixel(int x, int y) { return &cells.data[(size_t(y) * size_t(cells.columns) + size_t(x)) * 4]; }
    Cells take() { return std::move(cells); }

    // Fills it with a tile, whose pixels are multiplied by their alpha. The matrix leads from pixels to tiles.
    void layTiles(const PixelMemory& tile, const Matrix& toTiles);

private:
    RealBox part;
    Cells cells;
};
