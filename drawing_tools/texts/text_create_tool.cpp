/*
 * Turns a drag or a click into a new text object. Attaching fixes whether the tool works on a line
 * or in a frame, and the start of a drag derives a line height from the visible part of the page.
 * Tracking corrects and shows the moving point. Commit then takes a frame from the drag, from a
 * clicked curve or from a size dialog and hands it to add, which builds the styles and the record
 * and switches to editing letters. The line height must be set before Commit, since frames on
 * lines and the smallest dragged frame depend on it.
 */
#include "drawing_tools/texts/text_create_tool.h"

#include <cmath>

#include "KVect5Res_text_tools_ids.h"
#include "common/drawing/objects.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/host_dialog.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/texts/text_commands.h"
#include "drawing_tools/texts/text_record.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
constexpr int clickReach = 5, curveReach = 4; // in pixels

const ServedClass served(toolServer(), CLSID_TextFrameCreateTool, makeTool<CTextFrameCreateTool>);
} // namespace

CTextFrameCreateTool::CTextFrameCreateTool() {
    isForOneDrag = editsAfterwards = true;
    ownMode = ObjectCommands::drawText;
}

HRESULT CTextFrameCreateTool::OnAttach(HWND mainFrame) {
    const HRESULT result = CTrackTool::OnAttach(mainFrame);
    // Read only here, so a running tool keeps its kind even if the value of the command changes
    // later.
    isOnLine = commandData(commands.get(), UIStates::document, ObjectCommands::drawText) == 1;
    isConstrained = isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::constrained);
    cursor = LoadCursor(KmfGetResourceInstExt(), isOnLine ? ids::TextLineCursor : ids::TextFrameCursor);
    return result;
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CTextFrameCreateTool::SetStartPoint(POINT& start) {
    RECT client;
    dragView().GetClient(&client);
    // In units of the document, so the line height follows the zoom: a visible area of 12000 x
    // 8000 gives 2000, and half of that when half as much is visible.
    dragMapper().TransformRects(&client, &client, 1, {IVnxMapper::toDocument});
    lineHeight = (client.width() + client.height()) / 10;
    start = snapped(dragMapper(), dragPage, start);
}

void CTextFrameCreateTool::TrackPoint(POINT& current) {
    if (!isOnLine) return CTrackTool::TrackPoint(current);
    const POINT start = dragStart();
    // The corrected point goes back through the reference, so the caller continues with the point
    // that is shown. The start is already snapped.
    current = SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, start, current, isConstrained);
    ShowAngleReadout(float(PointAngleDeg(current, start)));
    ShowDrag(start, current);
}

void CTextFrameCreateTool::SetEndPoint(POINT& end) {
    // Treats the last point like the ones before it, so the text is created where the feedback
    // was.
    TrackPoint(end);
    ClearRulerEndMarker();
}

void CTextFrameCreateTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) {
    POINT ends[] = {start, current};
    mapper.TransformPoints(ends, ends, 2);
    if (!isOnLine) return void(Rectangle(dc, ends[0].x, ends[0].y, ends[1].x, ends[1].y));
    Polyline(dc, ends);
    DrawHandle(dc, ends[0], HandleStyle::largeSquare);
    DrawHandle(dc, ends[1], HandleStyle::largeFilledSquare);
}

// ---- the text -------------------------------------------------------------------------------------------------------

OutlineHolder CTextFrameCreateTool::curveAt(IVnxMapper& mapper, POINT point, tagOBJECTDATA& curve) const {
    // Restricts the hits to objects that may be changed, as the curve may be deleted afterwards.
    constexpr uint32_t editable = wholeGroups | notOnLockedLayers | notOnHiddenLayers | notLocked;
    if (document->HitTest({point, inDocument(mapper, curveReach), dragPage, editable}, &curve, nullptr) != S_OK)
        return {};
    Holder<IUnknown> hit;
    std::optional<RecordBlock> record;
    document->GetObjectImplementation(&curve, hit.out());
    const auto object = Holder<IVnxDrawObject>::query(hit.get());
    // Anything but a curve gives an empty holder, and Commit then handles the click as one beside
    // all curves.
    if (!object || readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record) != S_OK) return {};
    // The outline lies in the record, which ends with this method, so the caller gets a copy.
    return OutlineHolder(CopyMegaPPLine(PackedOutline(outlineIn(*record->header()))));
}

ObjectFrame CTextFrameCreateTool::frameOnLine(POINT from, POINT to) const {
    // The lower bound of 1 avoids a division by zero if both points are the same.
    const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, length = std::max(std::hypot(dx, dy), 1.0);
    // The drag, turned by a right angle and scaled to the line height. From (0, 0) to (100, 0)
    // with a height of 50, it is (0, 50), so the frame extends towards larger y. A drag in the
    // other direction gives (0, -50) and turns the text upside down.
    const POINT down = {cutHalf(-dy / length * lineHeight), cutHalf(dx / length * lineHeight)};
    return {from, to, moved(to, down), moved(from, down)};
}

