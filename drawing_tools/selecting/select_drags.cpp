// Selecting and transforming objects with the mouse.
#include "KVect5Res_selecting_ids.h"
#include "KVect5Res_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/selecting/select_tool.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace ids = KVect5Res_ids;

namespace {
// Turns presses, movements and releases of the mouse into selections and transformations. A press
// is classified by what lies under it and stored in gesture. Movements go through follow(), which
// decides when the press becomes a drag, snaps the point and updates the readouts. The release
// runs follow() once more and then either treats the gesture as a click or applies it to the
// selection. The mode, the armed operation and the frame decide what a press can grip, and the
// frame is copied into the gesture when a drag begins, so the result is computed from that
// starting state.
constexpr uint32_t onlyToPixels = IVnxDocument::notToGuidelines | IVnxDocument::notToGrid;

// The cursor and the name of the undo step for each kind of drag.
struct Traits {
    UINT cursor = 0; // resource of the library; 0: a system cursor that depends on the handle
    uint32_t step = 0;
};
// Kinds without a step, such as the rubber band, the pivot and distort, are finished in Commit()
// itself and don't reach transform(), which opens the step.
Traits traitsOf(SelectionDrag::Kind kind) {
    switch (kind) {
    case SelectionDrag::move: return {0, ids::MoveObjects};
    case SelectionDrag::scale: return {0, ids::ScaleObjects};
    case SelectionDrag::skew: return {0, ids::SkewObjects};
    case SelectionDrag::turn:
    case SelectionDrag::turnAround: return {ids::TurnObjectsCursor, ids::TurnObjects};
    case SelectionDrag::mirror: return {ids::MirrorCursor, ids::MirrorObjects};
    case SelectionDrag::pivot: return {ids::PivotCursor};
    case SelectionDrag::lineStart:
    case SelectionDrag::lineEnd: return {ids::CornerCursor, ids::ChangeLine};
    case SelectionDrag::distort: return {ids::CornerCursor};
    default: return {};
    }
}

// Handles count from 1 around the box, starting at a corner, so opposite handles share a cursor: 1
// and 5 both give index 0, the diagonal SizeNWSE, and 2 and 6 give SizeNS. Handle 0 must not get
// here with scale, as the index would be negative. A cursor from the resources takes precedence.
HCURSOR cursorOf(SelectionDrag::Kind kind, int handle) {
    if (const UINT own = traitsOf(kind).cursor) return LoadCursor(KmfGetResourceInstExt(), own);
    constexpr StockCursor scaling[] = {StockCursor::SizeNWSE, StockCursor::SizeNS, StockCursor::SizeNESW,
                                       StockCursor::SizeWE};
    switch (kind) {
    case SelectionDrag::move: return LoadCursor(StockCursor::SizeAll);
    case SelectionDrag::scale: return LoadCursor(scaling[(handle - 1) % 4]);
    // Handles 2 and 6 are the horizontal sides, which skew to the left and right; the other two
    // sides skew up and down.
    case SelectionDrag::skew: return LoadCursor(handle % 4 == 2 ? StockCursor::SizeWE : StockCursor::SizeNS);
    default: return nullptr;
    }
}
} // namespace

// ---- a press --------------------------------------------------------------------------------------------------------

