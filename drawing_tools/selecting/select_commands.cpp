// Commands for the selected objects.
#include "KVect5Res_selecting_ids.h"
#include "drawing/document/undo.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/global_ui.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/selecting/select_tool.h"

namespace ids = KVect5Res_ids;

namespace {
// Carries out commands on the selection and reports whether other tools should see them too.
// Document commands and view commands are told apart by the UI manager they come from. View
// commands that depend on the mode or the frame are handled in a switch, and the rest are looked
// up in a table of plain calls to the selection. Subtracting takes two commands: the first stores
// shapes in taken, the second cuts them out of the current selection and forgets them. Pending
// edits are finished before an undo step is opened, so that they don't become part of it.
constexpr int activeLayer = -1;
// One row of the table. runViewCommand checks isForMany, then finishes edits if asked to, then
// calls run. It returns answer, whatever run itself returns.
struct Edit {
    int item;
    // Lambdas without captures convert to plain function pointers, which lets the table be
    // constexpr. The page matters just to the commands that work on a whole page or layer.
    HRESULT (*run)(IVnxSelection& selection, int page);
    HRESULT answer = S_FALSE;  // S_OK: the command isn't passed on to other tools
    bool finishesEdits = true; // other tools must finish their changes first
    bool isForMany = false;    // disabled while one object is edited by its own handles
};
using Selection = IVnxSelection;
// Rows that stop after the function take the defaults: pass the command on, finish edits first,
// and run in any mode. The four commands for the stacking order differ in both, since they answer
// S_OK and leave pending edits alone.
constexpr Edit edits[] = {
    {ViewCommands::bringToFront, [](Selection& s, int) { return s.BringToFront(); }, S_OK, false},
    {ViewCommands::bringForward, [](Selection& s, int) { return s.BringForward(); }, S_OK, false},
    {ViewCommands::sendBackward, [](Selection& s, int) { return s.SendBackward(); }, S_OK, false},
    {ViewCommands::sendToBack, [](Selection& s, int) { return s.SendToBack(); }, S_OK, false},
    {ViewCommands::group, [](Selection& s, int) { return s.Group(); }},
    {ViewCommands::ungroup, [](Selection& s, int) { return s.Ungroup(); }},
    {ViewCommands::selectAll, [](Selection& s, int page) { return s.SelectAll(page); }, S_FALSE, true, true},
    {ViewCommands::invertSelection, [](Selection& s, int page) { return s.InvertSelection(page); }, S_FALSE, true,
     true},
    {ViewCommands::deselectAll, [](Selection& s, int) { return s.DeselectAll(); }, S_FALSE, true, true},
    {ViewCommands::deleteObjects, [](Selection& s, int) { return s.DeleteSelected(); }},
    {ViewCommands::lock, [](Selection& s, int) { return s.Lock(); }},
    {ViewCommands::unlockAll, [](Selection& s, int page) { return s.UnlockAll(page); }, S_FALSE, false},
    {ViewCommands::moveToLayer, [](Selection& s, int) { return s.MoveToLayer(activeLayer); }},
    {ViewCommands::convertToCurves, [](Selection& s, int) { return s.ConvertToShapes(); }},
    {ViewCommands::selectLayer, [](Selection& s, int page) { return s.SelectLayer(page, activeLayer, false); }},
    {ViewCommands::addLayer, [](Selection& s, int page) { return s.SelectLayer(page, activeLayer, true); }},
    {ViewCommands::deselectLayer, [](Selection& s, int page) { return s.DeselectLayer(page, activeLayer); }},
    {ViewCommands::combine, [](Selection& s, int) { return s.Combine(); }},
    {ViewCommands::breakApart, [](Selection& s, int) { return s.BreakApart(); }},
    {ViewCommands::unblend, [](Selection& s, int) { return s.Unblend(); }},
    {ViewCommands::swapBlend, [](Selection& s, int) { return s.SwapBlend(); }},
};
} // namespace

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CSelectTool::OnCommand(const InvokedItem& command) {
    // Document commands are tested first, so they run even without a view or during a drag. View
    // commands need a view and are passed on while something is being dragged.
    if (isOf(command, commands.get(), UIStates::document)) return runObjectCommand(command.item);
    Holder<IVnxUIManager> ofView;
    if (!view || isDragging() || FAILED(view->GetViewUIManager(ofView.out(), false))) return S_FALSE;
    return isOf(command, ofView.get(), UIStates::view) ? runViewCommand(command.item) : S_FALSE;
}

