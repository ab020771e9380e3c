// Temporary pens, brushes and clips of a device context, and drawing of flattened outlines.
#pragma once

#include "drawing/geometry/polygons.h"
#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)

// Selects the pen and the brush, and deletes them in the destructor. Null selects the null pen or brush.
class SelectedTools {
public:
    SelectedTools(HDC dc, HPEN pen, HBRUSH brush)
        : dc(dc)
        , pen(pen)
        , brush(brush)
        , oldPen(SelectObject(dc, pen ? pen : GetStockPen(StockPen::Null)))
        , oldBrush(SelectObject(dc, brush ? brush : GetStockBrush(StockBrush::Null))) {}
    ~SelectedTools() {
        SelectObject(dc, oldPen);
        SelectObject(dc, oldBrush);
        if (pen) DeleteObject(pen);
        if (brush) DeleteObject(brush);
    }
    SelectedTools(const SelectedTools&) = delete;
    SelectedTools& operator=(const SelectedTools&) = delete;

private:
    const HDC dc;
    const HPEN pen;
    const HBRUSH brush;
    const HPEN oldPen;
    const HBRUSH oldBrush;
};

// Restores the context's clip region in the destructor.
class KeptClip {
public:
    explicit KeptClip(HDC dc)
        : dc(dc)
        , old(CreateRectRgn(0, 0, 0, 0))
        , hadClip(GetClipRgn(dc, old) == 1) {}
    ~KeptClip() {
        SelectClipRgn(dc, hadClip ? old : nullptr);
        DeleteObject(old);
    }
    KeptClip(const KeptClip&) = delete;
    KeptClip& operator=(const KeptClip&) = delete;

private:
    const HDC dc;
    const HRGN old;
    const bool hadClip;
};

// Both use the selected pen and brush. Polygons with a single point are omitted, since some devices reject them.
void fillPolygons(HDC dc, const MSPPOLY& polygons);
void drawLines(HDC dc, const MSPPOLY& lines);

#pragma GCC visibility pop
