/*
 * Lets the user reshape a text by dragging handles and change its layout by commands. OnPress
 * notes the handle, TrackPoint snaps the pointer and decides whether the drag counts, and both
 * DrawFeedback and Commit get the new place from dragged(), so the preview matches the result.
 * dragged() works on the copy that now() makes. write() and setFlags() store the outcome in an
 * undo step and reload the object, and a successful reload publishes the flags to the host's
 * commands. Those commands come back through OnCommand, which merges their bits into the flags.
 */
#include "drawing_tools/texts/text_frame_tool.h"

#include <cmath>

#include "KVect5Res_text_tools_ids.h"
#include "KVect5Res_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/measure.h"
#include "drawing/objects/text_style.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/quadrilateral.h"
#include "drawing_tools/texts/text_commands.h"
#include "drawing_tools/texts/text_record.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace ids = KVect5Res_ids;

namespace {
// The bits of the text's flags that a command changes: switches set all of them, layouts set those in their data.
struct FlagCommand {
    int item;
    uint32_t bits;
};
constexpr FlagCommand switches[] = {{TextCommands::breaksLines, TextPlace::inFrame},
                                    {TextCommands::optionA, 0x40000000},
                                    {TextCommands::optionB, 0x10000000}};
constexpr FlagCommand layouts[] = {{TextCommands::frameLayout, 0xF},
                                   {TextCommands::letterLayout, 0xF00},
                                   {TextCommands::verticalLayout, TextPlace::verticalMask}};

// Keeps the ratio between the text's own units and the document. A size of 200 on a side that
// grows from 100 to 150 gives 200 * 150 / 100 = 300 before cutHalf. A side without length has no
// ratio, so its new length is taken as the size. The result is at least 1, so a frame does not
// collapse to size zero.
int32_t scaled(int32_t size, double now, double before) {
    return std::max(cutHalf(before > 0 ? size * now / before : now), 1);
}
} // namespace

// ---- the text -------------------------------------------------------------------------------------------------------

HRESULT CTextFrameHandlesTool::OnAttach(HWND mainFrame) {
    const HRESULT result = CTextToolBase::OnAttach(mainFrame);
    // Takes the state that the command already has. From then on OnCommand flips the member each
    // time the command arrives.
    isFree = isSwitchedOn(commands.get(), UIStates::document, TextCommands::turnsSides);
    return result;
}

// The commands are updated from the flags in `place`, so this waits until the object was read.
// After a failed reload they keep their state.
HRESULT CTextFrameHandlesTool::ReloadObject(bool redraw) {
    const HRESULT result = CTextToolBase::ReloadObject(redraw);
    if (SUCCEEDED(result)) publish();
    return result;
}

CTextFrameHandlesTool::Place CTextFrameHandlesTool::now() const {
    // The frame is a parallelogram, and its fourth corner follows from the other three. With
    // origin (0,0), along (100,0) and down (0,40) it is (100,40). The corners are stored in the
    // order origin, along, far, down, and turnSide() and stretch() depend on these indices.
    const POINT far = {place.along.x + place.down.x - place.origin.x, place.along.y + place.down.y - place.origin.y};
    // The path is copied because a drag transforms it in place, while `frameLine` must keep the
    // stored shape for at() and the next preview.
    return {.frame = {place.origin, place.along, far, place.down},
            .own = {place.width, place.height},
            .path = OutlineHolder(CopyMegaPPLine(frameLine.get()))};
}

// Stores frame, path, flags and, unless it is noStyle, a text style. The object is read again
// after a failure too, so that the members match what the document holds. The result is that of
// the change, not of the reload.
HRESULT CTextFrameHandlesTool::write(const Place& next, uint32_t flags, int32_t style) {
    auto changed = makeTextRecord(next.frame, flags, next.path.get(), IVnxStyleList::noStyle, next.own);
    HRESULT result = E_FAIL;
    {
        // Record and style belong to one step, so a single undo takes back both. The block closes
        // the step before the reload.
        const UndoStep step(document, ids::ChangeTextFrame);
        result = ApplyObjectData(changed.header(), true);
        if (SUCCEEDED(result) && style != IVnxStyleList::noStyle)
            result = changeObject(Redraw::selected, [&] { return object->SetStyle(textRole, style); });
    }
    ReloadObject(true);
    return result;
}