// Needs a view, which OnCommand has checked.
HRESULT CSelectTool::runViewCommand(int item) {
    const int page = pageOf(*view);
    switch (item) {
    case ViewCommands::flipUpsideDown:
    case ViewCommands::flipSideways: return flip(item == ViewCommands::flipSideways);
    // Choosing the command a second time disarms it, as does the next one.
    case ViewCommands::mirror: arm(armed == Kind::mirror ? Kind::none : Kind::mirror); return S_OK;
    case ViewCommands::turnAround: arm(armed == Kind::turnAround ? Kind::none : Kind::turnAround); return S_OK;
    case ViewCommands::distort: mode == Mode::distort ? returnToScaling() : distortFrame(); return S_OK;
    case ViewCommands::duplicate: {
        // Copies are made just while the frame is the ordinary one for scaling or rotating; in the
        // other modes the command is passed on.
        if (mode != Mode::scale && mode != Mode::rotate) return S_FALSE;
        finishEdits();
        const tagTRANSFORMMATRIX2D aside = {.dx = double(dialogSetting(copyOffsetX)),
                                            .dy = double(dialogSetting(copyOffsetY))};
        // Any result other than S_OK, failures included, becomes S_FALSE, so the command goes on
        // to other tools.
        return selection->Duplicate(&aside) == S_OK ? S_OK : S_FALSE;
    }
    case ViewCommands::convertToCurves:
        // Outside this mode, the break leads to the table below, whose row for the same command
        // finishes edits and converts the selection.
        if (mode != Mode::editObject) break;
        // A single object is left by its tool before it is converted, because the conversion
        // changes what that tool was editing. Afterwards a tool for the result is started, or the
        // default tool if there is none.
        if (info().objects == 1) host->SendEvent(this, ToolMessage::leave, nullptr);
        selection->ConvertToShapes();
        if (!startObjectTool()) invokeCommand(commands.get(), UIStates::document, ObjectCommands::defaultTool);
        return S_FALSE;
    case ViewCommands::blend: {
        constexpr int usualSteps = 10;
        const int steps = commandData(commands.get(), UIStates::document, ObjectCell::blendSteps);
        finishEdits();
        // A stored count of zero or less means that no usable one was set: 0 gives 10 steps, 5
        // stays 5.
        selection->Blend(steps > 0 ? steps : usualSteps,
                         commandData(commands.get(), UIStates::document, ObjectCell::blendAngle));
        return S_FALSE;
    }
    case ViewCommands::clearDistortion:
        finishEdits();
        returnToScaling();
        selection->ConvertObjects();
        return S_OK;
    default: break;
    }
    for (const Edit& edit : edits) {
        if (edit.item != item) continue;
        // This comes before finishEdits(), so a refused command doesn't disturb the object that is
        // being edited.
        if (edit.isForMany && mode == Mode::editObject) return S_FALSE;
        if (edit.finishesEdits) finishEdits();
        edit.run(*selection, page);
        return edit.answer;
    }
    return S_FALSE;
}

// Mirrors at an axis through the middle of the frame, so the frame keeps its place. Sideways, the
// axis is vertical: in a box from x = 0 to 100 it stands at 50, and a point at 20 goes to 80.
HRESULT CSelectTool::flip(bool sideways) {
    finishEdits();
    returnToScaling();
    // The box is read after finishEdits(), which may still change the objects and with them the
    // frame.
    const RECT& box = frame.bounds;
    const POINT middle = GetHandlePoint(frameAround(box), center);
    tagTRANSFORMMATRIX2D matrix;
    if (sideways)
        mtMakeMirrorMatrix(&matrix, nullptr, middle.x, box.top, middle.x, box.bottom);
    else
        mtMakeMirrorMatrix(&matrix, nullptr, box.left, middle.y, box.right, middle.y);
    const UndoStep step(document, ids::MirrorObjects);
    // The condition is the whole "or": Ctrl or the switch for copies leaves the originals and adds
    // a mirrored copy. The undo step stays open until the return and covers either call.
    holdsControl() || transformsCopy() ? selection->Duplicate(&matrix) : selection->Transform(&matrix);
    return S_OK;
}

