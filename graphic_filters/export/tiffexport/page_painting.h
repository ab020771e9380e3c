// A page as pixels, drawn in few large bands.
#pragma once

#include <functional>

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"

class PagePainting : public PixelRows {
public:
    // Draws the whole page from the context's origin on, as large as it is told, for each band once more.
    using Draw = std::function<void(HDC dc, SIZE size)>;
    enum Edges { Sharp = 1, Smooth = 2 }; // smooth ones are drawn twice as large, and reduced
    PagePainting(SIZE size, int dotsPerInch, Edges edges, Draw draw);
    bool isOpen() const { return pixels != nullptr; } // else memory is short

    SIZE size() const override { return whole; }
    const uint8_t* row(int y) override;

private:
    void drawBand();

    void reduce(int y);

    const SIZE whole;
    const Edges edges;
    const int patternScale;
    const Draw draw;
    const int bandRows; // of the result
    int bandTop = -1;   // none yet
    Pixels pixels;
    std::vector<uint8_t> colors; // of a row, and a byte more
};