CSelectTool::Grip CSelectTool::gripAt(IVnxView& over, IVnxMapper& mapper, POINT inWindow) const {
    // The order of the tests decides which grip wins where several overlap. No kind means that the
    // press isn't on a handle, and OnLButtonDown() then looks for an object.
    if (pageOf(over) != frame.page || mode == Mode::editObject) return {};
    // An armed operation takes a press anywhere on the page of the frame, before handles and
    // objects are considered.
    if (armed) return {armed};
    const auto isUnder = [&](POINT place, int distance) {
        // The place is converted to window pixels before the comparison, so handles are equally
        // easy to hit at any zoom.
        mapper.TransformPoints(&place, &place, 1);
        return isNear(place, inWindow, px(distance));
    };
    if (mode == Mode::distort) {
        // Corners have every other handle number, hence the step of 2. Counting down lets the
        // higher corner win where two coincide.
        for (int corner = fourthCorner; corner >= firstCorner; corner -= 2)
            if (isUnder(GetHandlePoint(frame.distorted, corner), handleReach)) return {Kind::distort, corner};
        return {};
    }
    // The centre is tested before the handles around the frame, so it can still be gripped where
    // it lies on one of them.
    if (mode == Mode::rotate && isUnder(frame.center, handleReach)) return {Kind::pivot};
    if (mode == Mode::scale && frame.isLine) {
        // A line has just its two ends as handles. If both are within reach, the start wins.
        if (isUnder(frame.line[0], reachInPixels)) return {Kind::lineStart};
        return {isUnder(frame.line[1], reachInPixels) ? Kind::lineEnd : Kind::none};
    }
    RECT pixels;
    mapper.TransformRects(&frame.bounds, &pixels, 1);
    // A box without width or height offers no handles for scaling; a press there can still find an
    // object.
    if (mode == Mode::scale && (frame.bounds.width() == 0 || frame.bounds.height() == 0)) return {};
    const int handle = (mode == Mode::rotate ? ClassifyRotateMarkPoint : ClassifyScaleHandlePoint)(pixels, inWindow);
    if (!handle) return {};
    // With Shift, the handles for scaling act like those for rotating: sides skew and corners
    // turn.
    if (mode == Mode::scale && !holdsShift()) return {Kind::scale, handle};
    return {isSide(handle) ? Kind::skew : Kind::turn, handle};
}

// Fills hit just when it returns true. Groups count as one object, and locked or hidden things are
// passed over. The tolerance comes from the mapper, so it suits the zoom of the view.
bool CSelectTool::hitTest(IVnxMapper& mapper, int page, POINT point, tagOBJECTDATA& hit) const {
    uint32_t flags = wholeGroups | notOnLockedLayers | notOnHiddenLayers | notLocked;
    if (mode == Mode::editObject) flags |= unseenTexts; // so that an empty title on a photograph can be filled in
    intptr_t detail = 0;
    return document->HitTest({point, reach(mapper), page, flags}, &hit, &detail) == S_OK;
}

HRESULT CSelectTool::OnLButtonDown(IVnxView& over, POINT at) {
    Holder<IVnxMapper> mapper;
    if (const HRESULT result = over.GetDefaultMapper(mapper.out()); FAILED(result)) return result;
    // Cancelling comes before the new gesture is stored, because OnCancel() empties gesture.
    CancelTrack();
    const Grip grip = gripAt(over, *mapper, at);
    asksOthers = !grip.kind; // the guideline tool can't take a press on a handle
    isMoving = false;
    gesture = {.kind = grip.kind, .handle = grip.handle};
    // In Mode::distort, a press beside the corners keeps no kind and so does nothing. In the other
    // modes it is sorted into selected object, other object or page.
    if (!grip.kind && mode != Mode::distort) {
        // Shift and Ctrl together skip the search for an object, so a rubber band can begin on top
        // of one.
        const bool isForBand = holdsShift() && holdsControl();
        tagOBJECTDATA hit;
        const bool hasHit = !isForBand && hitTest(*mapper, pageOf(over), toDocument(*mapper, at), hit);
        const bool isSelected = hasHit && selection->IsSelected(&hit) == S_OK;
        gesture.kind = isSelected ? Kind::selectedObject : hasHit ? Kind::otherObject : Kind::page;
    }
    // The gesture must be complete before the base class starts tracking, since SetStartPoint()
    // reads its kind.
    return CDragTool::OnLButtonDown(over, at);
}

void CSelectTool::SetStartPoint(POINT& start) {
    // For armed operations, the start is the fixed point from which follow() constrains the angle,
    // so it snaps too. Other drags keep the exact place of the press.
    if (armed && gesture.kind == armed) start = snapped(dragMapper(), start);
    gesture.start = start;
}

