/*
 * Edits a blend by running a second tool, the editor, for the part that is being edited, while
 * this tool suspends its own input. findParts() looks up the three parts in the selection, and
 * edit() exchanges the editor when a click that changed nothing hits another part. After each
 * change of objects outside of undo, joinParts() brings the path and the end objects together
 * again: the part being edited stays, and the others follow. Styles and colours go to the end
 * objects, to both of them while the path is edited.
 */
#include "drawing_tools/shapes/blend_tool.h"

#include <algorithm>

#include "KVect5Res_selecting_ids.h"
#include "KVect5Res_shapes_ids.h"
#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/document/object_records.h"
#include "drawing/document/style.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/styles.h"
#include "drawing/objects/style_transport.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/curves/curve_tool.h"

namespace {
const ServedClass served(toolServer(), CLSID_BlendTool, makeTool<CBlendTool>);

// The result is empty if there is no object, no outline, or fewer than two points in the first
// line. Callers can therefore use the first and the last point of lines[0] once they have checked
// the holder.
OutlineHolder outlineOf(IVnxDrawObject* object) {
    std::optional<RecordBlock> record;
    if (!object || FAILED(readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record))) return {};
    mpplMegaPack* const pack = outlineIn(*record->header());
    // The outline lies within the record, which ends with this function, so the caller gets a
    // copy.
    OutlineHolder copy(pack ? mtDuplicateMegaline(PackedOutline(pack).get()) : nullptr);
    return copy && copy->count > 0 && copy->lines[0].count > 1 ? std::move(copy) : OutlineHolder();
}

bool isApart(POINT a, POINT b) { // ignores rounding errors
    // Coordinates of 10 and 11 count as equal, 10 and 12 don't. Without this tolerance, a rounded
    // centre could cause a new move after every change.
    return std::abs(a.x - b.x) > 1 || std::abs(a.y - b.y) > 1;
}

// Set while a blend tool moves the parts together. All blend tools ignore these changes.
bool isJoining = false;
// The destructor resets the flag on every way out of joinParts(), which has several. It sets it to
// false regardless of the earlier value, so these objects must not be nested.
class Joining {
public:
    Joining() { isJoining = true; }
    ~Joining() { isJoining = false; }
    Joining(const Joining&) = delete;
};
} // namespace

// ---- the parts ------------------------------------------------------------------------------------------------------

// In old drawings, an end can be a group, which is followed by its members.
bool CBlendTool::findParts() {
    const auto selected = selection();
    CStdNode* position = selected ? selected->GetFirstPosition() : nullptr;
    // Collected here first, so that parts keeps its old contents if the walk fails.
    tagOBJECTDATA found[3];
    // Only objects at depth 0 count as parts. For a group, its two members, the group's end, a
    // path and a rectangle, the group is found first and raises the depth to 1, the members are
    // passed over, the end lowers it to 0, and the path and the rectangle follow as second and
    // third.
    for (int count = 0, depth = 0; count < 3;) {
        Holder<IUnknown> object;
        tagOBJECTDATA next;
        // The position advances before anything is read, so the element at the first position
        // isn't taken for a part.
        position = position ? selected->GetNextPosition(position, false) : nullptr;
        if (!position || FAILED(selected->GetObjectDataAt(position, &next))) return false;
        document->GetObjectImplementation(&next, object.out());
        const auto drawn = Holder<IVnxDrawObject>::query(object.get());
        const int kind = drawn ? drawn->GetType() : ObjectKind::none;
        if (kind == ObjectKind::containerEnd) {
            --depth;
            continue;
        }
        if (depth == 0) found[count++] = next;
        if (kind == ObjectKind::groupBegin || kind == ObjectKind::blendBegin) ++depth;
    }
    std::ranges::copy(found, parts);
    return true;
}

Holder<IVnxDrawObject> CBlendTool::implementation(Part part) const {
    Holder<IUnknown> found;
    if (document) document->GetObjectImplementation(&parts[int(part)], found.out());
    return Holder<IVnxDrawObject>::query(found.get());
}

HRESULT CBlendTool::OnAttach(HWND mainFrame) {
    if (const HRESULT result = CObjectTool::OnAttach(mainFrame); result != S_OK) return result;
    if (!findParts()) return E_FAIL;
    // Reads the path without a redraw; OnPaint() needs it as soon as the path is the edited part.
    ReloadObject(false);
    OnEvent(nullptr, ToolMessage::suspend, nullptr); // input goes to the tool of the edited part
    return edit(Part::path);
}

