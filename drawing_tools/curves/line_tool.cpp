/*
 * Draws a path segment by segment and keeps it in `nodes` and, once stored, as the selected object
 * of the document. SetStartPoint() decides what a drag does, TrackPoint() moves the pending nodes
 * `from` and `to`, and Commit() adds them to the path. As store() rewrites the selected object,
 * the path ends when others change the selection or after an undo. Changes of the path run through
 * changePath(), which then updates the marks and commands.
 */
#include "drawing_tools/curves/line_tool.h"

#include <algorithm>
#include <cmath>

#include "KVect5Res_tools_ids.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/quadrilateral.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/curves/node_marks.h"
#include "platform/windows/resources.h"

namespace ids = KVect5Res_ids;

namespace {
const ServedClass served(toolServer(), CLSID_LineTool, makeTool<CLineTool>);

constexpr int nodeReach = 5; // in pixels

// Shorter control lines count as a click.
bool isClose(IVnxMapper& mapper, POINT a, POINT b) {
    constexpr int shortest = 9;
    return IsNearPoint(mapper, a, b, shortest);
}

// Returns the nodes of the curve if it has an open end at this point. That path is then the last one and ends there.
std::optional<CCurveNodeList> curveEndingAt(IVnxDocument& document, const tagOBJECTDATA& place, POINT at,
                                            int tolerance) {
    Holder<IUnknown> implementation;
    std::optional<RecordBlock> record;
    document.GetObjectImplementation(&place, implementation.out());
    const auto object = Holder<IVnxDrawObject>::query(implementation.get());
    if (!object || object->GetType() != ObjectKind::curve) return {};
    if (FAILED(readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record))) return {};
    mpplMegaPack* const pack = outlineIn(*record->header());
    CCurveNodeList curve;
    if (pack) curve.Load(*PackedOutline(pack).get());
    const auto end = curve.FindOpenEnd(at, tolerance);
    if (!end) return {};

    const auto path = curve.paths.begin() + end->path;
    // New segments are appended at the back, so a path held at its first node is turned round: A B
    // C becomes C B A.
    if (end->node == 0) path->Reverse();
    CurveNode& last = path->nodes.back();
    // The kind of a segment is kept at the node where it starts, here the last but one.
    const bool endsInCurve = path->nodes[size_t(path->count()) - 2].startsCurve;
    // The curve goes on smoothly: with a control point at 100,20 before the node at 120,60, the
    // one behind it lies at 140,100. After a line there is no such direction, so it lies on the
    // node.
    last.behind = endsInCurve ? mirrored(last.before, last.at) : last.at;
    // The other paths keep their order: for path 1 of four, 0 1 2 3 becomes 0 2 3 1.
    std::rotate(path, path + 1, curve.paths.end());
    return curve;
}
} // namespace

CLineTool::CLineTool() {
    cursor = LoadCursor(KmfGetResourceInstExt(), ids::CornerCursor);
    feedbackPen = CreatePen(PS_DOT, 0, RGB(0, 0, 255));
}

// ---- start and end --------------------------------------------------------------------------------------------------

HRESULT CLineTool::OnAttach(HWND mainFrame) {
    const HRESULT result = CTrackTool::OnAttach(mainFrame);
    // Needs `commands`, which the base class has just fetched.
    if (result == S_OK) publish();
    return result;
}

void CLineTool::OnDetach() {
    // If Control is still held, this tool won't see its release, so the option is switched back
    // now. exchange() ensures that this happens once.
    if (std::exchange(hasSwitchedOption, false))
        invokeCommand(commands.get(), UIStates::document, ObjectCommands::constrained);
    CTrackTool::OnDetach();
}

void CLineTool::OnViewRemoved(IVnxView& removed) {
    CTrackTool::OnViewRemoved(removed);
    endPath();
}

void CLineTool::OnRemoveRequest() {
    stop();
    CTrackTool::OnRemoveRequest();
}

void CLineTool::stop() {
    // The drag ends first. Committed after the path is gone, it would begin a new one.
    CancelTrack();
    endPath();
}

