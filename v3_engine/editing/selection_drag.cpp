/*
 * Turns a press, movements and a release into a new selection, a move or a scaling. Press()
 * decides between a handle, an object and the empty page, and stores the starting rectangle in
 * `from`. Move() computes `to` from that start each time, so rounding doesn't add up over a drag.
 * Until the release the objects stay unchanged: only the dragged frame and the marks follow the
 * mouse. Release() then applies the way from `from` to `to` in one command, whereas Drop() alone
 * gives the drag up.
 */
#include "v3_engine/editing/selection_drag.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/theme.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/selection_summary.h"

namespace {
constexpr int handles = 8;
// Handles count from 1 around the box, so the opposite one is four further: 1 gives 5, and 6 gives
// 9 % 8 + 1 = 2. It must not be called with 0.
int acrossFrom(int handle) { return (handle + handles / 2 - 1) % handles + 1; }
} // namespace

RECT V3SelectionDrag::box() const {
    const CV3Bounds shapes = V3SelectionSummary(document.selection).shapes;
    return {shapes.left, shapes.top, shapes.right, shapes.bottom};
}

// The second value is the document length of one pixel, so it changes with the zoom.
V3Pointer V3SelectionDrag::pointerAt(POINT point) const {
    return {point, double(view.GetMapper().DeviceToDocLengthX(1))};
}

bool V3SelectionDrag::IsOnEmptyPage(const V3Mouse& mouse) const {
    return handleAt(mouse.pixel) == 0 && !findObject(view.GetPage(), pointerAt(mouse.point)).place.object;
}

// Ignores handles that are in the same place as the opposite one, as those above and below a horizontal line.
int V3SelectionDrag::handleAt(POINT pixel) const {
    // A selection on another page has no handles in this view.
    if (document.selection.GetCount(*view.GetPage()) == 0) return 0;
    const Frame frame = frameOf(box());
    for (int each = 1; each <= handles; ++each) {
        const POINT at = handlePoint(frame, each);
        if (at != handlePoint(frame, acrossFrom(each)) && isNearPixel(view.GetMapper().DocToDevicePoint(at), pixel))
            return each;
    }
    return 0;
}

bool V3SelectionDrag::Press(const V3Mouse& mouse) {
    pressed = mouse;
    handle = handleAt(mouse.pixel);
    CV3Selection& selection = document.selection;
    // Handles are tried before objects, so a handle can be gripped even where it lies over another
    // object.
    if (handle != 0) {
        drag = Drag::handle;
    } else if (const CV3Place found = findObject(view.GetPage(), pointerAt(pressed.point)).place; found.object) {
        drag = Drag::selection;
        // This must be known before Click(), which selects the object in either case. Deselecting
        // waits for the release, since the press may also begin a move of the whole selection.
        deselects = mouse.shift && found.object->tags & CV3ObjectNode::selected;
        selection.Click(view.GetPage(), pointerAt(pressed.point),
                        mouse.shift ? CV3Selection::Others::stay : CV3Selection::Others::leave,
                        CV3Selection::Again::keeps);
    } else {
        drag = Drag::emptyPage;
        if (!mouse.shift) selection.Clear();
    }
    // The box is computed after the click, so it includes an object that was just selected.
    from = to = drag == Drag::emptyPage ? RECT{mouse.point.x, mouse.point.y, mouse.point.x, mouse.point.y} : box();
    return true;
}

// Each axis has a factor, measured from the point that stays fixed. With a box from 1 to 5 across
// and 1 to 3 down, dragging the corner 53 to 95 gives (9 - 1) / (5 - 1) = 2 and (5 - 1) / (3 - 1)
// = 2. Dragging past the fixed point gives a negative factor, which mirrors the objects, so the
// result isn't put in order.
RECT V3SelectionDrag::scaled(const V3Mouse& mouse) const {
    const Frame frame = frameOf(from);
    const POINT dragged = handlePoint(frame, handle), aim = aimedPoint(document, view, mouse);
    const POINT fixed = mouse.shift ? halfway(frame[0], frame[2]) : handlePoint(frame, acrossFrom(handle));
    const auto factor = [](LONG fixedAt, LONG was, LONG now) {
        // A handle in the middle of a side is level with the fixed point on one axis. That axis
        // keeps its size, and a division by zero is avoided.
        return was == fixedAt ? 1 : (double(now) - fixedAt) / (double(was) - fixedAt);
    };
    double across = factor(fixed.x, dragged.x, aim.x), down = factor(fixed.y, dragged.y, aim.y);
    if (mouse.control && dragged.x != fixed.x && dragged.y != fixed.y) {
        // The larger factor wins but each axis keeps its own sign: 2 and 1.5 become 2 and 2, -2
        // and 1.5 become -2 and 2.
        const double larger = std::max(std::abs(across), std::abs(down));
        across = std::copysign(larger, across);
        down = std::copysign(larger, down);
    }
    const auto moved = [](LONG fixedAt, LONG at, double part) {
        return cut(fixedAt + std::round((double(at) - fixedAt) * part));
    };
    return {moved(fixed.x, from.left, across), moved(fixed.y, from.top, down), moved(fixed.x, from.right, across),
            moved(fixed.y, from.bottom, down)};
}

