/*
 * Applies a colour translation to a copy of a drawing operation and returns it. The payload has
 * one type at a time, so at most one of the branches for colours, settings, tables, stops and
 * cells takes effect. Operations without colours come back unchanged.
 */
#include "graphic_filters/export/tiffexport/translated_operation.h"

#include "graphic_filters/driver_support/cell_picture.h"

Operation translated(Operation operation, ColorTranslation translation) {
    if (translation == ColorTranslation::Normal) return operation;
    const auto change = [&](ColorValue& color) { // indices stand for colours that are changed in their table
        if (color.kind != ColorValue::Index) color = translated(color, translation, {});
    };
    if (auto* color = std::get_if<ColorValue>(&operation.payload)) change(*color);
    if (auto* setting = std::get_if<Setting>(&operation.payload)) change(setting->color);
    if (auto* table = std::get_if<Colors>(&operation.payload))
        for (ColorValue& color : table->colors)
            change(color);
    if (auto* stops = std::get_if<Stops>(&operation.payload))
        for (ColorValue& color : stops->colors)
            change(color);
    auto* cells = std::get_if<Cells>(&operation.payload);
    // Cells with fewer than 24 bits are returned as they are.
    if (!cells || cells->bits < 24) return operation;
    const size_t rowBytes = cellRowBytes(cells->columns, cells->bits), step = size_t(cells->bits / 8);
    // Steps by whole stored rows and leaves out an incomplete last one. With 32 bits, the fourth
    // byte of a cell is kept.
    for (size_t row = 0; row + rowBytes <= cells->data.size(); row += rowBytes)
        for (size_t x = 0; x < size_t(cells->columns); ++x) {
            uint8_t* cell = &cells->data[row + x * step];
            const COLORREF color = translated(RGB(cell[0], cell[1], cell[2]), translation);
            for (int part = 0; part < 3; ++part)
                cell[part] = uint8_t(color >> 8 * part);
        }
    return operation;
}