// Otherwise, further segments would be written into the new selection.
void CLineTool::OnSelectionChanged(bool) {
    // The tool's own changes select objects, too, and must not end the path they are made for.
    if (!isChanging) stop();
}
void CLineTool::OnNotify(IVnxTool*, uint32_t code, void*) {
    // The stored object may no longer match `nodes`.
    if (code == CoreNotify::postUndo) stop();
}

// ---- the path -------------------------------------------------------------------------------------------------------

void CLineTool::changePath(const std::function<void()>& change) {
    changeMarks(change);
    publish();
}

void CLineTool::publish() {
    using namespace ObjectCommands;
    // A reference of its own keeps the manager alive if a listener makes the tool release
    // `commands` meanwhile.
    const Holder<IVnxUIManager> manager = commands;
    int state = -1;
    // Makes OnCommand() ignore the command invoked here. Otherwise it would call changePath(),
    // which publishes again, without end.
    isTelling = true;
    invokeCommand(manager.get(), UIStates::document, isCurve ? curvedSegments : straightSegments);
    if (SUCCEEDED(manager->FindState(&UIStates::document, &state))) {
        constexpr int isOn = 1, isEnabled = IVnxUIManager::enabled;
        const auto put = [&](int item, int bit, bool value) {
            value ? manager->SetItemBits(state, item, bit, bit == isOn)
                  : manager->ClearItemBits(state, item, bit, bit == isOn);
        };
        for (const int item : {ObjectCommands::endPath, closePaths, editTangent})
            put(item, isEnabled, hasPath());
        // The option is read only when a drag starts without a path, so it is offered only then.
        put(joinsEnds, isEnabled, !hasPath());
        put(editTangent, isOn, editsTangent);
        put(straightSegments, isOn, !isCurve);
        put(curvedSegments, isOn, isCurve);
    }
    isTelling = false;
    if (hasTold == hasPath() || !host) return;
    // Noted before the event is sent, so that a listener which causes another publish() doesn't
    // get it twice. A path of many segments is announced once and ended once.
    hasTold = hasPath();
    host->SendEvent(this, hasTold ? ToolMessage::pathBegan : ToolMessage::pathEnded, nullptr);
}

void CLineTool::forgetPath() {
    // Only the tool forgets the path. What has been stored stays in the document.
    nodes.paths.clear();
    isCurve = editsTangent = isStored = false;
}
void CLineTool::endPath() {
    if (hasPath()) changePath([this] { forgetPath(); });
}

HRESULT CLineTool::changeDocument(const std::function<HRESULT()>& change) {
    // Calls must not be nested, since the inner one would clear the flag while the outer one is
    // still at work.
    isChanging = true;
    const HRESULT result = change();
    isChanging = false;
    return result;
}

void CLineTool::continueCurve(POINT at) {
    constexpr int reach = 4; // in pixels
    constexpr uint32_t free = wholeGroups | notOnLockedLayers | notOnHiddenLayers | notLocked;
    const int32_t tolerance = inDocument(dragMapper(), reach);
    HitPlace place{at, tolerance, dragPage, free};
    tagOBJECTDATA found;
    // The first search takes the object in front, each further one that behind the last `found`.
    // So an open end is also found under other objects.
    std::optional<CCurveNodeList> curve;
    for (; !curve && document->HitTest(place, &found, nullptr) == S_OK; place.flags = free | behindGiven)
        curve = curveEndingAt(*document, found, at, tolerance);
    if (!curve) return;
    changePath([&] {
        // store() writes to the selection, so the found curve has to be the only selected object.
        selectOnly(&found);
        nodes.paths = curve->paths;
        page = dragPage;
        isStored = true;
        // For tools that can bend, the drag that found the curve turns the tangent at its end, and
        // the next drag adds a segment.
        isCurve = editsTangent = canBend();
    });
}

void CLineTool::selectOnly(const tagOBJECTDATA* object) {
    changeDocument([&] {
        Holder<IVnxSelection> selection;
        const HRESULT result = document->GetSelection(selection.out());
        if (SUCCEEDED(result)) selection->DeselectAll();
        // A null object only clears the selection.
        return object && selection ? selection->SelectObject(object) : result;
    });
}

void CLineTool::beginPath() {
    selectOnly(nullptr);
    page = dragPage;
    isStored = false;
    // The path has just its first node now. The document gets an object with the first segment.
    nodes.paths.emplace_back().nodes.push_back(from);
}