void V3SelectionDrag::Move(const V3Mouse& mouse) {
    // Stays true once the pointer has left the pressed pixel's surroundings, so coming back to the
    // start is still a drag and not a click.
    isMoved |= !isNearPixel(mouse.pixel, pressed.pixel);
    if (drag == Drag::nothing || !isMoved) return;
    if (drag == Drag::emptyPage) {
        to = {from.left, from.top, mouse.point.x, mouse.point.y};
    } else if (drag == Drag::handle) {
        const RECT box = scaled(mouse);
        const bool isFlat =
            (box.left == box.right && from.left != from.right) || (box.top == box.bottom && from.top != from.bottom);
        if (!isFlat) to = box; // a flat selection couldn't be enlarged again
    } else {                   // the upper left corner snaps to guide lines and the grid
        V3Mouse corner = mouse;
        const POINT start = {from.left, from.top};
        // The corner is moved as far as the pointer: with the corner at 11, a drag from 22 to 34
        // aims at 23.
        corner.point = moved(start, pressed.point, mouse.point);
        const POINT at = aimedPoint(document, view, corner, start);
        // The size is taken over from the start, so snapping can't change it.
        to = {at.x, at.y, at.x + from.width(), at.y + from.height()};
        if (!picture || !picture->IsFor(view.GetMapper())) picture.emplace(document, view.GetMapper());
    }
    if (drag != Drag::emptyPage) document.selection.draggedFrame = frameOf(to);
    constexpr int corner = 1, opposite = 5;
    // The point shown to the user is the one that follows the mouse: the gripped handle, the far
    // corner of a selection rectangle, or the upper left corner of moved objects.
    const int told = drag == Drag::handle ? handle : drag == Drag::emptyPage ? opposite : corner;
    showPointing(document, view, handlePoint(frameOf(to), told), handlePoint(frameOf(from), told));
    document.ShowMarks();
}

void V3SelectionDrag::Release(const V3Mouse& mouse) {
    // The release may be somewhere else than the last movement, so `to` is brought up to date
    // first.
    Move(mouse);
    const Drag what = drag;
    // Drop() resets `drag`, hence the copy above, but leaves `from`, `to` and `isMoved` for the
    // code below. It comes before the change, so no dragged frame is left when the document
    // changes.
    Drop();
    using Selection = CV3Selection;
    if (!isMoved) {
        if (deselects)
            document.selection.Click(view.GetPage(), pointerAt(pressed.point), Selection::Others::stay,
                                     Selection::Again::deselects);
    } else if (what == Drag::emptyPage) {
        // A rectangle drawn to the left or upwards has its sides swapped until here.
        document.selection.SelectInside(view.GetPage(), inOrder(to),
                                        pressed.shift ? Selection::Others::stay : Selection::Others::leave);
    } else if (what != Drag::nothing && to != from) {
        what == Drag::handle ? scaleSelection(document, from, to) : moveSelection(document, way());
    }
}

void V3SelectionDrag::Drop() {
    drag = Drag::nothing;
    isOver = true;
    document.selection.draggedFrame.reset();
    hidePointing(document, view);
    document.ShowMarks();
}

void V3SelectionDrag::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!isMoved) return;
    if (drag == Drag::emptyPage) {
        const V3DottedLines lines(dc);
        drawShape(dc, rectanglePath(frameOf(mapper.DocToDeviceRect(to))));
    }
    // The picture exists here, since Move() makes it in the same call that first sets `isMoved`
    // for a selection. If it can't be drawn, outlines are drawn instead, unless there are too many
    // objects.
    if (drag != Drag::selection || picture->Draw(dc, mapper, way())) return;
    const std::vector<CV3Place>& objects = document.selection.GetObjects();
    if (objects.size() >= tooManyToShow) return;
    // Not inverting, since the frame inverts and may be in the same place.
    const CPen plain = CreatePen(PS_SOLID, 0, GetSysColor(COLOR_HIGHLIGHT));
    const Selected pen(dc, plain);
    for (const CV3Place& place : objects)
        Polyline(dc, mapper.DocToDevicePoints((*place.object)->GetPath(), CV3Mapper::Points::merged, way()));
}

StockCursor V3SelectionDrag::GetCursor(const V3Mouse& mouse) const {
    if (drag == Drag::selection) return StockCursor::SizeAll;
    // While a handle is dragged its own cursor stays, even if the pointer is over another handle.
    switch (drag == Drag::handle ? handle : handleAt(mouse.pixel)) {
    case 1:
    case 5: return StockCursor::SizeNWSE;
    case 2:
    case 6: return StockCursor::SizeNS;
    case 3:
    case 7: return StockCursor::SizeNESW;
    case 4:
    case 8: return StockCursor::SizeWE;
    default: return StockCursor::Arrow;
    }
}
