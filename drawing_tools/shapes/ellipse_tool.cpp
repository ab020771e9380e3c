/*
 * Edits an ellipse that is described by a frame of four corners and two angles, which are equal
 * for a whole ellipse. The base class handles the frame; this class adds a handle at each end of
 * an arc. A drag changes `draggedBody` and leaves `body` alone until write() sends a complete
 * record, which comes back through readRecord(). The angles also travel to the host as command
 * data: publish() sends them, and OnCommand() applies what the host changes.
 */
#include "drawing_tools/shapes/ellipse_tool.h"

#include <bit>
#include <cmath>

#include "KVect5Res_tools_ids.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/tool_server.h"
#include "platform/classes/gdi_objects.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
constexpr float fullTurn = 6.2831855f;
const ServedClass served(toolServer(), CLSID_EllipseTool, makeTool<CEllipseTool>);

// The parameter of the point on the ellipse in this direction from its centre.
float angleTowards(const ObjectFrame& frame, POINT point) {
    const POINT middle = GetHandlePoint(frame, center);
    // Half the edges of the frame serve as axes a and b, so the direction is resolved as cos * a +
    // sin * b, which also works for rotated and skewed frames. With a = (100, 0) and b = (0, -50),
    // the direction (50, -50) gives cos 0.5 and sin 1, thus 63.4 degrees. The ellipse point there
    // is about (44.7, -44.7), in the same direction.
    const double ax = (double(frame[1].x) - frame[0].x) / 2, ay = (double(frame[1].y) - frame[0].y) / 2;
    const double bx = (double(frame[0].x) - frame[3].x) / 2, by = (double(frame[0].y) - frame[3].y) / 2;
    const double x = double(point.x) - middle.x, y = double(point.y) - middle.y, area = ax * by - ay * bx;
    // The frame has collapsed to a line or a point, and the divisions below would be by zero.
    if (area == 0) return 0;
    const double angle = std::atan2((ax * y - ay * x) / area, (x * by - y * bx) / area);
    // atan2() returns -pi to pi, so a negative result moves up by a full turn: -1.57 becomes 4.71.
    return float(angle < 0 ? angle + fullTurn : angle);
}
} // namespace

OutlineHolder CEllipseTool::arc(const ObjectFrame& in, const EllipseBody& of) {
    return OutlineHolder(CreateMegaPPLineAsCircle(&in[0], &in[1], &in[2], &in[3], of.start, of.end, of.open));
}

POINT CEllipseTool::endOf(const ObjectFrame& in, const EllipseBody& of, int end) {
    // Asks for the open form whatever `of.open` says, because the first and last points of the
    // line are then the ends of the arc.
    const OutlineHolder shape = arc(in, {of.start, of.end, true});
    if (!shape || shape->count == 0 || shape->lines[0].count == 0) return {};
    return shape->lines[0].points[end == first ? 0 : shape->lines[0].count - 1];
}

// Fails for records of another kind, and the base class passes that on when it loads the object.
// Both copies of the angles are set, so that outline() is right before the first drag.
HRESULT CEllipseTool::readRecord(tagVNXTRANSPORTHEADER& record) {
    const bool isEllipse = (record.type & recordCodeMask) == recordEllipse;
    if (!isEllipse || !::readRecord(record, sizeof(ObjectRecordHead), body)) return E_FAIL;
    draggedBody = body;
    return S_OK;
}

HRESULT CEllipseTool::write(const ObjectFrame& changed, const EllipseBody& of, uint32_t step) {
    auto record = makeShapeRecord(recordEllipse, changed, of, {});
    return writeObject(record, step);
}

// Passes the stored angles, so dragging the frame keeps the arc as it is.
HRESULT CEllipseTool::writeFrame(const ObjectFrame& changed) { return write(changed, body, ids::ChangeEllipse); }

// ---- the ends of an arc ---------------------------------------------------------------------------------------------

