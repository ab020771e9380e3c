/*
 * Edits an existing rectangle by its frame, by extra handles on its corners, or by commands for
 * the kind and size of the corners. The object stores the roundness as a share of half its
 * shortest side, while the commands use lengths, so values are converted between the two. During a
 * drag, the new roundness stays in draggedRoundness, beside the stored one in body. The outline
 * shows it and writeFrame() stores it. Changes from drags and commands both go through write(),
 * which passes the undo step's name along.
 */
#include "drawing_tools/shapes/rectangle_tool.h"

#include <cmath>

#include "KVect5Res_tools_ids.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
// The kind occupies the low four bits of the corner field. The remaining bits must survive a
// change of kind.
constexpr uint32_t kindMask = 0xF;

const ServedClass served(toolServer(), CLSID_RectangleTool, makeTool<CRectangleTool>);
} // namespace

int halfShortestSide(const ObjectFrame& frame) {
    int shortest = INT32_MAX;
    for (int i = 0; i < 4; ++i) {
        // The index wraps around, so that the fourth side leads back to the first corner.
        const POINT a = frame[size_t(i)], b = frame[size_t(i + 1) % 4];
        shortest = std::min(shortest, int(std::hypot(double(b.x) - a.x, double(b.y) - a.y)) / 2);
    }
    return shortest;
}
float roundnessOf(double cornerSize, const ObjectFrame& frame) {
    const int half = halfShortestSide(frame);
    // A size of 7500 with a half side of 15000 gives 0.5, and sizes above 15000 give 1. A
    // collapsed frame has nothing to divide by, so there a positive size counts as fully round.
    return half > 0 ? float(std::clamp(cornerSize / half, 0.0, 1.0)) : float(cornerSize > 0);
}

uint32_t CRectangleTool::cornerKind() const { return body.corner & kindMask; }

HRESULT CRectangleTool::readRecord(tagVNXTRANSPORTHEADER& record) {
    const bool isRectangle = (record.type & recordCodeMask) == recordRectangle;
    if (!isRectangle || !::readRecord(record, sizeof(ObjectRecordHead), body)) return E_FAIL;
    // Keeps both values equal until a drag changes one.
    draggedRoundness = body.roundness;
    return S_OK;
}

HRESULT CRectangleTool::write(const ObjectFrame& changed, const RectangleBody& corners, uint32_t step) {
    auto record = makeShapeRecord(recordRectangle, changed, corners, {});
    return writeObject(record, step);
}

HRESULT CRectangleTool::writeFrame(const ObjectFrame& changed) {
    const HRESULT result = write(changed, {body.corner, draggedRoundness}, ids::ChangeRectangle);
    // The command expects a length: a share of 0.5 with a half side of 15000 becomes 7500.
    putCommandData(commands.get(), UIStates::document, ObjectCell::cornerSize,
                   int(halfShortestSide(frame) * body.roundness));
    return FAILED(result) ? result : S_OK;
}

OutlineHolder CRectangleTool::outline() const {
    return OutlineHolder(CreateMegaPPLineAsRectangle(&dragged[0], &dragged[1], &dragged[2], &dragged[3], cornerKind(),
                                                     draggedRoundness));
}

// Keeps the size of the rounded corners while the frame changes.
void CRectangleTool::onFrameDragged() {
    // Starts from the stored frame and roundness, not from the previous move, so errors don't add
    // up. With a size of 50, a frame whose half side shrinks from 100 to 80 goes from 0.5 to
    // 0.625.
    draggedRoundness = roundnessOf(double(halfShortestSide(frame)) * body.roundness, dragged);
}

// ---- rounding -------------------------------------------------------------------------------------------------------

