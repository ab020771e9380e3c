/*
 * Lets the pointer, the keys and commands edit a list of curve nodes, which a derived tool reads
 * from the document and writes back. A mouse drag passes through OnPress(), TrackPoint() and
 * Commit() or OnCancel() and keeps its state in `drag`; the curve is written only in Commit().
 * Arrow keys, double clicks and editing commands go through edit() instead, which refuses to work
 * during a drag. Changes that affect the painted marks are wrapped in changeMarks(), and publish()
 * afterwards passes the state of the nodes on to the commands.
 */
#include "drawing_tools/curves/node_tool.h"

#include "KVect5Res_tools_ids.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/curves/node_marks.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace ids = KVect5Res_ids;

namespace {
double unitsPerPixel(IVnxMapper& mapper) {
    // Converting many pixels at once keeps the fraction: if 1000 pixels are 26458 units, the
    // result is 26.458.
    constexpr int many = 1000;
    return double(inDocument(mapper, many)) / many;
}
} // namespace

// ---- the outline ----------------------------------------------------------------------------------------------------

HRESULT CNodeTool::OnAttach(HWND mainFrame) {
    // Only S_OK leads to reading the nodes; any other result, even a success code, is returned as
    // it is.
    const HRESULT result = CObjectTool::OnAttach(mainFrame);
    return result == S_OK ? ReloadObject(false) : result;
}

HRESULT CNodeTool::ReloadObject(bool redraw) {
    HRESULT result = S_OK;
    // The drag is dropped together with the old nodes, since its state belongs to them.
    const auto read = [&] {
        drag = {};
        result = readNodes();
    };
    redraw ? changeMarks(read) : read();
    publish();
    return result;
}

void CNodeTool::publish() {
    // With no single type among the nodes, `kind` keeps its last value.
    if (const auto single = nodes.SingleNodeType()) kind = *single;
    // This can send commands back to the tool, which OnCommand() ignores while isPublishing() is
    // true.
    nodes.PublishState(Holder(commands).get());
}

void CNodeTool::selectFirstNode() {
    nodes.SelectFirstNode();
    publish();
}

HRESULT CNodeTool::edit(const Edit& change) {
    if (isDragging()) return S_OK;
    changeMarks([&] {
        // If writing fails, the nodes are read again, so that the list does not keep a change that
        // the document lacks.
        if (change() && FAILED(writeNodes())) readNodes();
    });
    publish();
    return S_OK;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CNodeTool::OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    if (isOnPage(view)) PaintNodes(dc, mapper, nodes, !drag.editsCurve());
}

void CNodeTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT, POINT) { PaintNodeDrag(dc, mapper, nodes, drag); }

void CNodeTool::hover(CurvePart part) {
    hovered = part;
    // Indexed by the value of CurvePart, so both must keep the same order. 0 stands for no cursor
    // and leaves `overHandle` null.
    constexpr UINT cursors[] = {0, ids::MoveLineCursor, ids::BendCursor, ids::SideCursor, ids::CornerCursor};
    const UINT cursor = part == CurvePart::line && bendsLines ? ids::BendCursor : cursors[int(part)];
    overHandle = cursor ? LoadCursor(KmfGetResourceInstExt(), cursor) : nullptr;
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

void CNodeTool::OnHover(IVnxMapper& mapper, POINT inWindow) {
    hover(hitCurve(nodes, toDocument(mapper, inWindow), unitsPerPixel(mapper)).part);
}

HRESULT CNodeTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    const bool extends = heldKeys() & anyShift;
    changeMarks([&] {
        hasSelected = drag.Press(nodes, toDocument(mapper, inWindow), unitsPerPixel(mapper), extends, bendsLines);
    });
    // The result is S_OK even if nothing was hit; whether the click counts is decided in Commit().
    if (hasSelected) publish();
    return S_OK;
}

HRESULT CNodeTool::BeginFeedback() {
    // Read once when the feedback begins. Later switches during the drag arrive through
    // OnCommand().
    isConstrained = isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::constrained);
    return S_OK;
}

void CNodeTool::TrackPoint(POINT& current) {
    NodeDragRules rules{.pixel = unitsPerPixel(dragMapper()), .keepsControls = (heldKeys() & anyShift) != 0};
    rules.joinsEnds = joinsEnds();
    rules.kind = kind;
    // Without `around` the point is snapped relative to itself and the angle is free, even if the
    // constraint is switched on.
    rules.snap = [this](POINT point, const POINT* around) {
        return SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, around ? *around : point, point,
                                       around && isConstrained);
    };
    const auto track = [&] { drag.Track(nodes, current, rules); };
    // The drag becomes active only when the pointer has moved far enough from the press, so a
    // slightly shaky click remains a click.
    const bool begins = !drag.isActive() && drag.Leaves(current, rules.pixel);
    begins ? changeMarks(track) : track(); // the first movement removes the control points from the permanent marks
    if (!drag.isActive()) return;
    ShowDrag(drag.start, drag.current);
    if (drag.around) ShowAngleReadout(float(PointAngleDeg(*drag.around, drag.current)));
}

HRESULT CNodeTool::Commit(IVnxMapper&, POINT, POINT) {
    // A click that deselected the last node counts as no change if keepsClicksBeside() is false.
    // Unless Release() reports a change, S_FALSE is then returned.
    bool hasChanged = hasSelected && (keepsClicksBeside() || nodes.CountSelected() > 0);
    changeMarks([&] {
        // A release can change something without editing the curve; then nothing is written and no
        // undo step arises.
        const bool edits = drag.editsCurve();
        if (!drag.Release(nodes, heldKeys() & anyShift)) return;
        hasChanged = true;
        if (edits && FAILED(writeNodes())) readNodes();
    });
    ClearRulerEndMarker();
    ShowSelectionReadout();
    if (hasChanged) publish();
    return hasChanged ? S_OK : S_FALSE;
}