HRESULT CSelectTool::OnLButtonDblClk(IVnxView&, POINT) {
    if (mode == Mode::editObject) return S_FALSE;
    // Goes through the command instead of calling editObjects(), so the current tool in the user
    // interface changes as well.
    invokeCommand(commands.get(), UIStates::document, ObjectCommands::editObject);
    return S_OK;
}

// ---- a movement -----------------------------------------------------------------------------------------------------

HRESULT CSelectTool::OnMouseMove(IVnxView& over, POINT at) {
    if (isDragging() || wasRefused) return CDragTool::OnMouseMove(over, at);
    Holder<IVnxMapper> mapper;
    if (const HRESULT result = over.GetDefaultMapper(mapper.out()); FAILED(result)) return result;
    // snapped() works on dragPage, so it has to be set even though no drag is going on.
    dragPage = pageOf(over);
    // While an operation is armed, the readout snaps to everything, as the coming press will.
    // Otherwise it snaps just to pixels.
    const POINT point = snapped(*mapper, toDocument(*mapper, at), armed ? 0 : onlyToPixels);
    ShowPositionReadout(point);
    SetRulerStartMarker(point);
    ClearRulerEndMarker();
    return S_FALSE;
}

// During a drag, the cursor follows the gesture, even when the pointer has left the handle.
// Without a cursor of its own, the tool returns S_FALSE and leaves the choice to others.
HRESULT CSelectTool::OnSetCursor(IVnxView& over) {
    HCURSOR cursor = nullptr;
    if (isDragging()) {
        cursor = cursorOf(gesture.kind, gesture.handle);
    } else if (mode == Mode::editObject) {
        cursor = LoadCursor(KmfGetResourceInstExt(), ids::EditObjectCursor);
    } else {
        HWND window = nullptr;
        Holder<IVnxMapper> mapper;
        POINT at;
        if (FAILED(over.GetHWND(&window)) || FAILED(over.GetDefaultMapper(mapper.out()))) return S_FALSE;
        GetCursorPos(&at);
        // gripAt() expects coordinates of the window, while GetCursorPos() gives those of the
        // screen.
        ScreenToClient(window, &at);
        const Grip grip = gripAt(over, *mapper, at);
        cursor = cursorOf(grip.kind, grip.handle);
    }
    if (cursor) SetCursor(cursor);
    return cursor ? S_OK : S_FALSE;
}

HRESULT CSelectTool::OnModifierDown(uint32_t) {
    // A modifier changes the result of a drag and the meaning of the handles, so either is worked
    // out again without waiting for the mouse to move.
    isDragging() ? TrackAgain() : RefreshCursorAtPointer();
    return S_FALSE;
}

// Searches for the object again, since an undo may have removed it since the press.
bool CSelectTool::selectAt(IVnxMapper& mapper, int page, POINT point) const {
    tagOBJECTDATA hit;
    if (!hitTest(mapper, page, point, hit)) return false;
    // The brackets make deselecting and selecting one change. Nothing may return between them, or
    // the change would stay open.
    selection->Control(IVnxSelection::beginChanges);
    selection->DeselectAll();
    const HRESULT result = selection->SelectObject(&hit);
    selection->Control(IVnxSelection::endChanges);
    return result == S_OK;
}