HRESULT CLineTool::store() {
    const ShapeImport import(*document);
    const UndoStep step(document, uint32_t(ids::DrawLineStep));
    // A stored object keeps its styles, so the host is asked only for a new one.
    const ShapeStyles styles = isStored ? ShapeStyles() : defaultStyles(import);
    const auto references = styles.references();
    auto record = makeCurveRecord(*nodes.Store(), isStored ? StyleReferences() : references);
    if (!import || !record) return E_UNEXPECTED;
    return changeDocument([&] {
        if (isStored)
            return changeSelected(*document, Redraw::selected,
                                  [&] { return import.applyToSelection(record->header()); });
        const HRESULT result = import.add(page, record->header());
        // If adding fails, the next segment tries again to add the whole path as a new object.
        isStored = SUCCEEDED(result);
        return result;
    });
}

HRESULT CLineTool::addSegment(IVnxMapper& mapper) {
    // The end points come first, so that a line is measured by two points and a curve by all four.
    // A loop that returns to its start thus still has a size, that of its control points.
    POINT points[] = {from.at, to.at, from.behind, to.before};
    mapper.TransformPoints(points, points, 4);
    const auto [left, right] =
        std::minmax_element(points, points + (dragsCurve ? 4 : 2), [](POINT a, POINT b) { return a.x < b.x; });
    const auto [top, bottom] =
        std::minmax_element(points, points + (dragsCurve ? 4 : 2), [](POINT a, POINT b) { return a.y < b.y; });
    constexpr int smallest = 2;
    const bool isNothing = right->x - left->x < smallest && bottom->y - top->y < smallest;
    HRESULT result = S_OK;
    changePath([&] {
        // Comes before the check for an empty segment, so that a click leaves a first node from
        // which to go on.
        if (!hasPath()) beginPath();
        if (isNothing) return;
        // The node where the segment starts holds its kind and its first control point. `to`
        // brings the second one.
        CurveNode& last = path().nodes.back();
        last.behind = from.behind;
        last.startsCurve = dragsCurve;
        path().nodes.push_back(to);
        // An exact comparison is enough, since pullOntoFirst() copies the coordinates of the first
        // node.
        const bool closes = to.at == path().nodes.front().at;
        if (closes) path().Close(true);
        // Every segment is stored at once as an undo step of its own. Forgetting the path
        // afterwards leaves the object as it is.
        result = store();
        if (closes || kind == LineKind::segment || kind == LineKind::straightSegment) return forgetPath();
        // The next segment continues as a curve only if the control point was pulled out far
        // enough. It then leaves opposite to where this one arrived.
        isCurve = dragsCurve && !isClose(mapper, to.before, to.at);
        if (isCurve) path().nodes.back().behind = mirrored(to.before, to.at);
    });
    return result;
}

HRESULT CLineTool::closePath() {
    HRESULT result = S_OK;
    changePath([&] {
        // If nothing can be closed, the path stays unfinished and no undo step is made.
        if (!path().CloseWithSegment()) return;
        result = store();
        forgetPath();
    });
    return result;
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

POINT CLineTool::around(POINT center, POINT at) const {
    return SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, center, at, isConstrained);
}

HRESULT CLineTool::BeginFeedback() {
    kind = LineKind(commandData(commands.get(), UIStates::document, ObjectCommands::drawLine));
    isConstrained = isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::constrained);
    return S_OK;
}

void CLineTool::SetStartPoint(POINT& start) {
    // A path can't run across pages.
    if (hasPath() && page != dragPage) endPath();
    // Searches at the unsnapped position, as the end of a curve can lie beside the grid.
    if (!hasPath() && isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::joinsEnds)) continueCurve(start);
    const POINT mouse = start;
    start = snapped(dragMapper(), dragPage, start);
    // The new node starts with both control points on it, as for a line.
    to = {start, start, start};
    from = hasPath() ? path().nodes.back() : to;
    handle.reset();
    dragsCurve = isCurve && canBend();
    // A straight segment must not leave along the tangent that the last node may still have.
    if (!dragsCurve) from.behind = from.at;
    // Without a path, a tool that can bend first sets a node and its tangent. One for straight
    // lines draws a segment with its first drag.
    drag = editsTangent ? Drag::tangent : hasPath() || !canBend() ? Drag::segment : Drag::firstNode;
    pullOntoFirst(mouse);
}