void CNodeTool::OnCancel() {
    // The document needs no restoring, because a drag has not written to it yet.
    changeMarks([this] { drag = {}; });
    ClearRulerEndMarker();
}

HRESULT CNodeTool::OnLButtonDblClk(IVnxView& over, POINT at) {
    Holder<IVnxMapper> mapper;
    if (!isOnPage(over) || FAILED(over.GetDefaultMapper(mapper.out()))) return S_FALSE;
    const CurveHit hit = hitCurve(nodes, toDocument(*mapper, at), unitsPerPixel(*mapper));
    // Only a hit on a segment itself inserts a node; double clicks on other parts are left to
    // others.
    if (hit.part != CurvePart::line && hit.part != CurvePart::curve) return S_FALSE;
    return edit([&] {
        nodes.InsertNodeAt(hit.segment);
        return true;
    });
}

// ---- keys -----------------------------------------------------------------------------------------------------------

HRESULT CNodeTool::OnModifierDown(uint32_t key) {
    // TrackPoint() reads Shift, so the drag is computed again without waiting for a mouse
    // movement.
    if (key & anyShift) TrackAgain();
    if (!(key & anyControl)) return S_FALSE;
    if (!isDragging() && hovered == CurvePart::line) {
        bendsLines = true;
        hover(hovered);
        RefreshCursorAtPointer();
    } else if (!std::exchange(hasSwitchedOption, true)) {
        invokeCommand(Holder(commands).get(), UIStates::document, ObjectCommands::constrained);
    }
    return S_FALSE;
}

HRESULT CNodeTool::OnModifierUp(uint32_t key) {
    if (key & anyShift) TrackAgain();
    if (!(key & anyControl)) return S_FALSE;
    // exchange() tests and clears the flag in one step, so a release without a matching press
    // changes nothing.
    if (std::exchange(bendsLines, false)) {
        hover(hovered);
        RefreshCursorAtPointer();
    } else if (std::exchange(hasSwitchedOption, false)) {
        invokeCommand(Holder(commands).get(), UIStates::document, ObjectCommands::constrained);
    }
    return S_FALSE;
}

bool CNodeTool::nudge(uint32_t key) {
    const uint32_t held = heldKeys();
    const int step = dialogSetting(held & anyControl ? largeNudge : DialogSetting::nudge);
    // On false, OnKey() hands the key to the base class.
    if (step == 0 || nodes.CountSelected() == 0 || isAnyDragOn()) return false;
    constexpr SIZE ways[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    const SIZE way = ways[key - leftKey];
    edit([&] {
        nodes.OffsetSelected({way.cx * step, way.cy * step}, held & anyShift);
        return true;
    });
    return true;
}

HRESULT CNodeTool::OnKey(uint32_t key) {
    if (key == insertKey) return editByCommand(ObjectCommands::insertNodes);
    if (key >= leftKey && key <= downKey && nudge(key)) return S_OK;
    return CObjectTool::OnKey(key);
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CNodeTool::deleteNodes() {
    bool isEmptied = false;
    edit([&] {
        const bool hasChanged = nodes.DeleteNodes(mayEmpty());
        isEmptied = nodes.paths.empty();
        // An emptied outline is not written. onEmptied() deals with it after edit() has finished;
        // if edit() refuses because of a drag, `isEmptied` stays false.
        return hasChanged && !isEmptied;
    });
    if (isEmptied) onEmptied();
    return S_OK;
}

HRESULT CNodeTool::setNodeKind(NodeKind wanted) {
    // During a drag this changes no node, but the new `kind` still applies from the next
    // TrackPoint().
    edit([&] { return nodes.SetNodeType(wanted); });
    kind = wanted; // also if no control point had to be moved
    return S_OK;
}

HRESULT CNodeTool::editByCommand(int item) {
    using namespace ObjectCommands;
    switch (item) {
    case closePaths: return edit([this] { return nodes.ClosePaths(!(heldKeys() & anyShift)); });
    case insertNodes: return edit([this] { return nodes.InsertNodes(); });
    // Qualified because the method of the same name would hide the constant.
    case ObjectCommands::deleteNodes: return deleteNodes();
    case toLines: return edit([this] { return nodes.ToLines(); });
    case toCurves: return edit([this] { return nodes.ToCurves(); });
    case breakAtNodes: return edit([this] { return nodes.BreakAtNodes(); });
    case symmetricNode: return setNodeKind(NodeKind::symmetric);
    case smoothNode: return setNodeKind(NodeKind::smooth);
    case cuspNode: return setNodeKind(NodeKind::cusp);
    default: return S_FALSE;
    }
}

HRESULT CNodeTool::OnCommand(const InvokedItem& command) {
    if (nodes.isPublishing()) return S_OK; // PublishState() has caused it
    if (isOf(command, commands.get(), UIStates::document)) {
        if (command.item != ObjectCommands::constrained) {
            const HRESULT result = editByCommand(command.item);
            // S_FALSE means that the item is not an editing command, so the base class gets it.
            return result == S_FALSE ? CObjectTool::OnCommand(command) : result;
        }
        isConstrained = !isConstrained;
        TrackAgain();
        return S_OK;
    }
    if (!isOfView(command)) return CObjectTool::OnCommand(command);
    switch (command.item) {
    case ViewCommands::selectAll:
    case ViewCommands::deselectAll:
        // Only the selection changes, so this bypasses edit() and writes nothing.
        changeMarks([&] { nodes.SelectAll(command.item == ViewCommands::selectAll); });
        publish();
        return S_OK;
    case ViewCommands::deleteObjects: return deleteNodes();
    default: return CObjectTool::OnCommand(command);
    }
}
