/*
 * Draws new rectangles, ellipses and star-like shapes by dragging. Starting the tool picks the
 * shape and the mode, and the host's current values are read when a drag begins. Tracking then
 * keeps recomputing box, the frame which the feedback, the size dialog and the finished record
 * share. Commit() adds the record as one undo step, and asks for the size first if the drag was
 * too short. Shift and the wheel act through the host's commands, which come back to OnCommand()
 * and update the running drag.
 */
#include "drawing_tools/shapes/shape_drag_tool.h"

#include <bit>
#include <cmath>

#include "drawing/document/undo.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/angles.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/host_dialog.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/shapes/rectangle_tool.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "platform/windows/resources.h"

namespace {
constexpr uint32_t fewestArms = 2, mostArms = 100;

constexpr float degrees = float(180 / M_PI);

const ServedClass served(toolServer(), CLSID_ShapeDragTool, makeTool<CShapeDragTool>);
} // namespace

// ---- how it begins --------------------------------------------------------------------------------------------------

bool CShapeDragTool::isOn(int item) const { return isSwitchedOn(commands.get(), UIStates::document, item); }

void CShapeDragTool::OnInitData(void* record) {
    const auto& wanted = *static_cast<const tagEVUSERINITTOOLDATA*>(record);
    // A number beyond the table leaves the shape as it was. This comes first, because the lines
    // below depend on the shape.
    if (wanted.value < standardShapes().size()) shape = &standardShapes()[wanted.value];
    isRegular = shape->isRegular;
    cursor = LoadCursor(KmfGetResourceInstExt(), shape->cursor);
    isConstrained = isOn(ObjectCommands::constrained);
    // If several switches are on, drawing from the centre wins. Drawing by angle applies to stars
    // alone, and only while their corner mode is off.
    mode = isOn(isStar() ? ObjectCommands::starFromCenter : ObjectCommands::fromCenter) ? Mode::fromCenter
           : isStar() && isOn(ObjectCommands::starByAngle) && !isOn(ObjectCommands::starFromCorner)
               ? Mode::centerToCorner
               : Mode::cornerToCorner;
}

// Reads the values of the last shape, or of the selected one.
void CShapeDragTool::readValues() {
    const auto value = [this](int item) { return commandData(commands.get(), UIStates::document, item); };
    // Real numbers travel as the bits of an integer, so they must be reinterpreted and not
    // converted.
    const auto real = [&](int item) { return std::bit_cast<float>(value(item)); };
    corners.corner = std::max(uint32_t(value(ObjectCell::cornerKind)), uint32_t(cornerPlain));
    cornerSize = value(ObjectCell::cornerSize);
    arc = {real(ObjectCell::arcStart), real(ObjectCell::arcEnd), value(ObjectCell::arcKind)};
    // Zero or less keeps the present number of arms; 150 becomes 100.
    if (const int32_t wanted = value(ObjectCell::starArms); wanted > 0)
        star.arms = std::clamp(uint32_t(wanted), fewestArms, mostArms);
    // Starts with an empty rim, since add() would otherwise append to the nodes of the previous
    // call. The sharpness follows below, because it has to apply to the new nodes.
    star.rim = {};
    for (const RimNode& node : shape->rim)
        star.rim.add(node.at, node.flag);
    if (const float wanted = real(ObjectCell::starSharpness); wanted > 0)
        star.setSharpness(wanted); // 0: the host hasn't set it yet
}

HRESULT CShapeDragTool::BeginFeedback() {
    readValues();
    return S_OK;
}

// ---- the drag -------------------------------------------------------------------------------------------------------

void CShapeDragTool::SetStartPoint(POINT& start) {
    start = snapped(dragMapper(), dragPage, start);
    // Collapses the frame left by the last shape. Otherwise a click without a move would commit
    // that old frame.
    box = {start, start, start, start};
}

// The first arm of a star points to the second side of its frame. So the frame of stars begins at the lower left
// corner, which makes that the upper side.
ObjectFrame CShapeDragTool::frameIn(const RECT& area) const {
    if (!isStar()) return frameAround(area);
    // Sorting the edges keeps stars upright whichever way the user drags.
    const auto [left, right] = std::minmax(area.left, area.right);
    const auto [top, bottom] = std::minmax(area.top, area.bottom);
    return {{{left, bottom}, {left, top}, {right, top}, {right, bottom}}};
}