std::vector<POINT> CRectangleTool::roundingHandles() const {
    if (cornerKind() < cornerRound || cornerKind() > cornerChamfer) return {};
    const OutlineHolder shape(
        CreateMegaPPLineAsRectangle(&frame[0], &frame[1], &frame[2], &frame[3], cornerKind(), body.roundness));
    if (!shape || shape->count == 0) return {};
    const tagMEGAPLINE& line = shape->lines[0];
    // The tables list two handles for each side, at the ends of its straight part, in the same
    // order. The position in the table becomes the handle's number, so the order must stay the
    // same in all three. An outline with another number of points gets its handles at the frame's
    // corners.
    constexpr int ofCurves[] = {0, 1, 4, 5, 8, 9, 12, 13}, ofLines[] = {0, 1, 2, 3, 4, 5, 6, 7},
                  ofCorners[] = {0, 1, 1, 2, 2, 3, 3, 0};
    const auto& places = cornerKind() != cornerChamfer && line.count == 17  ? ofCurves
                         : cornerKind() == cornerChamfer && line.count == 9 ? ofLines
                                                                            : ofCorners;
    std::vector<POINT> handles;
    for (const int place : places)
        handles.push_back(line.points[std::min(place, line.count - 1)]);
    return handles;
}

int CRectangleTool::ownHandleAt(IVnxMapper& mapper, POINT inWindow) const {
    const auto handles = roundingHandles();
    for (size_t i = 0; i < handles.size(); ++i)
        if (isAtHandle(toView(mapper, handles[i]), inWindow)) return int(i) + 1;
    return 0;
}
HCURSOR CRectangleTool::ownCursor() const { return LoadCursor(KmfGetResourceInstExt(), ids::RoundingCursor); }

void CRectangleTool::drawOwnHandles(HDC dc, IVnxMapper& mapper) const {
    for (const POINT& handle : roundingHandles())
        DrawHandle(dc, toView(mapper, handle), HandleStyle::smallSquare);
}
void CRectangleTool::drawOwnHandle(HDC dc, IVnxMapper& mapper) const {
    DrawHandle(dc, toView(mapper, draggedHandle), HandleStyle::smallFilledSquare);
}

HRESULT CRectangleTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    // An earlier drag may have left another value here, which writeFrame() would store even if
    // this drag just changes the frame.
    draggedRoundness = body.roundness;
    return CFrameTool::OnPress(inWindow, mapper);
}

void CRectangleTool::trackOwnHandle(int handle, POINT& current) {
    double ratio = 0;
    // Snaps first and then projects, so that the handle stays on its side. The projection also
    // yields the roundness.
    current = draggedHandle = ProjectOnCornerSide(frame, handle - 1, snapped(current), ratio);
    draggedRoundness = float(ratio);
    ShowPositionReadout(current);
    ShowLengthReadout(int(halfShortestSide(frame) * ratio));
    SetRulerStartMarker(current);
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CRectangleTool::OnCommand(const InvokedItem& command) {
    // Four consecutive items choose the kind. Whichever is invoked, the wanted kind is read from
    // the first one.
    constexpr int lastKind = ObjectCell::cornerKind + 3;
    const bool isKind = command.item >= ObjectCell::cornerKind && command.item <= lastKind;
    const bool isSize = command.item == ObjectCell::cornerSize && cornerKind() != cornerPlain;
    if (!isOf(command, commands.get(), UIStates::document) || !(isKind || isSize))
        return CFrameTool::OnCommand(command);
    const auto value = [&](int item) { return commandData(commands.get(), UIStates::document, item); };
    RectangleBody changed = body;
    // Replaces the low bits alone: 0x12 with a new kind of 3 becomes 0x13.
    if (isKind) changed.corner = (body.corner & ~kindMask) | (uint32_t(value(ObjectCell::cornerKind)) & kindMask);
    // Choosing the current kind again writes nothing, so it leaves no undo step.
    if (isKind && changed.corner == body.corner) return S_OK;
    changed.roundness = roundnessOf(value(ObjectCell::cornerSize), frame);
    write(frame, changed, ids::ChangeCorners);
    return S_OK;
}