// The position of the pointer counts, too, since the first node can lie beside the grid.
void CLineTool::pullOntoFirst(POINT mouse) {
    if (!hasPath()) return;
    const POINT first = path().nodes.front().at;
    // With one pixel per unit, a first node at x = 44 and a grid of 10, a pointer at 46 snaps to
    // 50. That is 6 away, but the pointer itself is only 2 away. When directions are constrained,
    // only the snapped point counts, so that the angle is kept.
    const bool isNear = IsNearPoint(dragMapper(), to.at, first, nodeReach) ||
                        (!isConstrained && IsNearPoint(dragMapper(), mouse, first, nodeReach));
    if (isNear) to.at = to.before = first;
}

void CLineTool::TrackPoint(POINT& current) {
    if (drag == Drag::segment) return trackEnd(current);
    // Once pulled out, the tangent stays, even if the pointer returns to the node.
    if (drag == Drag::firstNode) dragsCurve = dragsCurve || !isClose(dragMapper(), current, from.at);
    if (drag == Drag::firstNode && !dragsCurve) return;
    from.behind = around(from.at, current);
    ShowDrag(from.at, from.behind);
    ShowAngleReadout(float(PointAngleDeg(from.at, from.behind)));
}

void CLineTool::trackEnd(POINT at) {
    // The new node follows the pointer if Shift holds its tangent or only lines are drawn.
    // Otherwise it stays where the button was pressed, and pulling away from it bends the segment.
    const bool moves = handle || !canBend();
    if (!dragsCurve && !moves) dragsCurve = !isClose(dragMapper(), at, to.at);
    if (dragsCurve && handle) {
        const POINT held = snapped(dragMapper(), dragPage, at);
        // The pointer holds the control point, and the node keeps its distance from it. With a
        // handle of 10,-20 and the pointer at 130,40, the node goes to 120,60 and its control
        // point before it to 110,80.
        to.at = {held.x - handle->cx, held.y - handle->cy};
        to.before = mirrored(held, to.at);
        return ShowDrag(from.at, to.at);
    }
    if (dragsCurve) {
        // Near the node the tangent collapses onto it instead of turning with each pixel.
        const POINT held = isClose(dragMapper(), at, to.at) ? to.at : around(to.at, at);
        // The pointer pulls in the direction in which the path goes on, so the control point of
        // this segment lies opposite: for a node at 100,100 and a pointer at 120,90, at 80,110.
        to.before = mirrored(held, to.at);
        ShowDrag(to.at, held);
        return ShowAngleReadout(float(PointAngleDeg(to.at, held)));
    }
    // The node is set but not yet pulled, so there is nothing to show.
    if (!moves) return;
    to.at = to.before = around(from.at, at);
    // After the constraint, which would otherwise overwrite the position of the first node.
    pullOntoFirst(at);
    ShowDrag(from.at, to.at);
    // The conversion to double comes before the subtraction, so that distant points don't
    // overflow.
    ShowLengthReadout(int(std::hypot(double(to.at.x) - from.at.x, double(to.at.y) - from.at.y)));
    ShowAngleReadout(float(PointAngleDeg(from.at, to.at)));
}

void CLineTool::SetEndPoint(POINT& end) {
    TrackPoint(end);
    ClearRulerEndMarker();
}

