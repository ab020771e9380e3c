// What a page looks like so far. Targets know no pictures that let something through and no raster operations: such
// things are drawn here, and go out as pictures of what can be seen then.
#pragma once

#include <optional>

#include "graphic_filters/framework/operation_painter.h"

class Ground {
public:
    // In the units of the operations; at most so many to the inch that memory allows.
    Ground(double width, double height, double unitsPerInch, COLORREF paper);
    ~Ground();
    Ground(const Ground&) = delete;

    void perform(const Operation& operation); // whatever the target hears
    // Draw something on it that the target doesn't hear.
    void draw(const Cells& cells, DWORD rop);
    void useMode(int mode); // R2_COPYPEN is the usual one

    // The part that lies in the box; nothing outside of the page.
    std::optional<Cells> picture(const RealPoint& lowerLeft, const RealPoint& upperRight) const;

private:
    Pixels pixels;
    HDC dc;
    CBitmap bitmap;
    PaintPlace place;
    std::optional<OperationPainter> painter;
};
