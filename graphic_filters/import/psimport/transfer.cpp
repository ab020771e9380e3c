/*
 * Changes colours by looking up each of their three parts in its own table of 256 values, for a
 * single colour or in place for all cells of a picture.
 */
#include "graphic_filters/import/psimport/transfer.h"

#include <algorithm>

#include "graphic_filters/driver_support/cell_picture.h"

bool Transfer::changesNothing() const {
    for (size_t value = 0; value < 256; ++value)
        if (std::ranges::any_of(tables, [&](const auto& table) { return table[value] != value; })) return false;
    return true;
}

ColorValue Transfer::operator()(ColorValue color) const {
    for (size_t i = 0; i < tables.size(); ++i)
        color.parts[i] = tables[i][color.parts[i]];
    return color;
}

void Transfer::applyTo(Cells& picture) const {
    const bool isPhotograph = picture.photograph != nullptr; // its pixels have blue first
    // The step is the size of a whole cell but three bytes are changed, so the fourth byte of a
    // 32-bit cell keeps its value.
    const size_t rowBytes = cellRowBytes(picture.columns, picture.bits), cellBytes = size_t(picture.bits / 8);
    for (int y = 0; y < picture.rows; ++y) {
        uint8_t* cell = isPhotograph ? picture.photograph->row(y) : picture.data.data() + size_t(y) * rowBytes;
        for (int x = 0; x < picture.columns; ++x, cell += cellBytes)
            for (size_t i = 0; i < 3; ++i)
                cell[i] = tables[isPhotograph ? 2 - i : i][cell[i]];
    }
}