void CBlendTool::OnDetach() {
    // The editor was started by this tool and has to leave the host with it, before the base class
    // detaches.
    if (editor) host->RemoveToolByPointer(editor.get());
    editor.reset();
    CObjectTool::OnDetach();
}

HRESULT CBlendTool::edit(Part part) {
    // The check for an editor matters: after a failed exchange there is none, though `edited`
    // still names the old part, and that part can then be chosen again.
    if (editor && part == edited) return S_OK;
    const auto object = implementation(part);
    CLSID toolClass;
    if (!object || object->GetToolCLSID(&toolClass) != S_OK) return E_FAIL;
    // The member is emptied before the host is called, while the temporary holder keeps the old
    // tool alive until the call returns.
    if (editor) host->RemoveToolByPointer(std::exchange(editor, {}).get());
    object->PublishCommands(selection().get(), true);

    const bool isPath = part == Part::path;
    const Holder<IVnxTool> tool =
        isPath ? Holder<IVnxTool>::take(new CCurveTool(CCurveTool::Curve::pathOfObject)) : createTool(toolClass);
    EditedObject named{.document = document, .object = parts[int(part)]};
    if (!tool) return E_FAIL;
    // The tool learns which object it edits before it is started. If it refuses, it never reaches
    // the host.
    if (const HRESULT result = tool->OnEvent(nullptr, ToolMessage::editObject, &named); FAILED(result)) return result;
    ToolPosition behind = nullptr;
    host->GetProviderValue(&behind);
    if (const HRESULT result = host->StartTool(tool.get(), {}, nullptr, {behind, true}, nullptr); result != S_OK)
        return result;
    editor = tool;
    // OnPaint() draws the path only while it is the edited part, so this assignment changes what
    // is visible and belongs inside changeMarks().
    changeMarks([&] { edited = part; });
    if (isPath)
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::blend));
    return S_OK;
}

// Chooses the part at the position of a click that the other tool hasn't used.
HRESULT CBlendTool::pick(const PointerEvent& click) {
    constexpr int reach = 4; // in pixels
    Holder<IVnxMapper> mapper;
    POINT point;
    if (!click.view || FAILED(click.view->GetDefaultMapper(mapper.out()))) return S_FALSE;
    mapper->TransformPoints(&click.at, &point, 1, {IVnxMapper::toDocument});
    // The reach is fixed in pixels and converted with the mapper of the clicked view, so it is
    // equally large on the screen at any zoom.
    const int32_t tolerance = inDocument(*mapper, reach);
    // The ends are tested before the blend as a whole. A click on an end thus chooses that end,
    // and only what remains of the blend stands for the path.
    for (const auto& [hit, part] : {std::pair(implementation(Part::start), Part::start),
                                    {implementation(Part::end), Part::end},
                                    {object, Part::path}}) {
        if (!hit) return E_FAIL;
        if (hit->HitTest(&point, tolerance, IVnxDrawObject::visibleParts, nullptr) == S_OK) return edit(part);
    }
    return S_FALSE;
}

HRESULT CBlendTool::OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) {
    // Only this code comes with a PointerEvent as its record. The cast below depends on that, so
    // everything else goes to the base class.
    if (code != ToolMessage::dragChangedNothing || !record || !document)
        return CObjectTool::OnOtherEvent(sender, code, record);
    return pick(*static_cast<const PointerEvent*>(record));
}

// ---- drawing --------------------------------------------------------------------------------------------------------

HRESULT CBlendTool::ReloadObject(bool redraw) {
    const auto read = [this] { path = outlineOf(implementation(Part::path).get()); };
    // The outline may be empty afterwards, so its users check it before they read points.
    redraw ? changeMarks(read) : read();
    return S_OK;
}

void CBlendTool::OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    if (edited == Part::path && path && isOnPage(view)) DrawOutline(dc, mapper, *path);
}

void CBlendTool::OnSelectionChanged(bool hasObjects) {
    if (!hasObjects) return leave(); // the blend was deleted
    // The objects may have changed along with the selection. If the parts can't be found, the
    // previous ones stay in use.
    findParts();
    CObjectTool::OnSelectionChanged(hasObjects);
}

// ---- the parts stay together ----------------------------------------------------------------------------------------