// ---- places ---------------------------------------------------------------------------------------------------------

CTextFrameHandlesTool::Handle CTextFrameHandlesTool::opposite(Handle handle) {
    // Indexed by the values of Handle, so the order must follow the enum: endSide is 2, and
    // others[2] is startSide. The middle is its own opposite, which TrackPoint has to allow for.
    constexpr Handle others[] = {none, topSide, startSide, baseSide, endSide, middle};
    return others[handle];
}

// Returns the position of a handle in document units. Needs both lines; handleAt() and OnPaint
// check `frameLine` before they call it.
POINT CTextFrameHandlesTool::at(Handle handle) const {
    const tagMEGAPLINE &base = frameLine->lines[0], &top = topLine->lines[0];
    // Half the length is measured along the line, so on a curved path the handle lies on the curve
    // and not on the chord between its ends. The top handle is the same point moved by the height
    // of the frame.
    const int half = mpplLength(frameLine.get()) / 2;
    POINT onBase;
    mpplGeneratePointsOnMPPL(frameLine.get(), &half, &onBase, nullptr, 1);
    const POINT onTop = moved(onBase, {place.down.x - place.origin.x, place.down.y - place.origin.y});
    switch (handle) {
    case baseSide: return onBase;
    case topSide: return onTop;
    case startSide: return halfway(base.points[0], top.points[0]);
    case endSide: return halfway(base.points[base.count - 1], top.points[top.count - 1]);
    default: return halfway(onBase, onTop);
    }
}

// Compares in window pixels. Where handles overlap in a small frame, the first in this order wins;
// the middle comes last, so that the sides can still be taken.
CTextFrameHandlesTool::Handle CTextFrameHandlesTool::handleAt(IVnxMapper& mapper, POINT inWindow) const {
    if (!frameLine) return none;
    for (const Handle handle : {baseSide, endSide, topSide, startSide, middle}) {
        POINT pixel = at(handle);
        mapper.TransformPoints(&pixel, &pixel, 1);
        if (isAtHandle(pixel, inWindow)) return handle;
    }
    return none;
}

// Moves one of the long sides. The text rotates with the line between the two sides.
void CTextFrameHandlesTool::turnSide(Place& next, size_t moving, size_t fixed, POINT way) const {
    // Direction from the side that stays to the side that moves, read from the frame as it is at
    // the time of the call.
    const auto angle = [&] {
        const POINT &a = next.frame[fixed], &b = next.frame[moving];
        return mtGetAngleRad(a.x, a.y, b.x, b.y);
    };
    // Height and angle must be read before the corners move, since both are compared with their
    // new values below.
    const double before = distance(next.frame[0], next.frame[3]), from = angle();
    // The path lies on the base side. Moving that side takes the path and corner 1 along; moving
    // the top leaves them where they are, apart from the rotation.
    const POINT baseWay = moving == 0 ? way : POINT();
    next.frame[moving] = moved(next.frame[moving], way);
    next.frame[1] = moved(next.frame[1], baseWay);
    tagTRANSFORMMATRIX2D shift, turn;
    mtMakeOffsetMatrix(&shift, nullptr, baseWay.x, baseWay.y);
    // Turns around corner 0 in its new position, so the shift has to be applied before the turn.
    // Corner 3 is not turned, because its place is already final. When sides are not free the
    // angle is 0 and the direction of the path stays.
    mtMakeRotationMatrixRad(&turn, nullptr, next.frame[0].x, next.frame[0].y, isFree ? angle() - from : 0);
    mtTransformPointInplace(&next.frame[1], 1, &turn);
    mtTransformMegalineInplace(next.path.get(), &shift);
    mtTransformMegalineInplace(next.path.get(), &turn);
    // Corner 2 is derived again from the other three, so the frame stays a parallelogram.
    next.frame[2] = {next.frame[3].x + next.frame[1].x - next.frame[0].x,
                     next.frame[3].y + next.frame[1].y - next.frame[0].y};
    next.own.cy = scaled(next.own.cy, distance(next.frame[0], next.frame[3]), before);
}