// Returns true as soon as the press has become a drag.
bool CSelectTool::becomesDrag(IVnxMapper& mapper, POINT current) {
    // Once begun, a drag stays one, even when the pointer returns to its start.
    if (isMoving) return true;
    const bool copies = gesture.kind == Kind::selectedObject && holdsControl(); // copying begins with the first pixel
    if (isNear(current, gesture.start, copies ? 0 : reach(mapper))) return false;
    if (mode == Mode::editObject) { // in this mode, only clicks count
        // Without a kind, click() does nothing in this mode, so moving away and back to the start
        // doesn't open the object either.
        gesture.kind = Kind::none;
        return false;
    }
    // These tests run in order and build on each other: an object that wasn't selected becomes the
    // selected one and then, in the next test, a move. If it can't be found any more, the press
    // becomes a rubber band.
    if (gesture.kind == Kind::page) gesture.kind = Kind::rubberBand;
    if (gesture.kind == Kind::otherObject)
        gesture.kind = selectAt(mapper, dragPage, gesture.start) ? Kind::selectedObject : Kind::rubberBand;
    if (gesture.kind == Kind::selectedObject) {
        leaveRotating();
        gesture.kind = Kind::move;
    }
    if (mode == Mode::scale)
        // The centre of rotation is only visible in Mode::rotate.
        frame.center = GetHandlePoint(frameAround(frame.bounds), center);
    // The frame is copied after selecting and leaving rotation, both of which can change it. Later
    // movements are computed from these copies, so snapping and rounding don't add up.
    gesture.frame = frame.bounds;
    gesture.line = frame.line;
    gesture.center = frame.center;
    isMoving = true;
    if (const HCURSOR cursor = cursorOf(gesture.kind, gesture.handle)) SetCursor(cursor);
    return true;
}

// Called for movements and again by Commit(). It replaces current with the snapped point, so the
// caller goes on with the same point as the gesture.
void CSelectTool::follow(IVnxMapper& mapper, POINT& current) {
    // The raw point is stored first because snappedMove() starts from it; the snapped one replaces
    // it further down.
    gesture.current = current;
    gesture.isConstrained = holdsControl();
    if (!becomesDrag(mapper, current)) return;
    const SnapRules rules = {&mapper, dragPage};
    switch (gesture.kind) {
    case Kind::rubberBand:
    case Kind::skew:
    case Kind::turn: break;
    case Kind::move: current = snappedMove(mapper); break;
    case Kind::scale: current = snappedHandle(mapper, current); break;
    case Kind::lineStart:
    case Kind::lineEnd:
    case Kind::turnAround:
    case Kind::mirror: {
        const bool isLine = gesture.kind == Kind::lineStart || gesture.kind == Kind::lineEnd;
        // The end of a line is constrained relative to its other end, while a mirror axis or a
        // turn is constrained relative to the press.
        const POINT from = isLine ? gesture.fixedPoint() : gesture.start;
        current = SnapWithAngleConstraint(*document, rules, from, current, gesture.isConstrained);
        break;
    }
    default: current = snapped(mapper, current);
    }
    gesture.current = current;
    if (gesture.kind == Kind::distort) {
        // Starts from the undragged corners each time. frame.distorted itself doesn't change until
        // the release, so a cancelled drag leaves it as it was.
        dragged = frame.distorted;
        ApplyHandleDrag(dragged, gesture.handle, current, true);
    }
    showReadouts();
}

// Returns the point unchanged unless the document reports S_OK. It uses dragPage, which must be
// set before the call, and distances may be null.
POINT CSelectTool::snapped(IVnxMapper& mapper, POINT point, uint32_t flags, POINT* distances) const {
    POINT result = point;
    const SnapRules rules = {&mapper, dragPage, flags};
    return document->SnapPoint(rules, &point, &result, distances) == S_OK ? result : point;
}

