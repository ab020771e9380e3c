// An image of the page so far, for targets that support neither translucent pictures nor raster operations. Such
// objects are drawn here, and the target gets pictures of the result.
#pragma once

#include <optional>

#include "graphic_filters/framework/operation_painter.h"

class Ground {
public:
    // In the units of the operations. The resolution is unitsPerInch, or lower if memory doesn't suffice.
    Ground(double width, double height, double unitsPerInch, COLORREF paper);
    ~Ground();
    Ground(const Ground&) = delete;

    void perform(const Operation& operation); // to be called with everything that the target gets
    // Draws on this image only.
    void draw(const Cells& cells, DWORD rop);
    void useMode(int mode); // a raster operation; R2_COPYPEN is the default

    // The part within the box and the page.
    std::optional<Cells> picture(const RealPoint& lowerLeft, const RealPoint& upperRight) const;

private:
    Pixels pixels;
    HDC dc;
    CBitmap bitmap;
    PaintPlace place;
    std::optional<OperationPainter> painter;
};