// Changes the length of the path in its own direction, and that of the frame with it.
void CTextFrameHandlesTool::stretch(Place& next, Handle end, POINT to) const {
    const tagMEGAPLINE& line = next.path->lines[0];
    // These are copies of the old ends. `line` refers to the path that is transformed in place, so
    // after that its points are the new ends.
    const POINT start = line.points[0], last = line.points[line.count - 1];
    const POINT &fixed = end == endSide ? start : last, &moving = end == endSide ? last : start;
    tagTRANSFORMMATRIX2D longer;
    // Only the part of the movement along the line between the ends counts. With the fixed end at
    // (0,0), the moving one at (100,0) and the pointer at (150,30), the projection is (150,0) and
    // the path becomes 1.5 times as long.
    mtMakeLineScaleMatrix(&longer, nullptr, fixed, moving, ProjectPointOnLine(fixed, moving, to));
    mtTransformMegalineInplace(next.path.get(), &longer);
    // Without line breaks the frame and its own size stay as they were, and just the path is
    // written with its new length.
    if (!TextPlace::breaksLines(place.flags)) return;
    const POINT down = {place.down.x - place.origin.x, place.down.y - place.origin.y};
    // The long sides follow the new ends of the path, while the height and its direction are kept.
    // The own width then grows in the same ratio as the distance between the ends.
    next.frame = {{line.points[0], line.points[line.count - 1], moved(line.points[line.count - 1], down),
                   moved(line.points[0], down)}};
    next.own.cx = scaled(next.own.cx, distance(next.frame[0], next.frame[1]), distance(start, last));
}

// Starts from the stored place on each call, so repeated previews do not add up. The tool itself
// is not changed.
CTextFrameHandlesTool::Place CTextFrameHandlesTool::dragged(Handle handle, POINT to) const {
    Place next = now();
    const POINT from = at(handle), way = {to.x - from.x, to.y - from.y};
    switch (handle) {
    // Corner 0 stands for the base side and corner 3 for the top.
    case baseSide: turnSide(next, 0, 3, way); break;
    case topSide: turnSide(next, 3, 0, way); break;
    case startSide:
    case endSide: stretch(next, handle, to); break;
    default: {
        tagTRANSFORMMATRIX2D shift;
        mtMakeOffsetMatrix(&shift, nullptr, way.x, way.y);
        mtTransformMegalineInplace(next.path.get(), &shift);
        for (POINT& corner : next.frame)
            corner = moved(corner, way);
    }
    }
    return next;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CTextFrameHandlesTool::OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    CTextToolBase::OnPaint(over, mapper, dc);
    if (!frameLine || !isOnPage(over)) return;
    for (const Handle handle : {baseSide, endSide, topSide, startSide, middle}) {
        POINT pixel = at(handle);
        mapper.TransformPoints(&pixel, &pixel, 1);
        DrawHandle(dc, pixel, handle == middle ? HandleStyle::largeFilledSquare : HandleStyle::largeSquare);
    }
}

// Draws the path, the two short sides and the path again at the top. Before the pointer has left
// the press point there is nothing to show.
void CTextFrameHandlesTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT current) {
    if (!hasLeft) return;
    const Place next = dragged(taken, current);
    const tagMEGAPLINE& line = next.path->lines[0];
    const POINT down = {next.frame[3].x - next.frame[0].x, next.frame[3].y - next.frame[0].y};
    DrawOutline(dc, mapper, *next.path);
    for (const POINT& end : {line.points[0], line.points[line.count - 1]}) {
        POINT side[] = {end, moved(end, down)};
        mapper.TransformPoints(side, side, 2);
        Polyline(dc, side);
    }
    // Shifts the same path in place, which also moves the points behind `line`. The short sides
    // must therefore be drawn first.
    tagTRANSFORMMATRIX2D shift;
    mtMakeOffsetMatrix(&shift, nullptr, down.x, down.y);
    mtTransformMegalineInplace(next.path.get(), &shift);
    DrawOutline(dc, mapper, *next.path);
    mapper.TransformPoints(&current, &current, 1);
    DrawHandle(dc, current, HandleStyle::largeFilledSquare);
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CTextFrameHandlesTool::OnHover(IVnxMapper& mapper, POINT inWindow) {
    const Handle handle = handleAt(mapper, inWindow);
    overHandle = handle == none
                     ? nullptr
                     : LoadCursor(KmfGetResourceInstExt(), handle == middle ? ids::CenterCursor : ids::CornerCursor);
}

HRESULT CTextFrameHandlesTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    taken = handleAt(mapper, inWindow);
    pressed = inWindow;
    hasLeft = isAtEnd = false;
    return S_OK;
}

