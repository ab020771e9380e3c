/*
 * Lets the user drag the centre or a corner of a polygon. Pull only computes the two points and
 * shows them, and the shape stays as it is until Apply writes them in one undo step. FindHandle
 * and DrawMarks check shape() first, because the object may have been replaced in the meantime.
 */
#include "v3_engine/editing/polygon_editor.h"

#include "platform/geometry/plane.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/polygon_maker.h"
#include "v3_engine/objects/polygon_shape.h"

CV3PolygonShape* V3PolygonEditor::shape() const { return dynamic_cast<CV3PolygonShape*>(object->object.get()); }

std::optional<int> V3PolygonEditor::FindHandle(POINT pixel) const {
    if (!shape()) return std::nullopt;
    const CV3Mapper& mapper = view.GetMapper();
    // The centre is tested first, so it wins where both handles are close together.
    if (isNearPixel(mapper.DocToDevicePoint(shape()->GetCenter()), pixel)) return middle;
    if (isNearPixel(mapper.DocToDevicePoint(shape()->GetVertex()), pixel)) return corner;
    return std::nullopt;
}

void V3PolygonEditor::Pull(const V3Mouse& mouse) {
    const POINT from = shape()->GetCenter();
    center = from;
    vertex = shape()->GetVertex();
    if (held == corner) {
        vertex = aimedPoint(document, view, mouse, center);
        return showPointing(document, view, vertex, center);
    }
    center = aimedPoint(document, view, mouse);
    // The corner moves by the same distance: with the centre going from 10,10 to 30,10, a corner
    // at 10,5 goes to 30,5.
    vertex = moved(vertex, from, center);
    showPointing(document, view, center, from);
}

void V3PolygonEditor::Apply() {
    if (center == vertex) return; // a shape without a size couldn't be seen
    // A drag that ends where it began leaves no undo step.
    if (center != shape()->GetCenter() || vertex != shape()->GetVertex())
        changeObject(document, place, [&] { shape()->SetPoints(center, vertex, &place); });
}

StockCursor V3PolygonEditor::GetCursor(const V3Mouse& mouse) const {
    return FindHandle(mouse.pixel) == middle ? StockCursor::SizeAll : V3HandleEditor::GetCursor(mouse);
}

void V3PolygonEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!shape()) return;
    if (IsPulling()) return drawPolygon(dc, mapper, *shape(), center, vertex);
    const V3DottedLines lines(dc);
    const Selected black(dc, GetStockPen(StockPen::Black));
    drawMark(dc, mapper.DocToDevicePoint(shape()->GetCenter()), V3Mark::node);
    drawMark(dc, mapper.DocToDevicePoint(shape()->GetVertex()), V3Mark::node);
}