// The frame is upright and has a minimum size, regardless of the direction of the drag.
ObjectFrame CTextFrameCreateTool::frameBetween(POINT a, POINT b) const {
    // With a line height of 2000 the smallest side is 400. A drag from (500, 500) to (450, 900)
    // then gives 450 to 850 across and 500 to 900 down.
    const int smallest = std::max(lineHeight / 5, 1);
    const POINT from = {std::min(a.x, b.x), std::min(a.y, b.y)};
    return frameAround(
        {from.x, from.y, std::max({a.x, b.x, from.x + smallest}), std::max({a.y, b.y, from.y + smallest})});
}

HRESULT CTextFrameCreateTool::Commit(IVnxMapper& mapper, POINT start, POINT end) {
    const auto isOn = [this](int item) { return isSwitchedOn(commands.get(), UIStates::document, item); };
    // Movements within the reach count as a click, so a shaky hand does not create a tiny frame.
    if (!IsNearPoint(mapper, start, end, clickReach))
        return add(isOnLine ? frameOnLine(start, end) : frameBetween(start, end), nullptr);

    tagOBJECTDATA curve;
    const OutlineHolder path = isOnLine && isOn(TextCommands::followsCurve) ? curveAt(mapper, end, curve) : nullptr;
    if (path) {
        RECT box;
        GetMPPLineBoundRect(path.get(), &box, false);
        // Encloses the step in add and the deletion, so that a single undo removes the text and
        // brings back the curve.
        const UndoStep step(document, ids::AddText);
        const HRESULT result =
            add(frameOnLine({box.left, box.top}, {std::max(box.right, box.left + lineHeight), box.top}), path.get());
        // The curve is deleted only after the text exists; if adding fails, it stays.
        const bool goes = SUCCEEDED(result) && isOn(TextCommands::takesCurveAway);
        return goes ? document->DeleteObjects(&curve, 1) : result;
    }

    constexpr int32_t usual = 76200;
    SIZE size;
    if (const HostDialog dialog; dialog) {
        if (!dialog.run(SizeDialogs::runTextFrame)) {
            // Keeps the tool for another try, although it normally ends after one drag.
            staysOnce = true;
            return S_FALSE;
        }
        size = {dialog.number(SizeDialogs::textFrameWidth), dialog.number(SizeDialogs::textFrameHeight)};
    }
    // Also replaces sizes that the dialog left at zero, each side on its own.
    if (size.cx <= 0) size.cx = usual;
    if (size.cy <= 0) size.cy = usual;
    return add(frameAround({end.x, end.y, end.x + size.cx, end.y + size.cy}), nullptr);
}

HRESULT CTextFrameCreateTool::add(const ObjectFrame& frame, const tagMEGAPPLINE* path) const {
    const ShapeImport import(*document);
    int32_t font = -1, paragraph = -1, text = -1;
    // The styles build on each other: the paragraph needs the font and the text needs the
    // paragraph. The first failure ends the method before an undo step is opened.
    HRESULT result = styleTransportFontFromUI(&font, import.file(), import.target(), 0);
    if (SUCCEEDED(result)) result = styleTransportParagrapFromUI(&paragraph, import.file(), import.target(), 0, font);
    if (SUCCEEDED(result)) result = styleTransportText(&text, import.file(), import.target(), 0, {}, paragraph);
    if (FAILED(result)) return result;
    const UndoStep step(document, ids::AddText);
    result = import.add(dragPage,
                        makeTextRecord(frame, isOnLine ? TextPlace::onPath : TextPlace::inFrame, path, text).header());
    // Invoked last and only on success, since the command brings in another tool to edit the new
    // text.
    if (SUCCEEDED(result)) invokeCommand(commands.get(), UIStates::document, TextCommands::editLetters);
    return result;
}

// ---- keys and commands ----------------------------------------------------------------------------------------------

HRESULT CTextFrameCreateTool::switchOption(uint32_t key) const {
    // Holds the manager for both calls, even if a command ends this tool and `commands` is
    // released.
    const Holder<IVnxUIManager> manager = commands;
    // Runs when a key goes down and again when it goes up, so holding the key inverts the option
    // for that time.
    if (key & anyShift) invokeCommand(manager.get(), UIStates::document, TextCommands::followsCurve);
    if (key & anyControl) invokeCommand(manager.get(), UIStates::document, ObjectCommands::constrained);
    return S_FALSE;
}

HRESULT CTextFrameCreateTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document) || command.item != ObjectCommands::constrained)
        return S_FALSE;
    // The tool flips its own copy of the state, which is right only because OnAttach read the
    // state before.
    TrackAgain([this] { isConstrained = !isConstrained; });
    return S_OK;
}
