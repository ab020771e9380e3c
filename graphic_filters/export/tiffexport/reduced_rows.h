// Reduces the colours of a picture to those of a pixel format.
#pragma once

#include <array>

#include "graphic_filters/export/tiffexport/color_table.h"
#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "graphic_filters/framework/export_settings.h"

class ReducedRows : public PixelRows {
public:
    // Formats with few colours are dithered. For 16 and 256 colours, the constructor reads the whole source to choose
    // the palette. Not for PixelFormat::TrueColor.
    ReducedRows(PixelRows& source, PixelFormat format);
    const std::vector<COLORREF>& colors() const { return table.colors(); }

    SIZE size() const override { return source.size(); }
    int pixelBytes() const override { return 1; }
    const uint8_t* row(int y) override; // rows must be read once each, in order

private:
    using Loss = std::array<int, 3>;
    void mixDots(const uint8_t* from);

    PixelRows& source;
    const bool isGray, mixes;
    ColorTable table;
    std::vector<uint8_t> gray, indices;
    // The differences that the pixels of the previous row passed on; begins one pixel left of the row.
    std::vector<Loss> lost;
};
