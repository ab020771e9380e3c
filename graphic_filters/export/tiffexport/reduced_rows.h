// The colours of a picture as a format has them.
#pragma once

#include <array>

#include "graphic_filters/export/tiffexport/color_table.h"
#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "graphic_filters/framework/export_settings.h"

class ReducedRows : public PixelRows {
public:
    // With few colours, dots mix those that are missing. Looks at the whole source if the format lets choose colours.
    // True colours need no such stage.
    ReducedRows(PixelRows& source, PixelFormat format);
    const std::vector<COLORREF>& colors() const { return table.colors(); }

    SIZE size() const override { return source.size(); }
    int pixelBytes() const override { return 1; }
    const uint8_t* row(int y) override; // each once, in their order

private:
    using Loss = std::array<int, 3>;
    void mixDots(const uint8_t* from);

    PixelRows& source;
    const bool isGray, mixes;
    ColorTable table;
    std::vector<uint8_t> gray, indices;
    std::vector<Loss> lost; // by the pixels above, from one left of the row
};