void CBlendTool::OnNotify(IVnxTool* sender, uint32_t code, void* record) {
    // Undo and redo bring back the positions of all parts themselves. Joining them meanwhile would
    // add changes of its own. These two lines come before the check of isJoining so that the flag
    // can't get stuck.
    if (code == CoreNotify::preUndo) isReplaying = true;
    if (code == CoreNotify::postUndo) isReplaying = false;
    if (isJoining) return;
    CObjectTool::OnNotify(sender, code, record);
    if (code == CoreNotify::objectsChange && !isReplaying) joinParts();
}

// Moves the ends and the path together again, within the undo step that has separated them. Groups aren't moved.
void CBlendTool::joinParts() {
    const UndoStep step(document, static_cast<const char*>(nullptr));
    // Must last to the end of the function, because both the transformations and the event at the
    // end would otherwise call joinParts() again.
    const Joining joining;
    for (const Part part : {Part::start, Part::end}) {
        const auto object = implementation(part);
        const OutlineHolder outline = outlineOf(object.get());
        // While the path is edited, both ends are checked; while an end is edited, only that one.
        // A group has no outline of its own and is passed over here.
        if (!path || !outline || (edited != Part::path && edited != part)) continue;
        const tagMEGAPLINE& line = path->lines[0];
        // The start object belongs to the first point of the path, the end object to the last.
        const POINT onPath = line.points[part == Part::start ? 0 : line.count - 1];
        POINT middle;
        GetCentroid(outline.get(), &middle, 0);
        if (!isApart(middle, onPath)) continue;
        // Here the path follows the object. Only one end can be the edited part, so nothing is
        // left to do for the other.
        if (edited == part) return movePathEnd(part == Part::start, middle);
        tagTRANSFORMMATRIX2D matrix;
        // If the path ends at (130, 90) and the centre lies at (100, 100), the object moves by
        // (30, -10).
        mtMakeOffsetMatrix(&matrix, nullptr, onPath.x - middle.x, onPath.y - middle.y);
        object->Transform(&matrix);
    }
    if (edited != Part::path) return;
    const tagOBJECTDATA ends[] = {parts[int(Part::start)], parts[int(Part::end)]};
    CoreNotify::Objects record(ends, 2);
    // Reports both end objects as changed after an edit of the path, even if neither had to move.
    KmfToolSendEvent(host, nullptr, CoreNotify::objectsChange, &record);
}

// Scales the path from its other end. Where both ends have the same coordinate, scaling doesn't work, and only the end
// itself is moved.
void CBlendTool::movePathEnd(bool atStart, POINT to) {
    const tagMEGAPLINE& line = path->lines[0];
    const int moved = atStart ? 0 : line.count - 1;
    // `line` belongs to the current path, which ReloadObject() replaces below, so the points are
    // copied here.
    const POINT fixed = line.points[atStart ? line.count - 1 : 0], old = line.points[moved];
    // With the fixed end at 0, moving the other from 200 to 300 gives a factor of 1.5, and a point
    // at 100 in between goes to 150.
    const auto factor = [](LONG to, LONG old, LONG fixed) {
        return old == fixed ? 1 : (double(to) - fixed) / (double(old) - fixed);
    };
    tagTRANSFORMMATRIX2D matrix;
    mtMakeScaleMatrix(&matrix, nullptr, fixed.x, fixed.y, factor(to.x, old.x, fixed.x), factor(to.y, old.y, fixed.y));
    const OutlineHolder scaled(mtDuplicateMegaline(path.get()));
    mtTransformMegalineInplace(scaled.get(), &matrix);
    // Sets the exact position, which scaling misses through rounding, or on an axis where the
    // factor is 1.
    scaled->lines[0].points[moved] = to;
    const auto object = implementation(Part::path);
    auto record = makeCurveRecord(*scaled, {});
    if (object && record) object->WriteData(record->header());
    // OnNotify() returns early during joining, so the path is read again here. It comes from the
    // object, which also restores the true outline if writing has failed.
    ReloadObject(true);
}

// ---- styles ---------------------------------------------------------------------------------------------------------

