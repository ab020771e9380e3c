// A page as pixels, in few large bands: what is drawn comes onto the first one at once, and for the others it is drawn
// again.
#pragma once

#include <optional>

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "graphic_filters/framework/operation_painter.h"
#include "graphic_filters/geometry/transform.h"

class PagePainting : public PixelRows {
public:
    PagePainting(SIZE size, const Corners& extent);
    ~PagePainting() override;
    bool isOpen() const { return pixels != nullptr; } // else memory is short

    void perform(const Operation& operation);

    SIZE size() const override { return whole; }
    const uint8_t* row(int y) override;

private:
    void beginBand(int top);
    void endBand();

    const SIZE whole;
    const Corners extent;
    int bandRows = 0, bandTop = 0;
    Pixels pixels;
    CBitmap bitmap;
    HDC dc = nullptr;
    std::optional<OperationPainter> painter;
    std::vector<Operation> performed; // when there are more bands
    std::vector<uint8_t> colors;      // of a row
};
