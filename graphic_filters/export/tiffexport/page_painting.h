// A page as pixels, drawn in few large bands by threads of their own, while those above are written.
#pragma once

#include <algorithm>
#include <functional>
#include <future>

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"

class PagePainting : public PixelRows {
public:
    // Draws the whole page from the context's origin on, as large as it is told, for each band once more. Threads do so
    // at the same time.
    using Draw = std::function<void(HDC dc, SIZE size)>;
    using Ask = std::function<void()>;    // called now and then by who waits for a band
    enum Edges { Sharp = 1, Smooth = 2 }; // smooth ones are drawn twice as large, and reduced
    PagePainting(SIZE size, int dotsPerInch, Edges edges, Draw draw, Ask ask);
    // Else memory is short.
    bool isOpen() const { return std::ranges::find(bands, nullptr, &Band::pixels) == bands.end(); }

    SIZE size() const override { return whole; }
    const uint8_t* row(int y) override;
    int rowsFrom(int y) const override { return std::min(bandRows - y % bandRows, int(whole.cy) - y); }

private:
    struct Band {
        Pixels pixels; // in the end its memory begins with the colours of all rows, red first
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
    int bandRows = 1; // of the result
    int current = -1; // the number of the band that is read; none yet
    std::vector<Band> bands;
};
