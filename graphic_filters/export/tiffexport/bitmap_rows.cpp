/*
 * Supplies a picture row by row with three bytes for each pixel: rows of 24 bits are returned in
 * place, others are translated through a table that the constructor fills once.
 */
#include "graphic_filters/export/tiffexport/bitmap_rows.h"

#include "graphic_filters/driver_support/cell_picture.h"

BitmapRows::BitmapRows(Cells picture, std::vector<ColorValue> colorTable)
    : cells(std::move(picture))
    , colors(size_t(cells.columns) * 3) {
    for (int i = 0; cells.bits < 24 && i < 1 << cells.bits; ++i)
        table.push_back(rgbOf({ColorValue::Index, {uint8_t(i)}}, colorTable));
}

const uint8_t* BitmapRows::row(int y) {
    const uint8_t* from = &cells.data[cellRowBytes(cells.columns, cells.bits) * size_t(y)];
    if (cells.bits == 24) return from;
    for (int x = 0; x < cells.columns; ++x) {
        const int bit = x * cells.bits;
        // The leftmost pixel has the highest bits: with 4 bits, x = 1 gives a shift of 0, the
        // lower half of the byte.
        const COLORREF color = table[size_t(from[bit / 8] >> (8 - cells.bits - bit % 8) & ((1 << cells.bits) - 1))];
        for (int part = 0; part < 3; ++part)
            colors[size_t(x * 3 + part)] = uint8_t(color >> 8 * part);
    }
    return colors.data();
}
