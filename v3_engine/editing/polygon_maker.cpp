/*
 * Draws a new polygon or star from its centre to a corner. Press creates a shape outside the
 * document, Move changes its corner, and Release inserts it unless it is too small. The kind of
 * shape depends only on what Make returns.
 */
#include "v3_engine/editing/polygon_maker.h"

#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/objects/polygon_shape.h"

namespace {
// A click with a small movement must not draw anything.
bool isTooSmall(const CV3Mapper& mapper, const CV3PolygonShape& shape) {
    // Zoomed out, 4 pixels cover more than 10 units and decide. At a high magnification 10 units
    // can span more than 4 pixels, and the second test takes over.
    constexpr int pixels = 4, units = 10;
    return isNearPixel(mapper, shape.GetCenter(), shape.GetVertex(), pixels) ||
           isNearPixel(shape.GetCenter(), shape.GetVertex(), units);
}
} // namespace

std::shared_ptr<CV3PolygonShape> V3PolygonMaker::Make() const { return std::make_shared<CV3Polygon>(); }
std::shared_ptr<CV3PolygonShape> V3StarMaker::Make() const { return std::make_shared<CV3Star>(); }

bool V3PolygonMaker::Press(const V3Mouse& mouse) {
    if (!canDraw(document, *view.GetPage())) return false;
    shape = Make();
    const POINT center = aimedPoint(document, view, mouse);
    shape->SetPoints(center, center, nullptr);
    document.ShowMarks();
    return true;
}

void V3PolygonMaker::Move(const V3Mouse& mouse) {
    if (!shape) return;
    const POINT center = shape->GetCenter(), vertex = aimedPoint(document, view, mouse, center);
    shape->SetPoints(center, vertex, nullptr);
    showPointing(document, view, vertex, center);
    document.ShowMarks();
}

void V3PolygonMaker::Release(const V3Mouse& mouse) {
    Move(mouse);
    // Drop resets the member, so the shape is kept here first.
    const std::shared_ptr<CV3PolygonShape> made = shape;
    Drop();
    if (!made || isTooSmall(view.GetMapper(), *made)) return;
    // Nothing was there before, so the area starts empty and gets the bounds after the insertion,
    // when the pen has been set.
    CV3UndoStep step(document, view.GetPage(), CV3Bounds());
    document.selection.Select(insertDrawn(document, view, made), CV3Selection::Others::leave);
    step.area.AddRect(made->GetBounds());
}

void V3PolygonMaker::Drop() {
    shape.reset();
    hidePointing(document, view);
    document.ShowMarks();
}

void V3PolygonMaker::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (shape) drawPolygon(dc, mapper, *shape, shape->GetCenter(), shape->GetVertex());
}

void drawPolygon(HDC dc, const CV3Mapper& mapper, const CV3PolygonShape& shape, POINT center, POINT vertex) {
    const V3DottedLines lines(dc);
    const POINT middle = mapper.DocToDevicePoint(center);
    // The outline is computed in pixels from two converted points, so a drag can be drawn without
    // changing the shape.
    drawShape(dc, shape.GetOutline(middle, mapper.DocToDevicePoint(vertex)));
    const Selected black(dc, GetStockPen(StockPen::Black));
    drawCross(dc, middle);
}