// Computes the area of an upright shape and also stores its frame in box. From (60, 60) to (100,
// 90), the area is that rectangle; from the centre it is (20, 30) to (100, 90).
RECT CShapeDragTool::span(POINT start, POINT to) {
    int dx = to.x - start.x, dy = to.y - start.y;
    if (isRegular) {
        // The longer extent counts for both directions, and each keeps its sign: (-40, 30) becomes
        // (-40, 40).
        const int side = std::max(std::abs(dx), std::abs(dy));
        dx = dx < 0 ? -side : side;
        dy = dy < 0 ? -side : side;
    }
    const POINT from = mode == Mode::fromCenter ? POINT{start.x - dx, start.y - dy} : start;
    const RECT area = {from.x, from.y, start.x + dx, start.y + dy};
    box = frameIn(area);
    return area;
}

void CShapeDragTool::turn(POINT middle, POINT corner) {
    mrCountRectFromCenterAndAngle(&middle, &corner, &box[0], &box[1], &box[2], &box[3]);
}

void CShapeDragTool::TrackPoint(POINT& current) {
    const POINT start = dragStart();
    // In this mode the drag starts at the centre, and its end sets both the size and the rotation.
    // The constraint therefore applies to the angle.
    if (mode == Mode::centerToCorner) {
        current = SnapWithAngleConstraint(*document, {&dragMapper(), dragPage}, start, current, isConstrained);
        turn(start, current);
        ShowAngleReadout(float(PointAngleDeg(start, current)));
        ShowPositionReadout(current);
        // The frame may be rotated, so its size is measured along its sides and not taken from the
        // coordinates.
        ShowSizeReadout({cut(distance(box[0], box[1])), cut(distance(box[1], box[2]))});
        return;
    }
    current = snapped(dragMapper(), dragPage, current);
    const RECT area = span(start, current);
    ShowPositionReadout(current);
    ShowSizeReadout({area.width(), area.height()});
    SetRulerStartMarker({area.left, area.top});
    SetRulerEndMarker({area.right, area.bottom});
}

void CShapeDragTool::SetEndPoint(POINT& end) {
    // Commit() uses box and not the end point, so the frame must be computed again for the final
    // position.
    TrackPoint(end);
    ClearRulerEndMarker();
}

void CShapeDragTool::DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) {
    if (const OutlineHolder drawn = outline()) DrawOutline(dc, mapper, *drawn);
    if (shape->family == StandardShape::ellipse && arc.start != arc.end) { // also shows the part that is cut out
        const CPen dots = CreatePen(PS_DOT, 0, 0xC4C4C4);
        const Selected pen(dc, dots);
        // Swapping the two angles gives the rest of the ellipse.
        DrawOutline(dc, mapper,
                    *OutlineHolder(
                        CreateMegaPPLineAsCircle(&box[0], &box[1], &box[2], &box[3], arc.end, arc.start, !arc.open)));
    }
    if (mode != Mode::centerToCorner) return;
    POINT ends[] = {start, current};
    mapper.TransformPoints(ends, ends, 2);
    const CPen gray = CreatePen(PS_SOLID, 0, 0xC0C0C0);
    const Selected pen(dc, gray);
    Polyline(dc, ends);
    DrawHandle(dc, ends[0], HandleStyle::largeSquare);
    DrawHandle(dc, ends[1], HandleStyle::largeFilledSquare);
}

// ---- the shape ------------------------------------------------------------------------------------------------------

OutlineHolder CShapeDragTool::outline() const {
    const POINT *a = &box[0], *b = &box[1], *c = &box[2], *d = &box[3];
    switch (shape->family) {
    case StandardShape::rectangle:
        return OutlineHolder(CreateMegaPPLineAsRectangle(a, b, c, d, corners.corner, roundnessOf(cornerSize, box)));
    case StandardShape::ellipse:
        return OutlineHolder(CreateMegaPPLineAsCircle(a, b, c, d, arc.start, arc.end, arc.open));
    default: return star.outline(box);
    }
}