HRESULT CBlendTool::applyStyle(IVnxDrawObject& to, uint32_t style, const ShapeImport& import) {
    constexpr std::pair<uint32_t, uint32_t> roles[] = {{recordFillStyle, fillRole},
                                                       {recordPenStyle, penRole},
                                                       {recordShadowStyle, shadowRole},
                                                       {recordTransparencyStyle, transparencyRole}};
    const int32_t id = askForStyle(style, import);
    // The result of the search is used unchecked: each style that OnCommand() pairs with
    // applyStyle() must have an entry in `roles`.
    const uint32_t role = std::ranges::find(roles, style, &std::pair<uint32_t, uint32_t>::first)->second;
    // The first call, without a buffer, yields the size of the record, and the second one fills
    // it.
    RecordBlock record(stylePackApplyStyles(nullptr, 0, &id, &role, 1));
    stylePackApplyStyles(record.data(), UINT32_MAX, &id, &role, 1);
    return to.WriteData(record.header());
}

HRESULT CBlendTool::applyColor(IVnxDrawObject& to, uint32_t style, const ShapeImport& import) {
    Holder<IVnxStyleList> styles;
    document->GetStyleTable(styles.out());
    const auto current = styleOf(styles.get(), askForStyle(style, import));
    const void* data = nullptr;
    std::optional<tagCOLORDATALITE> color;
    if (current) current->GetValue(&data);
    if (const auto* fill = static_cast<const tagVNXFILLSTYLEDATA*>(data); fill && style == recordFillStyle) {
        // A fill that isn't solid has no single colour. `color` then stays empty, as it does
        // without a style, and the record says so with the noColor flag.
        if (fill->kind == tagVNXFILLSTYLEDATA::solid) color = fill->color();
    } else if (const auto* pen = static_cast<const tagVNXPENSTYLEDATA*>(data)) {
        color = pen->color;
    }
    const uint32_t target = style == recordFillStyle ? ApplyColorBody::fill : ApplyColorBody::pen;
    RecordBlock record(stylePackApplyColor(nullptr, 0, 0, nullptr));
    stylePackApplyColor(record.data(), UINT32_MAX, target | (color ? 0 : uint32_t(ApplyColorBody::noColor)),
                        color ? &*color : nullptr);
    return to.WriteData(record.header());
}

HRESULT CBlendTool::OnCommand(const InvokedItem& command) {
    using namespace ObjectCommands;
    // Each row connects a command with the kind of style it needs, the name of its undo step and
    // the method that applies it. A new command of this sort needs only a row here, plus a role if
    // it uses applyStyle().
    constexpr struct {
        int item;
        uint32_t style, step;
        Apply apply;
    } looks[] = {
        {applyFill, recordFillStyle, KVect5Res_ids::ApplyFill, &CBlendTool::applyStyle},
        {applyPen, recordPenStyle, KVect5Res_ids::ApplyPen, &CBlendTool::applyStyle},
        {applyShadow, recordShadowStyle, KVect5Res_ids::ApplyShadow, &CBlendTool::applyStyle},
        {applyTransparency, recordTransparencyStyle, KVect5Res_ids::ApplyTransparency, &CBlendTool::applyStyle},
        {applyPenColor, recordPenStyle, KVect5Res_ids::ApplyPenColor, &CBlendTool::applyColor},
        {applyFillColor, recordFillStyle, KVect5Res_ids::ApplyFillColor, &CBlendTool::applyColor},
    };
    const auto* look = std::ranges::find(looks, command.item, [](const auto& each) { return each.item; });
    if (!isOf(command, commands.get(), UIStates::document) || look == std::end(looks))
        return CObjectTool::OnCommand(command);
    // Covers both ends, so that one undo takes back the whole command.
    const UndoStep step(document, look->step);
    const HRESULT result = changeSelected(*document, Redraw::selected, [&] {
        const ShapeImport import(*document);
        HRESULT sum = S_OK;
        for (const Part part : {Part::start, Part::end}) { // the path itself isn't visible
            if (edited != Part::path && edited != part) continue;
            const auto changed = implementation(part);
            const HRESULT applied = changed ? (this->*look->apply)(*changed, look->style, import) : E_FAIL;
            // A failure doesn't stop the loop, so the other end still gets its new look. The sum
            // is S_OK only if every attempt was.
            if (applied != S_OK) sum = applied;
        }
        return sum;
    });
    // The base class gets the command if an end couldn't be changed, still within the same undo
    // step.
    if (result != S_OK) return CObjectTool::OnCommand(command);
    // The commands have to show the new look of the blend.
    object->PublishCommands(selection().get(), true);
    return S_OK;
}