// The drag begins at the exact position of the handle, not at the pixel where it was hit.
void CTextFrameHandlesTool::SetStartPoint(POINT& start) {
    if (taken != none) start = at(taken);
}

void CTextFrameHandlesTool::TrackPoint(POINT& current) {
    constexpr int still = 2;
    POINT pixel;
    dragMapper().TransformPoints(&current, &pixel, 1);
    // Once the pointer has moved more than 2 pixels in x or y, the drag counts until it ends, even
    // if the pointer returns. A movement of 2 pixels still counts as a click.
    hasLeft =
        taken != none && (hasLeft || std::max(std::abs(pixel.x - pressed.x), std::abs(pixel.y - pressed.y)) > still);
    if (!hasLeft) return;
    const POINT given = current, own = at(taken), other = at(opposite(taken));
    const bool isSide = taken == baseSide || taken == topSide;
    // The middle, and long sides that can rotate, may go anywhere. Other handles stay on the line
    // through the opposite handle, so the direction of the frame is kept.
    if (taken == middle || (isSide && isFree))
        document->SnapPoint({&dragMapper(), dragPage}, &given, &current, nullptr);
    else
        document->SnapPointOnLine({&dragMapper(), dragPage}, {other, own}, &given, &current, nullptr);
    // The dot product is positive while the pointer is on the handle's own side of the opposite
    // one. With the opposite at (0,0), the handle at (0,100) and the pointer at (5,-10) it is
    // -1000, so the end is reached. Doubles avoid overflow of the products.
    const double side = (double(current.x) - other.x) * (double(own.x) - other.x) +
                        (double(current.y) - other.y) * (double(own.y) - other.y);
    // For the middle both points are the same and the product is 0, which would otherwise count as
    // the end.
    isAtEnd = taken != middle && side <= 0;
    if (isAtEnd) current = other;
    SetCursor(isAtEnd ? LoadCursor(StockCursor::No) : overHandle);
    ShowDrag(dragStart(), current);
}

void CTextFrameHandlesTool::SetEndPoint(POINT& end) {
    // Tracks the release point as well, so that Commit finds `hasLeft` and `isAtEnd` for the final
    // position.
    TrackPoint(end);
    ClearRulerEndMarker();
}