// Changes of mode answer S_OK. Taking, subtracting and joining answer S_FALSE, so other tools
// receive those commands as well.
HRESULT CSelectTool::runObjectCommand(int item) {
    switch (item) {
    case ObjectCommands::defaultTool: returnToScaling(); return S_OK;
    case ObjectCommands::editObject: editObjects(); return S_OK;
    case ObjectCommands::applyFill: return applyStyle(recordFillStyle, fillRole, ids::ApplyFill);
    case ObjectCommands::applyPen: return applyStyle(recordPenStyle, penRole, ids::ApplyPen);
    case ObjectCommands::applyShadow: return applyStyle(recordShadowStyle, shadowRole, ids::ApplyShadow);
    case ObjectCommands::applyTransparency:
        return applyStyle(recordTransparencyStyle, transparencyRole, ids::ApplyTransparency);
    case ObjectCommands::uniteShapes: return joinShapes(IVnxSelection::unite, ids::UniteShapes);
    case ObjectCommands::intersectShapes: return joinShapes(IVnxSelection::intersect, ids::IntersectShapes);
    case ObjectCommands::takeShapes: takeShapes(); return S_FALSE;
    case ObjectCommands::subtractShapes: subtractShapes(); return S_FALSE;
    default: return S_FALSE;
    }
}

HRESULT CSelectTool::applyStyle(uint32_t record, uint32_t role, uint32_t step) {
    // Leaving here, before the undo step exists, avoids an empty step when nothing is selected.
    if (info().objects == 0) return S_FALSE;
    const UndoStep undo(document, step);
    return changeSelected(*document, Redraw::selected, [&] {
        // The import must live until the style has been applied, because both its file and its
        // target are used in that call. One style with one role is passed, hence the count of 1.
        const ShapeImport import(*document);
        const int32_t style = askForStyle(record, import);
        return styleTransportApplyStyles(import.file(), import.target(), IVnxRecordSink::toSelection, &style, &role, 1);
    });
}

// ---- shape operations -----------------------------------------------------------------------------------------------

HRESULT CSelectTool::joinShapes(int operation, uint32_t step) {
    // The order keeps changes that other tools still have to finish out of the undo step for the
    // join.
    finishEdits();
    const UndoStep undo(document, step);
    selection->ShapeOperation(operation, dialogSetting(keepsSources) != 0, nullptr, 0);
    return S_FALSE;
}

void CSelectTool::enableItem(int item, bool enabled) const {
    int state = -1;
    // The index of the state is looked up on each call. If the state isn't found, the item stays
    // as it is.
    if (FAILED(commands->FindState(&UIStates::document, &state))) return;
    enabled ? commands->SetItemBits(state, item, IVnxUIManager::enabled, true)
            : commands->ClearItemBits(state, item, IVnxUIManager::enabled, true);
}

void CSelectTool::forgetShapes() {
    // changeMarks wraps each change of taken, here and in takeShapes(), because the taken shapes
    // are among the marks that the tool shows.
    changeMarks([this] { taken.drop(); });
    enableItem(ObjectCommands::hasTakenShapes, false);
    enableItem(ObjectCommands::takeShapes, false);
}

void CSelectTool::takeShapes() {
    bool hasTaken = false;
    changeMarks([&] { hasTaken = taken.take(*selection, info().page); });
    // When the selection yields nothing to take, shapes from an earlier call are dropped too, and
    // the item in the dialogs is reset to match.
    if (!hasTaken) {
        const auto dialogs = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false));
        forgetShapes();
        return putCommandData(dialogs.get(), UIStates::dialogs, hasTakenShapes, false);
    }
    enableItem(ObjectCommands::hasTakenShapes, true);
    // If the sources are kept, subtracting is possible at once and nothing is deleted. Otherwise
    // the originals go in an undo step of their own; they have to be taken before that, since
    // afterwards they are no longer selected.
    if (dialogSetting(keepsSources)) return enableItem(ObjectCommands::subtractShapes, true);
    finishEdits();
    const UndoStep step(document, ids::TakeShapes);
    selection->DeleteSelected();
}

void CSelectTool::subtractShapes() {
    // A negative page means that no shapes are taken. Both checks come before finishEdits(), so a
    // command without effect leaves pending edits alone.
    if (taken.page < 0 || info().objects == 0) return;
    finishEdits();
    {
        // The block ends the undo step before the shapes are forgotten, so the step covers just
        // the subtraction.
        const UndoStep step(document, ids::SubtractShapes);
        taken.subtractFrom(*selection, dialogSetting(keepsSources) != 0);
    }
    forgetShapes();
}