// Snaps the nearer one of two opposite corners, separately for each axis. If neither snaps, the first corner snaps to
// the pixels.
POINT CSelectTool::snappedMove(IVnxMapper& mapper) const {
    // For example, a frame from x = 1000 to 3000 dragged by 95 has its sides at 1095 and 3095. If
    // the left one snaps to 1100 and the right one to 3115, the left is nearer and the result is
    // the pointer moved by 5 more.
    const POINT way = {gesture.current.x - gesture.start.x, gesture.current.y - gesture.start.y};
    const POINT corners[] = {{gesture.frame.left + way.x, gesture.frame.top + way.y},
                             {gesture.frame.right + way.x, gesture.frame.bottom + way.y}};
    POINT places[2], distances[2];
    for (int i = 0; i < 2; ++i) {
        // Presetting both axes shows later which of them snapped. Pixels are excluded here, since
        // they would otherwise compete with guidelines and the grid.
        distances[i] = {IVnxDocument::notSnapped, IVnxDocument::notSnapped};
        places[i] = snapped(mapper, corners[i], IVnxDocument::notToPixels, &distances[i]);
    }
    const POINT onPixel = snapped(mapper, corners[0], onlyToPixels);
    const auto shift = [&](LONG POINT::*axis) {
        // Relies on notSnapped being larger in size than real distances, so a corner that did snap
        // wins over one that didn't. With equal distances, the second corner is taken.
        const int nearer = std::abs(distances[0].*axis) < std::abs(distances[1].*axis) ? 0 : 1;
        if (distances[nearer].*axis == IVnxDocument::notSnapped) return onPixel.*axis - corners[0].*axis;
        return places[nearer].*axis - corners[nearer].*axis;
    };
    // The result is a position of the pointer, not of a corner, because the gesture measures the
    // movement from its start.
    return {gesture.current.x + shift(&POINT::x), gesture.current.y + shift(&POINT::y)};
}

POINT CSelectTool::snappedHandle(IVnxMapper& mapper, POINT point) const {
    const bool hasProportions = gesture.frame.width() != 0 && gesture.frame.height() != 0;
    // Sides change one dimension, and Ctrl frees the proportions here, despite the name of the
    // flag. A box without width or height has no proportions to keep.
    if (isSide(gesture.handle) || gesture.isConstrained || !hasProportions) return snapped(mapper, point);
    // The handle stays on the diagonal. The coordinate that snaps from the larger distance determines the other one.
    POINT distances = {IVnxDocument::notSnapped, IVnxDocument::notSnapped};
    const POINT onDiagonal = gesture.proportional(point), place = snapped(mapper, onDiagonal, 0, &distances);
    const auto isFarther = [](LONG one, LONG other) {
        return one != IVnxDocument::notSnapped &&
               (other == IVnxDocument::notSnapped || std::abs(one) > std::abs(other));
    };
    // If x snaps by 8 and y by 3, x is kept and y is computed from the proportions, then moved
    // just to a pixel. Using both snapped values would leave the diagonal.
    if (isFarther(distances.x, distances.y))
        return {place.x, snapped(mapper, gesture.proportionalAtX(place.x), onlyToPixels).y};
    if (isFarther(distances.y, distances.x))
        return {snapped(mapper, gesture.proportionalAtY(place.y), onlyToPixels).x, place.y};
    // Reached when both distances are equal or neither axis has snapped.
    return place;
}

// Everything shown is derived from gesture, so follow() calls this after storing the snapped
// point.
void CSelectTool::showReadouts() {
    const POINT from = gesture.start, to = gesture.current;
    const Quadrilateral corners = gesture.transformedFrame();
    if (gesture.kind == Kind::move || gesture.kind == Kind::scale) {
        SetRulerStartMarker(corners[0]);
        SetRulerEndMarker(corners[2]);
    }
    switch (gesture.kind) {
    case Kind::rubberBand:
        ShowPositionReadout(to);
        ShowSizeReadout({to.x - from.x, to.y - from.y});
        break;
    case Kind::move:
        ShowPositionReadout(corners[0]);
        ShowSizeReadout({to.x - from.x, to.y - from.y});
        break;
    case Kind::scale:
        ShowPositionReadout(to);
        // A handle dragged past the opposite side swaps the corners, which would give negative
        // sizes.
        ShowSizeReadout({std::abs(corners[2].x - corners[0].x), std::abs(corners[2].y - corners[0].y)});
        break;
    case Kind::skew: ShowPositionReadout(to); break;
    case Kind::lineStart:
    case Kind::lineEnd: ShowDrag(gesture.fixedPoint(), to); break;
    case Kind::turn:
    case Kind::pivot: ShowDrag(gesture.center, to); break;
    case Kind::distort: ShowDrag(GetHandlePoint(frame.distorted, gesture.handle), to); break;
    default: ShowDrag(from, to);
    }
    if (gesture.hasAngle()) ShowAngleReadout(float(gesture.angle()));
}