HRESULT CLineTool::Commit(IVnxMapper& mapper, POINT, POINT) {
    if (drag == Drag::segment) return addSegment(mapper);
    changePath([&] {
        if (!hasPath()) beginPath();
        // Only the tangent of the last node changes. The document isn't touched until the next
        // segment is stored.
        path().nodes.back().behind = from.behind;
        isCurve = canBend() && !isClose(mapper, from.behind, from.at);
        // Editing the tangent lasts for one drag; the next one adds a segment again.
        editsTangent = false;
    });
    return S_OK;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CLineTool::OnPaint(IVnxView& painted, IVnxMapper& mapper, HDC dc) {
    int shown = 0;
    if (hasPath() && SUCCEEDED(painted.GetCurrentPage(&shown)) && shown == page)
        PaintUnfinished(dc, mapper, nodes, isCurve);
}

void CLineTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT) {
    // The order is that of a Bézier curve: start, its control point, the control point of the end,
    // and the end.
    POINT points[] = {from.at, from.behind, to.before, to.at};
    mapper.TransformPoints(points, points, 4);
    const auto [start, leaving, arriving, end] = points;
    const Selected black(dc, GetStockPen(StockPen::Black));
    if (drag == Drag::tangent) {
        DrawTangent(dc, start, leaving, feedbackPen, NodeMark::none);
    } else if (drag == Drag::firstNode) {
        if (dragsCurve)
            DrawMirrorTangent(dc, start, leaving, feedbackPen, NodeMark::plain);
        else
            DrawHandle(dc, start, HandleStyle::largeSquare);
    } else if (dragsCurve) {
        DrawMirrorTangent(dc, end, arriving, feedbackPen, NodeMark::plain);
        DrawBezierPolyline(dc, {start, leaving, arriving, end});
    } else {
        const POINT line[] = {start, end};
        DrawHandle(dc, end, HandleStyle::largeFilledSquare);
        Polyline(dc, line);
    }
}

// ---- keys and commands ----------------------------------------------------------------------------------------------

HRESULT CLineTool::OnModifierDown(uint32_t key) {
    if (key & anyShift && isDragging()) {
        // Remembers how far the tangent is pulled out at this moment, so that trackEnd() can move
        // the node together with it. Tracking again shows the effect before the mouse moves.
        handle = {to.at.x - to.before.x, to.at.y - to.before.y};
        TrackAgain();
    } else if (key & anyShift && hasPath() && path().segments() > 0 && canBend()) {
        // Between drags, Shift prepares the next one to turn the tangent of the last node. A lone
        // first node doesn't qualify.
        changePath([this] { isCurve = editsTangent = true; });
    }
    // Control inverts the option while it is held: if it was on, it goes off. The flag ensures
    // that a repeated key-down doesn't invert it again.
    if (key & anyControl && !std::exchange(hasSwitchedOption, true))
        invokeCommand(Holder(commands).get(), UIStates::document, ObjectCommands::constrained);
    return S_FALSE;
}

HRESULT CLineTool::OnModifierUp(uint32_t key) {
    if (key & anyShift && isDragging()) {
        handle.reset();
        TrackAgain();
    }
    if (key & anyControl && std::exchange(hasSwitchedOption, false))
        invokeCommand(Holder(commands).get(), UIStates::document, ObjectCommands::constrained);
    return S_FALSE;
}

HRESULT CLineTool::OnKey(uint32_t key) {
    if (key >= leftKey && key <= downKey) return S_OK; // ignored, so that the unfinished path isn't nudged
    // During a drag, Escape is left to the base class. Only between drags does it end the path.
    if (key != escapeKey || isDragging() || !hasPath()) return CTrackTool::OnKey(key);
    endPath();
    return S_OK;
}

HRESULT CLineTool::OnCommand(const InvokedItem& command) {
    using namespace ObjectCommands;
    // Commands that publish() invokes merely report the state and must not change it.
    if (isTelling || !isOf(command, commands.get(), UIStates::document)) return S_FALSE;
    // Commands that change the path are accepted during a drag but have no effect, since `from` is
    // a copy of the last node.
    const bool isFree = !isDragging() && hasPath();
    switch (command.item) {
    case constrained:
        isConstrained = !isConstrained;
        // Applies the new direction to a running drag without waiting for the mouse.
        TrackAgain();
        return S_OK;
    case straightSegments:
    case curvedSegments:
        if (isFree)
            changePath([&] {
                isCurve = command.item == curvedSegments;
                // Either choice drops the old tangent, so the next segment leaves straight from
                // the node.
                path().nodes.back().behind = path().nodes.back().at;
            });
        return S_OK;
    case editTangent:
        if (isFree) changePath([this] { editsTangent = !editsTangent; });
        return S_OK;
    case ObjectCommands::endPath:
        if (isFree) endPath();
        return S_OK;
    case closePaths: return isFree ? closePath() : S_OK;
    default: return S_FALSE;
    }
}