RecordBlock CShapeDragTool::record(StyleReferences styles) const {
    switch (shape->family) {
    case StandardShape::rectangle:
        // The size of the corners becomes a share of the final frame here, so the length that the
        // user chose holds for small and large rectangles, up to half the shortest side.
        return makeShapeRecord(recordRectangle, box, RectangleBody{corners.corner, roundnessOf(cornerSize, box)},
                               styles);
    case StandardShape::ellipse: return makeShapeRecord(recordEllipse, box, arc, styles);
    default: return star.record(box, styles);
    }
}

HRESULT CShapeDragTool::Commit(IVnxMapper& mapper, POINT start, POINT) {
    constexpr int click = 3; // shorter drags count as a click, in pixels
    ObjectFrame pixels;
    // Measures in pixels, so that the limit for clicks doesn't depend on the zoom.
    mapper.TransformPoints(box.data(), pixels.data(), 4);
    const auto [left, right] = std::ranges::minmax(pixels, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(pixels, {}, &POINT::y);
    // Both directions must exceed the limit. A drag of 100 by 2 pixels also asks for the size.
    const bool isDragged = right.x - left.x > click && bottom.y - top.y > click;
    if (!isDragged && !askForSize(start)) return S_FALSE;
    if (!document) return S_FALSE; // the document was closed while the dialog was open
    const ShapeImport import(*document);
    // The step begins after the dialog, so cancelling leaves none behind.
    const UndoStep step(document, shape->step);
    return import.add(dragPage, record(defaultStyles(import).references()).header());
}

// Replaces box and the shape's values by what the user enters. Returns false if the dialog is
// cancelled or the size isn't positive, and then nothing is added.
bool CShapeDragTool::askForSize(POINT start) {
    using namespace SizeDialogs;
    const HostDialog dialog;
    // Without a dialog, a thin drag is accepted as it is, while a click has no extent and is
    // refused.
    if (!dialog) return halfShortestSide(box) > 0;
    const auto take = [&](int width, int height) {
        const SIZE size = {dialog.number(width), dialog.number(height)};
        // From the centre, half the size goes to either side of the click: a width of 40 at 60
        // spans 40 to 80. Otherwise the click is the upper left corner.
        const POINT from = mode == Mode::fromCenter ? POINT{start.x - size.cx / 2, start.y - size.cy / 2} : start;
        box = frameIn({from.x, from.y, from.x + size.cx, from.y + size.cy});
        return size.cx > 0 && size.cy > 0;
    };
    const auto run = [&](int item, int width, int height) {
        // A square needs equal initial values, but the dialog may contain those of the last rectangle.
        if (isRegular) dialog.put(height, dialog.number(width));
        return dialog.run(item);
    };

    if (shape->family == StandardShape::rectangle) {
        // The dialog opens with the current values, so they must be put there before it runs.
        dialog.put(SizeDialogs::cornerSize, cornerSize);
        dialog.put(cornerKind, int32_t(corners.corner));
        if (!run(runRectangle, rectangleWidth, rectangleHeight)) return false;
        cornerSize = dialog.number(SizeDialogs::cornerSize);
        corners.corner = uint32_t(dialog.number(cornerKind));
        return take(rectangleWidth, rectangleHeight);
    }
    if (shape->family == StandardShape::ellipse) {
        // The dialog shows degrees, but arc holds radians: 90 becomes about 1.571 on the way back.
        dialog.put(arcStart, arc.start * degrees);
        dialog.put(arcEnd, arc.end * degrees);
        dialog.put(arcKind, arc.open);
        if (!run(runEllipse, ellipseWidth, ellipseHeight)) return false;
        arc = {dialog.real(arcStart) / degrees, dialog.real(arcEnd) / degrees, dialog.number(arcKind)};
        return take(ellipseWidth, ellipseHeight);
    }
    // Stars drawn by angle have a dialog of their own, with a radius and an angle in place of
    // width and height.
    const bool isTurned = mode == Mode::centerToCorner;
    const int arms = isTurned ? int(turnedStarArms) : starArms,
              sharpness = isTurned ? int(turnedStarSharpness) : starSharpness;
    dialog.put(arms, int32_t(star.arms));
    dialog.put(sharpness, star.sharpness());
    if (!dialog.run(isTurned ? int(runTurnedStar) : runStar)) return false;
    star.arms = std::clamp(uint32_t(dialog.number(arms)), fewestArms, mostArms);
    star.setSharpness(dialog.real(sharpness));
    if (!isTurned) return take(starWidth, starHeight);
    // y grows downwards on the page, so the angle is negated: 90 degrees puts the corner straight
    // above the centre.
    const double radius = dialog.number(starRadius), angle = -dialog.real(starAngle) / degrees;
    turn(start, {start.x + cutHalf(radius * std::cos(angle)), start.y + cutHalf(radius * std::sin(angle))});
    return radius > 0;
}

// ---- keys, wheel and commands ---------------------------------------------------------------------------------------

// Shift and Ctrl switch the mode both when they are pressed and when they are released.
HRESULT CShapeDragTool::switchMode(uint32_t key) {
    // Holds a reference of its own, so the manager stays alive even if a command makes this tool
    // let go of it.
    const Holder<IVnxUIManager> manager = commands;
    const auto invoke = [&](int item) { invokeCommand(manager.get(), UIStates::document, item); };
    if (key & anyShift) {
        // Shift toggles between corner and centre for most shapes, but between corner and angle
        // for stars. A star that is drawn from its centre ignores it.
        if (!isStar()) invoke(mode == Mode::cornerToCorner ? ObjectCommands::fromCenter : ObjectCommands::fromCorner);
        if (isStar() && mode != Mode::fromCenter)
            invoke(mode == Mode::cornerToCorner ? ObjectCommands::starByAngle : ObjectCommands::starFromCorner);
    }
    if (key & anyControl) {
        if (mode == Mode::centerToCorner)
            invoke(ObjectCommands::constrained);
        else
            TrackAgain([this] { isRegular = !isRegular; });
    }
    return S_FALSE;
}

HRESULT CShapeDragTool::OnMouseWheel(IVnxView&, POINT, int delta) {
    constexpr int notch = 120, unitsForNotch = 1000;
    if (!isDragging() || shape->family == StandardShape::ellipse) return S_FALSE;
    const int item = isStar() ? ObjectCell::starArms : ObjectCell::cornerSize;
    // A star gains or loses one arm per event, however large the delta is. Corners change in
    // proportion to it: 7500 and one notch up give 8500, and they stop at 0.
    const int value = isStar() ? std::clamp(int(star.arms) + (delta > 0 ? 1 : -1), int(fewestArms), int(mostArms))
                               : std::max(0, cornerSize + delta * unitsForNotch / notch);
    const Holder<IVnxUIManager> manager = commands;
    // The value must be stored before the command is invoked, because OnCommand() responds by
    // reading all values again.
    putCommandData(manager.get(), UIStates::document, item, value);
    invokeCommand(manager.get(), UIStates::document, item);
    return S_OK;
}

HRESULT CShapeDragTool::setMode(Mode wanted) {
    TrackAgain([&] { mode = wanted; });
    return S_OK;
}

HRESULT CShapeDragTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document)) return S_FALSE;
    switch (command.item) {
    case ObjectCommands::fromCorner:
    case ObjectCommands::starFromCorner: return setMode(Mode::cornerToCorner);
    case ObjectCommands::fromCenter:
    case ObjectCommands::starFromCenter: return setMode(Mode::fromCenter);
    // Only stars have this mode, so other shapes leave the command to others.
    case ObjectCommands::starByAngle: return isStar() ? setMode(Mode::centerToCorner) : S_FALSE;
    case ObjectCommands::constrained:
        if (mode != Mode::centerToCorner) return S_FALSE;
        TrackAgain([this] { isConstrained = !isConstrained; });
        return S_OK;
    case ObjectCell::cornerSize:
    case ObjectCell::starArms:
    case ObjectCell::starSharpness:
    case ObjectCell::arcStart:
    case ObjectCell::arcEnd:
    case ObjectCell::arcKind:
        if (!isDragging()) return S_FALSE; // BeginFeedback() reads them for the next drag
        // The new values are read within the repeated tracking, so the shape changes at once,
        // without a mouse move.
        TrackAgain([this] { readValues(); });
        return S_OK;
    default: return S_FALSE;
    }
}