// ---- the release ----------------------------------------------------------------------------------------------------

HRESULT CSelectTool::Commit(IVnxMapper& mapper, POINT, POINT end) {
    // Applies the place of the release and the modifiers held at that moment, which may differ
    // from the last movement.
    follow(mapper, end);
    // Empties gesture before anything is applied, so calls made from here on find no drag in
    // progress; done keeps the values.
    const SelectionDrag done = std::exchange(gesture, {});
    // A press that never became a drag is a click. isMoving is reset in both cases.
    if (!std::exchange(isMoving, false)) return click(mapper, done.kind, end);
    ClearRulerEndMarker();
    ClearSizeReadout();
    switch (done.kind) {
    case Kind::rubberBand: {
        const RECT band = boxBetween(done.start, done.current);
        leaveRotating();
        return selection->SelectInRect(dragPage, &band, holdsShift());
    }
    // Moving the centre changes just the marks of the tool and not the document, so there is no
    // undo step.
    case Kind::pivot: changeMarks([&] { frame.center = done.current; }); return S_OK;
    case Kind::distort: {
        const Quadrilateral after = dragged;
        const HRESULT result = selection->ApplyToObjects(frame.distorted.data(), after.data());
        // The mode is checked again after the call, because applying the change may have ended
        // Mode::distort. The new corners are then no longer wanted.
        if (SUCCEEDED(result) && mode == Mode::distort) changeMarks([&] { frame.distorted = after; });
        return result;
    }
    default: break;
    }
    // An armed operation is good for one drag and is disarmed before the objects change.
    if (armed == done.kind) arm(Kind::none);
    return transform(done);
}

void CSelectTool::OnCancel() {
    // Cancelling uses up an armed operation just when its drag had begun. The test needs the
    // gesture, so it comes before the reset.
    if (isMoving && armed && armed == gesture.kind) arm(Kind::none);
    gesture = {};
    isMoving = false;
}

// A click on a selected object switches between scaling and rotating; with Shift it goes to
// SelectAtPoint() like a click on any other object. Shift on the empty page keeps the selection. A
// click with an armed operation does nothing, so the operation stays armed.
HRESULT CSelectTool::click(IVnxMapper& mapper, Kind on, POINT point) {
    const bool extends = holdsShift(), isObject = on == Kind::selectedObject || on == Kind::otherObject;
    if (mode == Mode::editObject) {
        if (on == Kind::otherObject) editObjectAt(mapper, dragPage, point);
        return S_OK;
    }
    if (on == Kind::selectedObject && !extends) {
        setMode(mode == Mode::rotate ? Mode::scale : Mode::rotate);
    } else if (isObject) {
        leaveRotating();
        return selection->SelectAtPoint(dragPage, &point, reach(mapper), extends);
    } else if (on == Kind::page && !extends) {
        leaveRotating();
        return selection->DeselectAll();
    }
    return S_OK;
}

bool CSelectTool::transformsCopy() const {
    return isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::transformsCopy);
}

// Ctrl copies the objects when they are moved. In other drags, it constrains angles or allows changing the proportions.
HRESULT CSelectTool::transform(const SelectionDrag& done) {
    // A drag without a matrix ends here, before the undo step is opened, and leaves no empty step
    // behind.
    const auto matrix = done.matrix();
    if (!matrix) return S_FALSE;
    // Scaling and dragging the ends of a line change the objects themselves, even when the switch
    // for copies is on.
    const bool neverCopies = done.kind == Kind::scale || done.kind == Kind::lineStart || done.kind == Kind::lineEnd;
    const bool copies = !neverCopies && (transformsCopy() || (done.kind == Kind::move && holdsControl()));
    const UndoStep step(document, traitsOf(done.kind).step);
    return copies ? selection->Duplicate(&*matrix) : selection->Transform(&*matrix);
}
