/*
 * Draws the marks that show what is selected on a page, in device pixels. drawSelection() picks
 * one kind by the state of the selection: a dragged frame comes first, then the frames for edited
 * text and cells, then the ends of a single line, and otherwise handles. Pen strokes are combined
 * with the pixels below by R2_NOTXORPEN, so drawing the same strokes again restores what was
 * there.
 */
#include "v3_engine/editing/selection_marks.h"

#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/editing/table_places.h"

namespace {
constexpr int hatchWidth = 5;

void drawDragged(HDC dc, const CV3Mapper& mapper, const Frame& frame) {
    std::array<POINT, 5> corners;
    // The index wraps around, so the fifth point is the first corner again and Polyline() closes
    // the outline.
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = mapper.DocToDevicePoint(frame[i % frame.size()]);
    {
        const Selected black(dc, GetStockPen(StockPen::Black));
        for (size_t i = 0; i < frame.size(); ++i)
            drawMark(dc, corners[i], V3Mark::point);
    }
    // The pen is declared before its selection and is therefore destroyed after it, when the
    // device context no longer uses it.
    const CPen dots = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
    const Selected pen(dc, dots);
    Polyline(dc, corners);
}

// `top` is separate from the box, so that the outline can begin higher than the hatched frame.
void drawEditFrame(HDC dc, const RECT& box, LONG top) {
    Polyline(dc, std::array{POINT{box.left, top}, POINT{box.right, top}, POINT{box.right, box.bottom},
                            POINT{box.left, box.bottom}, POINT{box.left, top}});
    drawHatchedFrame(dc, box, hatchWidth);
}

// Members of groups have no mark, and groups have no path.
void drawObjectMark(HDC dc, const CV3Mapper& mapper, const CV3Object& object) {
    // The path must be checked before its first point is read.
    if (!object.GetOwner() && !object.GetPath().empty())
        drawMark(dc, mapper.DocToDevicePoint(object.GetPath().front()), V3Mark::point);
}
} // namespace

void drawSelection(HDC dc, const CV3Mapper& mapper, const CV3DocData& document, const CV3PageNode& page) {
    const CV3Selection& selection = document.selection;
    // A selection on another page draws nothing here.
    if (selection.GetCount(page) == 0 || selection.edited == CV3Selection::Edited::shape) return;
    const V3SelectionSummary summary(selection);
    const CV3Bounds& shapes = summary.shapes;
    RECT box = mapper.DocToDeviceRect({shapes.left, shapes.top, shapes.right, shapes.bottom});
    const Selected pen(dc, GetStockPen(StockPen::Black));
    const Selected brush(dc, GetStockBrush(StockBrush::Null));
    const int mode = SetROP2(dc, R2_NOTXORPEN);
    if (selection.draggedFrame) {
        drawDragged(dc, mapper, *selection.draggedFrame);
    } else if (selection.edited == CV3Selection::Edited::text) {
        box = grown(box, 1);
        drawEditFrame(dc, box, box.top);
    } else if (selection.edited == CV3Selection::Edited::cells) {
        // The box grows to the left and upwards by the size of the table's heads, so the frame
        // encloses them as well.
        box.left -= V3TablePlaces::GetHeadSize().cx;
        box.top -= V3TablePlaces::GetHeadSize().cy;
        drawEditFrame(dc, box, box.top - 1);
    } else if (summary.line) {
        const Selected grey(dc, GetStockBrush(StockBrush::LightGray));
        drawMark(dc, mapper.DocToDevicePoint(summary.line->first), V3Mark::node);
        drawMark(dc, mapper.DocToDevicePoint(summary.line->second), V3Mark::node);
    } else {
        drawSelectionHandles(dc, box);
        constexpr size_t tooMany = 50;
        // Up to 49 objects get a mark of their own. From 50 on only the handles are drawn.
        if (summary.count < tooMany)
            for (const CV3Place& place : selection.GetObjects())
                drawObjectMark(dc, mapper, *place.object->object);
    }
    // The mode belongs to the caller's device context, so the former one is put back.
    SetROP2(dc, mode);
}
