// The gradients of OperationPainter.
#include "graphic_filters/framework/operation_painter.h"
#include "graphic_filters/geometry/gradient.h"

void OperationPainter::drawGradient(const Outline& outline) {
    // The clip path, fill mode, pen and brush below are temporary; RestoreDC() brings back the
    // caller's.
    SaveDC(dc);
    SetPolyFillMode(dc, attributes.fill.mode == 1 ? WINDING : ALTERNATE);
    layPath(outline);
    // Intersecting keeps the clip that is already active, so the bands appear only where both it
    // and the outline allow.
    SelectClipPath(dc, RGN_AND);
    SelectObject(dc, GetStockPen(StockPen::Null));
    const auto paint = [this](const Outline& band, COLORREF color) {
        const CBrush own = CreateSolidBrush(color);
        SelectObject(dc, HBRUSH(own));
        // A path is laid only for bands that drawSimple() declines.
        if (drawSimple(band, Paint::Area)) return;
        layPath(band);
        FillPath(dc);
    };
    paintGradient(
        attributes.fill.gradient, outline.bounds(), [this](const ColorValue& color) { return colorOf(color); }, paint);
    RestoreDC(dc, -1);
}
