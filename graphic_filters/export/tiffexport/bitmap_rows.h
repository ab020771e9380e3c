// The unchanged pixels of a single picture.
#pragma once

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "graphic_filters/geometry/colors.h"

// The pointer from row() leads into `cells` or into `colors`. The next call may overwrite the
// latter, so use each row before asking for another.
class BitmapRows : public PixelRows {
public:
    BitmapRows(Cells cells, std::vector<ColorValue> table);
    SIZE size() const override { return {cells.columns, cells.rows}; }
    const uint8_t* row(int y) override;

private:
    const Cells cells;
    std::vector<COLORREF> table;
    std::vector<uint8_t> colors;
};
