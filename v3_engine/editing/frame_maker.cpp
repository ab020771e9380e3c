/*
 * Draws a new object by pulling up a box, or places one by a click. Press() sets the pull state,
 * Move() updates it and Release() turns it into a frame, from which Make() or MakeAt() gets the
 * object. Drop() clears the state after a cancelled drag and also within Release(). The document
 * isn't changed before the object is inserted, in one undo step.
 */
#include "v3_engine/editing/frame_maker.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/status_texts.h"

namespace {
// Enlarges the smaller of both distances to fit the proportion; each keeps its direction.
POINT inProportion(POINT from, POINT to, double proportion) {
    const double x = double(to.x) - from.x, y = double(to.y) - from.y;
    // The proportion is width to height and must not be zero. From (0, 0) to (30, -10) with
    // proportion 2, the height is max(15, 10) = 15, and the result is (30, -15).
    const double height = std::max(std::abs(x) / proportion, std::abs(y));
    return {cut(from.x + std::copysign(height * proportion, x)), cut(from.y + std::copysign(height, y))};
}
} // namespace

bool V3FrameMaker::Press(const V3Mouse& mouse) {
    if (!canDraw(document, *view.GetPage())) return false;
    const POINT at = aimedPoint(document, view, mouse);
    pull = {at, at, at, mouse.shift};
    document.ShowMarks();
    return true;
}

void V3FrameMaker::pullTo(const V3Mouse& mouse) {
    // When Shift goes down during a drag, the middle of the box as last shown becomes its fixed
    // centre, so this must precede the new end. From (0, 0) to (40, 20) that is (20, 10).
    if (mouse.shift && !pull->isFromCenter) pull->center = halfway(pull->start, pull->end);
    pull->isFromCenter = mouse.shift;
    pull->end = aimedPoint(document, view, mouse);
    if (mouse.control)
        pull->end = inProportion(pull->isFromCenter ? pull->center : pull->start, pull->end, GetProportion());
    // Must follow the fitting to the proportion, so that both halves match. With centre (20, 10)
    // and end (50, 30), the start becomes (-10, -10). When Shift is let go, the start stays where
    // it was last put.
    if (pull->isFromCenter) pull->start = mirrored(pull->end, pull->center);
}

void V3FrameMaker::Move(const V3Mouse& mouse) {
    if (!pull) return;
    pullTo(mouse);
    ShowSize({pull->end.x - pull->start.x, pull->end.y - pull->start.y});
    document.ShowStatus(V3StatusPane::position, positionText(pull->end, &view.GetMapper()));
    document.ShowMarks();
}

void V3FrameMaker::Release(const V3Mouse& mouse) {
    if (!pull) return;
    pullTo(mouse);
    const Frame frame = frameOf({pull->start.x, pull->start.y, pull->end.x, pull->end.y});
    // Must be found before Drop(), which clears the points that isTooSmall() reads.
    const bool isClick = isTooSmall();
    Drop();
    const std::shared_ptr<CV3Object> made = isClick ? MakeAt(frame[0]) : Make(frame);
    if (!made) return;
    CV3Place place;
    {
        // The step begins with an empty area, which grows by the bounds of the inserted object.
        // The block ends the step before OnMade() is called.
        CV3UndoStep step(document, view.GetPage(), CV3Bounds());
        place = insertDrawn(document, view, made);
        document.selection.Select(place, CV3Selection::Others::leave);
        step.area.AddRect(made->GetBounds());
    }
    OnMade(place);
}

void V3FrameMaker::Drop() {
    pull.reset();
    ClearSize();
    document.ShowMarks();
}

// A click with a small movement must not draw anything, and users couldn't see an object without width or height.
bool V3FrameMaker::isTooSmall() const {
    constexpr int pixels = 4;
    constexpr double units = 10;
    // Pixels judge the movement at the current zoom, units the size itself. A box of 500 by 8
    // units is too small in any zoom, because one side is enough.
    return isNearPixel(view.GetMapper(), pull->start, pull->end, pixels) ||
           std::abs(double(pull->end.x) - pull->start.x) <= units ||
           std::abs(double(pull->end.y) - pull->start.y) <= units;
}

void V3FrameMaker::ShowSize(SIZE size) const {
    document.ShowStatus(V3StatusPane::distance, distanceText(POINT{size.cx, size.cy}, &view.GetMapper()));
}
void V3FrameMaker::ClearSize() const {
    document.ShowStatus(V3StatusPane::distance, distanceText(std::nullopt, &view.GetMapper()));
    document.ShowStatus(V3StatusPane::radius, radiusText(std::nullopt, &view.GetMapper()));
}

void V3FrameMaker::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!pull) return;
    const POINT start = mapper.DocToDevicePoint(pull->start), end = mapper.DocToDevicePoint(pull->end);
    const Selected black(dc, GetStockPen(StockPen::Black));
    // With a black pen this mode inverts the pixels below, so the lines show on light and dark
    // ground. The caller's mode is put back afterwards.
    const int mode = SetROP2(dc, R2_NOTXORPEN);
    drawShape(dc, GetOutline(frameOf({start.x, start.y, end.x, end.y})));
    drawCross(dc, halfway(start, end));
    SetROP2(dc, mode);
}