HRESULT CTextFrameHandlesTool::Commit(IVnxMapper&, POINT, POINT end) {
    // The drag is over in any case, so the flag is cleared before anything is decided. A click
    // beside the handles gives S_FALSE; a click on a handle, or a side dropped on its opposite, is
    // handled without a change.
    if (!std::exchange(hasLeft, false) || isAtEnd) return taken == none ? S_FALSE : S_OK;
    return write(dragged(taken, end), place.flags);
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CTextFrameHandlesTool::switchFreedom(uint32_t key) const {
    const Holder<IVnxUIManager> manager = commands;
    // Runs when Shift goes down and again when it goes up, so releasing the key brings back the
    // earlier state. The command returns through OnCommand, which flips `isFree`.
    if (key & anyShift) invokeCommand(manager.get(), UIStates::document, TextCommands::turnsSides);
    return S_FALSE;
}

HRESULT CTextFrameHandlesTool::setFlags(uint32_t flags) {
    // Equal flags would otherwise leave an undo step that changes nothing.
    if (flags == place.flags) return S_FALSE;
    // Changes the flags in the record that was read, so everything else in it is applied as it
    // was. The reload below replaces this state, also if applying fails.
    static_cast<TextBody*>(bodyOf(*record->header()))->flags = flags;
    HRESULT result = E_FAIL;
    {
        const UndoStep step(document, ids::ChangeTextFrame);
        result = ApplyObjectData(record->header(), true);
    }
    ReloadObject(true);
    return result;
}

// Keeps the size of the letters. A frame stores the path, so that the text can return to it.
HRESULT CTextFrameHandlesTool::setLayout(uint32_t flags) {
    tagTRANSFORMMATRIX2D toPage;
    float scale = 1;
    textPrepareFrameMatrix(&place, &toPage, &scale);
    Place next = now();
    next.own = {};
    // This path is in the text's own units, whereas Place needs document units, so it goes through
    // the matrix of the frame.
    next.path.reset(CopyMegaPPLine(PackedOutline(place.path)));
    mtTransformMegalineInplace(next.path.get(), &toPage);

    constexpr float noticed = 0.001f;
    Holder<IVnxStyle> copy;
    int32_t text = IVnxStyleList::noStyle;
    // The scale of the frame moves into a copy of the text style. A scale of 1.0005 is within the
    // tolerance and needs no new style. If copying or scaling fails, `text` stays noStyle and the
    // layout changes with the old style.
    if (std::abs(scale - 1) > noticed && styles()->CopyStyle(object->GetStyle(textRole), copy.out()) == S_OK) {
        const auto letters = Holder<IVnxTextStyle>::query(copy.get());
        if (letters && SUCCEEDED(letters->SetFrameValue(scale))) styles()->AddStyle(copy.get(), &text);
    }
    const HRESULT result = write(next, flags, text);
    // Released after write(), which still has to give this style to the object.
    if (text != IVnxStyleList::noStyle) styles()->ReleaseStyleRef(text);
    return result;
}

HRESULT CTextFrameHandlesTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document) || !record) return CTextToolBase::OnCommand(command);
    const bool isOnLine = place.flags & TextPlace::onPath;
    // Replaces the given bits and keeps the rest: flags 0x305 with bits 0xF and new value 0x2
    // become 0x302.
    const auto change = [&](uint32_t bits, uint32_t to) { return setFlags((place.flags & ~bits) | (to & bits)); };
    for (const auto& [item, bits] : switches)
        if (item == command.item)
            return change(bits, isSwitchedOn(commands.get(), UIStates::document, item) ? bits : 0);
    for (const auto& [item, bits] : layouts)
        if (item == command.item) return change(bits, uint32_t(commandData(commands.get(), UIStates::document, item)));
    switch (command.item) {
    // Switching to the layout that the text already has does nothing. Going into the frame also
    // turns on line breaks.
    case TextCommands::onLine: return isOnLine ? S_FALSE : setLayout(place.flags | TextPlace::onPath);
    case TextCommands::inFrame:
        return isOnLine ? setLayout((place.flags & ~TextPlace::onPath) | TextPlace::inFrame) : S_FALSE;
    case TextCommands::turnsSides: TrackAgain([this] { isFree = !isFree; }); return S_OK;
    default: return CTextToolBase::OnCommand(command);
    }
}

void CTextFrameHandlesTool::publish() const {
    const auto set = [&](int item, int bits, bool on) {
        switchCommand(commands.get(), UIStates::document, item, bits, on);
    };
    constexpr int checked = 1;
    const bool isOnLine = place.flags & TextPlace::onPath;
    set(TextCommands::onLine, checked, isOnLine);
    set(TextCommands::inFrame, checked, !isOnLine);
    for (const auto& [item, bits] : switches)
        set(item, checked, place.flags & bits);
    // The bits are sent without shifting them down, so OnCommand can merge the data back as it is.
    for (const auto& [item, bits] : layouts)
        putCommandData(commands.get(), UIStates::document, item, place.flags & bits);
    // Line breaks can be switched while no vertical bits are set. The frame layout is enabled for
    // bottom with or without line breaks, and for other values except middle while lines are not
    // broken.
    const uint32_t vertical = place.flags & TextPlace::verticalMask;
    const bool breaksLines = place.flags & TextPlace::inFrame;
    set(TextCommands::breaksLines, IVnxUIManager::enabled, vertical == 0);
    set(TextCommands::frameLayout, IVnxUIManager::enabled,
        vertical == TextPlace::bottom || (vertical != TextPlace::middle && !breaksLines));
}