int CEllipseTool::ownHandleAt(IVnxMapper& mapper, POINT inWindow) const {
    // Equal angles mean a whole ellipse, which has no ends to take hold of.
    if (body.start == body.end) return 0;
    for (const int end : {first, last})
        if (isAtHandle(toView(mapper, endOf(frame, body, end)), inWindow)) return end;
    return 0;
}
HCURSOR CEllipseTool::ownCursor() const { return LoadCursor(KmfGetResourceInstExt(), ids::ArcCursor); }

// Swapping the two angles gives the rest of the ellipse, and the inverted flag gives it the other
// form: an open arc is completed by a closed piece and the other way round.
void CEllipseTool::drawOwnHandles(HDC dc, IVnxMapper& mapper) const {
    if (body.start == body.end) return;
    const CPen gray = CreatePen(PS_SOLID, 0, 0xC0C0C0);
    const Selected pen(dc, gray);
    // The part of the ellipse that is cut out.
    DrawOutline(dc, mapper, *arc(frame, {body.end, body.start, !body.open}));
    for (const int end : {first, last})
        DrawHandle(dc, toView(mapper, endOf(frame, body, end)), HandleStyle::largeSquare);
}
void CEllipseTool::drawOwnHandle(HDC dc, IVnxMapper& mapper) const {
    DrawHandle(dc, toView(mapper, endOf(frame, draggedBody, draggedEnd)), HandleStyle::largeFilledSquare);
}

HRESULT CEllipseTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    // Discards the angles of an earlier drag. A drag sets one end, so the other has to start from
    // the stored value.
    draggedBody = body;
    return CFrameTool::OnPress(inWindow, mapper);
}

void CEllipseTool::trackOwnHandle(int handle, POINT& current) {
    draggedEnd = handle;
    const POINT middle = GetHandlePoint(frame, center);
    const POINT towards =
        SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, middle, current, hasConstraint());
    const float angle = angleTowards(frame, towards);
    (handle == first ? draggedBody.start : draggedBody.end) = angle;
    // The handle stays on the ellipse even if the pointer is elsewhere, so the readouts and the
    // ruler below show the place of the handle.
    current = endOf(frame, draggedBody, handle);
    ShowPositionReadout(current);
    ShowAngleReadout(float(angle * 180 / M_PI));
    SetRulerStartMarker(current);
}

HRESULT CEllipseTool::commitOwnHandle() {
    const HRESULT result = write(frame, draggedBody, ids::ChangeEllipse);
    // Must follow write(), which updates `body`, the source of the values that are sent.
    publish();
    return result;
}

// ---- commands -------------------------------------------------------------------------------------------------------

void CEllipseTool::publish() const {
    // Command data are integers, so the angles are sent as the bit patterns of their floats: 1.0
    // travels as 0x3F800000. OnCommand() has to convert them back in the same way.
    const auto put = [this](int item, int32_t value) {
        putCommandData(commands.get(), UIStates::document, item, value);
    };
    put(ObjectCell::arcStart, std::bit_cast<int32_t>(body.start));
    put(ObjectCell::arcEnd, std::bit_cast<int32_t>(body.end));
    put(ObjectCell::arcKind, body.open);
}

HRESULT CEllipseTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document)) return CFrameTool::OnCommand(command);
    const int32_t value = commandData(commands.get(), UIStates::document, command.item);
    // Works on a copy: `body` itself changes when the written record is read back.
    EllipseBody changed = body;
    switch (command.item) {
    case ObjectCell::arcStart: changed.start = std::bit_cast<float>(value); break;
    case ObjectCell::arcEnd: changed.end = std::bit_cast<float>(value); break;
    case ObjectCell::arcKind: changed.open = value; break;
    case ObjectCommands::swapArc: std::swap(changed.start, changed.end); break;
    case ObjectCommands::wholeEllipse: changed.start = changed.end = 0; break;
    default: return CFrameTool::OnCommand(command);
    }
    write(frame, changed, ids::ChangeArc);
    // For the other three commands the value came from the host, which therefore has it already.
    // These two change angles that the host still shows with their old values.
    if (command.item == ObjectCommands::swapArc || command.item == ObjectCommands::wholeEllipse) publish();
    return S_OK;
}
