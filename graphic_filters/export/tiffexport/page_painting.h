// Draws a page as pixels. Threads draw it in a few large bands, while the bands above are written.
#pragma once

#include <algorithm>
#include <functional>
#include <future>

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"

class PagePainting : public PixelRows {
public:
    // Draws the whole page, scaled to `size`, at the context's origin. Called once for each band, on several threads at
    // the same time.
    using Draw = std::function<void(HDC dc, SIZE size)>;
    using Ask = std::function<void()>;    // called about every 50 ms while row() waits for a band
    enum Edges { Sharp = 1, Smooth = 2 }; // Smooth: drawn twice as large and reduced
    PagePainting(SIZE size, int dotsPerInch, Edges edges, Draw draw, Ask ask);
    // False if memory is short.
    bool isOpen() const { return std::ranges::find(bands, nullptr, &Band::pixels) == bands.end(); }

    SIZE size() const override { return whole; }
    const uint8_t* row(int y) override;
    int rowsFrom(int y) const override { return std::min(bandRows - y % bandRows, int(whole.cy) - y); }

private:
    struct Band {
        Pixels pixels; // after drawing, the memory begins with the colours of all rows, red first
        int number = -1;
        std::future<void> painting;
    };
    void begin(Band& band, int number);
    void drawBand(const Pixels& pixels, int top) const;

    const SIZE whole;
    const Edges edges;
    const int patternScale;
    const Draw draw;
    const Ask ask;
    int bandRows = 1; // rows of the result
    int current = -1; // the band that is being read; -1: none
    std::vector<Band> bands;
};
