/*
 * Lets the user move, resize and rotate an object through handles on its frame. OnPress() finds
 * the handle, TrackPoint() computes `dragged` from the unchanged `frame` for each pointer
 * position, and Commit() has the result written. writeObject() then applies the record and reads
 * it back, so that `frame` matches the object again. Derived tools read and write the data behind
 * the frame, and their own handles take part in the same sequence.
 */
#include "drawing_tools/shapes/frame_tool.h"

#include <cmath>

#include "KVect5Res_tools_ids.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
constexpr COLORREF gray = 0xC0C0C0;

void drawTurnHandle(HDC dc, POINT center, POINT at, ArrowStyle style) {
    const CPen pen = CreatePen(PS_SOLID, 0, gray);
    const Selected line(dc, pen);
    const POINT ends[] = {center, at};
    Polyline(dc, ends);
    DrawDirectionMarker(dc, center, at, style);
}
} // namespace

// ---- the object -----------------------------------------------------------------------------------------------------

HRESULT CFrameTool::OnAttach(HWND mainFrame) {
    HRESULT result = CObjectTool::OnAttach(mainFrame);
    // A step runs only after a plain S_OK, so S_FALSE stops the sequence too. The host learns the
    // edit mode last, when the object has turned out to be readable.
    if (result == S_OK) result = ReloadObject(false);
    if (result == S_OK) putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(mode));
    return result;
}

HRESULT CFrameTool::ReloadObject(bool redraw) {
    std::optional<RecordBlock> record;
    const HRESULT result = readObject(*object, 0, IVnxDrawObject::withoutStyles, record);
    if (FAILED(result)) return result;
    // Stays a failure if the frame can't be read. readRecord() is called after the frame has been
    // set, so derived tools can use `frame` in it.
    HRESULT read = E_FAIL;
    const auto take = [&] {
        if (readFrame(*record->header(), frame)) read = readRecord(*record->header());
        dragged = frame;
    };
    redraw ? changeMarks(take) : take();
    return read;
}

HRESULT CFrameTool::writeObject(RecordBlock& record, uint32_t step) {
    HRESULT result = E_FAIL;
    // The whole change happens inside changeMarks(), because the positions of the handles depend
    // on `frame`. If the object refuses the data, the old frame stays.
    changeMarks([&] {
        // Lives until the end of the lambda and so covers the change to the object.
        const UndoStep undo(document, step);
        result = ApplyObjectData(record.header(), true);
        if (FAILED(result) || !readFrame(*record.header(), frame)) return;
        dragged = frame;
        result = readRecord(*record.header());
    });
    return result;
}

// ---- places ---------------------------------------------------------------------------------------------------------

POINT CFrameTool::toView(IVnxMapper& mapper, POINT point) {
    POINT pixel;
    mapper.TransformPoints(&point, &pixel, 1);
    return pixel;
}
POINT CFrameTool::snapped(POINT point) const {
    POINT result = point;
    // Any result but S_OK means that the point stays where it was.
    return document->SnapPoint({&dragMapper(), dragPage}, &point, &result, nullptr) == S_OK ? result : point;
}
POINT CFrameTool::turnHandle(const ObjectFrame& of) {
    // Lies between the centre and the right side and turns with the frame. For a frame from 0,0 to
    // 200,100, the centre is 100,50 and the side handle 200,50, so this is 150,50.
    return halfway(GetHandlePoint(of, center), GetHandlePoint(of, 4));
}

CFrameTool::Hit CFrameTool::hitAt(IVnxMapper& mapper, POINT inWindow) const {
    // The order decides which handle wins where several overlap: those of the derived tool, then
    // the one for turning, then the frame.
    if (const int own = ownHandleAt(mapper, inWindow)) return {Part::own, own};
    if (isAtHandle(toView(mapper, turnHandle(frame)), inWindow)) return {Part::turn};
    ObjectFrame pixels;
    // The frame is tested in pixels, like the pointer, so the handles can be hit equally well at
    // each zoom level.
    mapper.TransformPoints(frame.data(), pixels.data(), 4);
    const int handle = ClassifyRectPoint(pixels, inWindow);
    return {handle ? Part::handle : Part::none, handle};
}

HCURSOR CFrameTool::cursorFor(const Hit& hit) const {
    const auto load = [](UINT id) { return LoadCursor(KmfGetResourceInstExt(), id); };
    switch (hit.part) {
    case Part::own: return ownCursor();
    case Part::turn: return load(ids::TurnCursor);
    case Part::handle:
        return load(hit.handle == center ? ids::CenterCursor
                    : isSide(hit.handle) ? ids::SideCursor
                                         : ids::CornerCursor);
    default: return nullptr;
    }
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CFrameTool::OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    if (!isOnPage(view)) return;
    ObjectFrame pixels;
    mapper.TransformPoints(frame.data(), pixels.data(), 4);
    // Relies on the numbering of the handles: corners and sides come first, and the centre has the
    // highest number.
    for (int handle = firstCorner; handle <= center; ++handle)
        DrawHandle(dc, GetHandlePoint(pixels, handle),
                   isSide(handle) ? HandleStyle::smallSquare : HandleStyle::largeSquare);
    drawTurnHandle(dc, toView(mapper, GetHandlePoint(frame, center)), toView(mapper, turnHandle(frame)),
                   ArrowStyle::outline);
    drawOwnHandles(dc, mapper);
}

void CFrameTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT) {
    // Before the pointer has left the place of the press, a release changes nothing, so there is
    // nothing to preview either.
    if (!hasLeft) return;
    DrawOutline(dc, mapper, *outline());
    if (taken.part == Part::own) return drawOwnHandle(dc, mapper);
    if (taken.part == Part::turn)
        return drawTurnHandle(dc, toView(mapper, GetHandlePoint(dragged, center)), toView(mapper, turnHandle(dragged)),
                              ArrowStyle::filled);
    DrawHandle(dc, toView(mapper, GetHandlePoint(dragged, taken.handle)),
               isSide(taken.handle) ? HandleStyle::smallFilledSquare : HandleStyle::largeFilledSquare);
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CFrameTool::OnHover(IVnxMapper& mapper, POINT inWindow) { overHandle = cursorFor(hitAt(mapper, inWindow)); }

HRESULT CFrameTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    pressed = inWindow;
    hasLeft = false;
    // Drops what is left of an earlier drag. A press beside all handles is accepted as well;
    // `taken` is then `none`, and Commit() returns S_FALSE.
    dragged = frame;
    taken = hitAt(mapper, inWindow);
    return S_OK;
}

HRESULT CFrameTool::BeginFeedback() {
    // Takes the state that the host shows at the start. During the drag, OnCommand() flips these
    // copies.
    keepsSides = isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::alternative);
    isConstrained = isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::constrained);
    return S_OK;
}

void CFrameTool::SetStartPoint(POINT& start) {
    // Starts exactly at the handle, although the press may have been a few pixels beside it.
    if (taken.part == Part::handle) start = GetHandlePoint(frame, taken.handle);
}

void CFrameTool::TrackPoint(POINT& current) {
    constexpr int still = 2;
    // Once the pointer has left, the drag goes on even if it returns. After a press at 100,100,
    // moving to 101,101 does nothing, 110,100 starts the drag, and back at 100,100 it is still
    // running. The comparison is in pixels, hence toView().
    hasLeft = taken.part != Part::none && (hasLeft || !isNear(toView(dragMapper(), current), pressed, still));
    if (!hasLeft) return;
    if (taken.part == Part::turn) return turn(current);
    if (taken.part == Part::own) return trackOwnHandle(taken.handle, current);
    current = snapped(current);
    // Starts again from the stored frame each time; otherwise the changes of successive pointer
    // moves would add up.
    dragged = frame;
    ApplyHandleDrag(dragged, taken.handle, current, !keepsSides);
    onFrameDragged();
    ShowDrag(dragStart(), current);
}

void CFrameTool::turn(POINT& current) {
    const POINT middle = GetHandlePoint(frame, center);
    current = SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, middle, current, isConstrained);
    // The rotation is the difference between the directions of the pointer and of the undragged
    // handle, both seen from the centre. If the object is already turned by 10 degrees and the
    // pointer is at 30, it turns by another 20.
    const double angle = double(mrGetAngleRad(middle, current)) - mrGetAngleRad(middle, turnHandle(frame));
    tagTRANSFORMMATRIX2D matrix;
    mtMakeRotationMatrixRad(&matrix, nullptr, middle.x, middle.y, angle);
    mtTransformPoint(frame.data(), dragged.data(), 4, &matrix);
    ShowPositionReadout(current);
    ShowAngleReadout(float(angle * 180 / M_PI));
    SetRulerStartMarker(current);
}

void CFrameTool::SetEndPoint(POINT& end) {
    // Handles the final position like any other, so that Commit() writes a frame that belongs to
    // the point of release.
    TrackPoint(end);
    ClearRulerEndMarker();
}

HRESULT CFrameTool::Commit(IVnxMapper&, POINT, POINT) {
    // Clears the flag as well, so a drag is written once. A mere click ends here without an undo
    // step.
    if (!std::exchange(hasLeft, false)) return S_FALSE;
    return taken.part == Part::own ? commitOwnHandle() : writeFrame(dragged);
}

// ---- keys and commands ----------------------------------------------------------------------------------------------

// The keys invoke the commands for these options, so that the host shows them. OnCommand() then switches them.
HRESULT CFrameTool::OnModifierDown(uint32_t key) {
    // Holds its own reference, so the second call doesn't depend on what the first command does to
    // the member.
    const Holder<IVnxUIManager> manager = commands;
    // The command toggles the option, so a held key that reports several presses must invoke it
    // just once. OnModifierUp() toggles it back only if a press was counted here.
    if (key & anyControl && !std::exchange(hasSwitchedOption, true))
        invokeCommand(manager.get(), UIStates::document, ObjectCommands::constrained);
    if (key & anyShift) invokeCommand(manager.get(), UIStates::document, ObjectCommands::alternative);
    return S_FALSE;
}
HRESULT CFrameTool::OnModifierUp(uint32_t key) {
    const Holder<IVnxUIManager> manager = commands;
    if (key & anyControl && std::exchange(hasSwitchedOption, false))
        invokeCommand(manager.get(), UIStates::document, ObjectCommands::constrained);
    if (key & anyShift) invokeCommand(manager.get(), UIStates::document, ObjectCommands::alternative);
    return S_FALSE;
}

HRESULT CFrameTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document)) return CObjectTool::OnCommand(command);
    // Points to the flag that belongs to the command; null sends all other commands to the base
    // class.
    bool* const option = command.item == ObjectCommands::constrained   ? &isConstrained
                         : command.item == ObjectCommands::alternative ? &keepsSides
                                                                       : nullptr;
    if (!option) return CObjectTool::OnCommand(command);
    *option = !*option;
    // Repeats the tracking, so the new option takes effect while the pointer rests.
    TrackAgain();
    return S_OK;
}
