// Keys and commands for what is selected.
#include "KVect5Res_selecting_ids.h"
#include "common/drawing/layers.h"
#include "drawing/document/undo.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_transport.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/selecting/select_tool.h"
#include "platform/windows/window.h"

namespace ids = KVect5Res_ids;

namespace {
// What the user has set in the host, items of UIStates::dialogs. Lengths are in document units.
enum Setting : int {
    nudge = 34,
    largeNudge = 35,
    copyOffsetX = 36,
    copyOffsetY = 37,
    keepsSources = 50, // of joined shapes
    shapesAreTaken = 56,
};

int setting(int item) { return int(KmfGetDialogData(item)); }
tagTRANSFORMMATRIX2D offset(int x, int y) {
    tagTRANSFORMMATRIX2D matrix;
    mtMakeOffsetMatrix(&matrix, nullptr, x, y);
    return matrix;
}

constexpr int activeLayer = -1;
struct Edit {
    int item;
    HRESULT (*run)(IVnxSelection& selection, int page);
    HRESULT answer = S_FALSE;  // S_OK: no other tool hears of it
    bool finishesEdits = true; // of others, first
    bool isForMany = false;    // not while one object is edited
};
using Selection = IVnxSelection;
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
    if (isOf(command, commands.get(), UIStates::document)) return runObjectCommand(command.item);
    Holder<IVnxUIManager> ofView;
    if (!view || isDragging() || FAILED(view->GetViewUIManager(ofView.out(), false))) return S_FALSE;
    return isOf(command, ofView.get(), UIStates::view) ? runViewCommand(command.item) : S_FALSE;
}

HRESULT CSelectTool::runViewCommand(int item) {
    const int page = pageOf(*view);
    switch (item) {
    case ViewCommands::flipUpsideDown:
    case ViewCommands::flipSideways: return flip(item == ViewCommands::flipSideways);
    case ViewCommands::mirror: arm(armed == Kind::mirror ? Kind::none : Kind::mirror); return S_OK;
    case ViewCommands::turnAround: arm(armed == Kind::turnAround ? Kind::none : Kind::turnAround); return S_OK;
    case ViewCommands::distort: mode == Mode::distort ? returnToScaling() : distortFrame(); return S_OK;
    case ViewCommands::duplicate: {
        if (mode != Mode::scale && mode != Mode::rotate) return S_FALSE;
        finishEdits();
        const tagTRANSFORMMATRIX2D aside = offset(setting(copyOffsetX), setting(copyOffsetY));
        return selection->Duplicate(&aside) == S_OK ? S_OK : S_FALSE;
    }
    case ViewCommands::convertToCurves:
        if (mode != Mode::editObject) break;
        if (info().objects == 1) host->SendEvent(this, ToolMessage::leave, nullptr);
        selection->ConvertToShapes();
        if (!startObjectTool()) invokeCommand(commands.get(), UIStates::document, ObjectCommands::defaultTool);
        return S_FALSE;
    case ViewCommands::blend: {
        constexpr int usualSteps = 10;
        const int steps = commandData(commands.get(), UIStates::document, ObjectCell::blendSteps);
        finishEdits();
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
        if (edit.isForMany && mode == Mode::editObject) return S_FALSE;
        if (edit.finishesEdits) finishEdits();
        edit.run(*selection, page);
        return edit.answer;
    }
    return S_FALSE;
}

HRESULT CSelectTool::flip(bool sideways) {
    finishEdits();
    returnToScaling();
    const RECT& box = frame.bounds;
    const POINT middle = GetHandlePoint(frameAround(box), center);
    tagTRANSFORMMATRIX2D matrix;
    if (sideways)
        mtMakeMirrorMatrix(&matrix, nullptr, middle.x, box.top, middle.x, box.bottom);
    else
        mtMakeMirrorMatrix(&matrix, nullptr, box.left, middle.y, box.right, middle.y);
    const UndoStep step(document, ids::MirrorObjects);
    holdsControl() || transformsCopy() ? selection->Duplicate(&matrix) : selection->Transform(&matrix);
    return S_OK;
}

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
    if (info().objects == 0) return S_FALSE;
    const UndoStep undo(document, step);
    return changeSelected(*document, Redraw::selected, [&] {
        const ShapeImport import(*document);
        const int32_t style = askForStyle(record, import);
        return styleTransportApplyStyles(import.file(), import.target(), IVnxRecordSink::toSelection, &style, &role, 1);
    });
}

// ---- shapes from shapes ---------------------------------------------------------------------------------------------

HRESULT CSelectTool::joinShapes(int operation, uint32_t step) {
    finishEdits();
    const UndoStep undo(document, step);
    selection->ShapeOperation(operation, setting(keepsSources) != 0, nullptr, 0);
    return S_FALSE;
}

void CSelectTool::enableItem(int item, bool enabled) const {
    int state = -1;
    if (FAILED(commands->FindState(&UIStates::document, &state))) return;
    enabled ? commands->SetItemBits(state, item, IVnxUIManager::enabled, true)
            : commands->ClearItemBits(state, item, IVnxUIManager::enabled, true);
}

void CSelectTool::forgetShapes() {
    changeMarks([this] { taken.drop(); });
    enableItem(ObjectCommands::hasTakenShapes, false);
    enableItem(ObjectCommands::takeShapes, false);
}

void CSelectTool::takeShapes() {
    bool hasTaken = false;
    changeMarks([&] { hasTaken = taken.take(*selection, info().page); });
    if (!hasTaken) {
        const auto dialogs = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false));
        forgetShapes();
        return putCommandData(dialogs.get(), UIStates::dialogs, shapesAreTaken, false);
    }
    enableItem(ObjectCommands::hasTakenShapes, true);
    if (setting(keepsSources)) return enableItem(ObjectCommands::subtractShapes, true);
    finishEdits();
    const UndoStep step(document, ids::TakeShapes);
    selection->DeleteSelected();
}

void CSelectTool::subtractShapes() {
    if (taken.page < 0 || info().objects == 0) return;
    finishEdits();
    {
        const UndoStep step(document, ids::SubtractShapes);
        taken.subtractFrom(*selection, setting(keepsSources) != 0);
    }
    forgetShapes();
}

// ---- keys -----------------------------------------------------------------------------------------------------------

HRESULT CSelectTool::OnKey(uint32_t key) {
    if (isDragging()) return key == escapeKey ? CDragTool::OnKey(key) : S_FALSE;
    const bool isNudge = key >= leftKey && key <= downKey;
    if (isNudge) {
        if (GetCapture()) return S_FALSE;
        const int step = setting(holdsControl() ? largeNudge : nudge);
        if (mode != Mode::scale || step == 0) return S_OK;
        const bool isAside = key == leftKey || key == rightKey, isBack = key == leftKey || key == upKey;
        const int way = isBack ? -step : step;
        const tagTRANSFORMMATRIX2D matrix = isAside ? offset(way, 0) : offset(0, way);
        selection->Transform(&matrix);
        return S_OK;
    }
    if (key == deleteKey) {
        Holder<IVnxUIManager> ofView;
        if (!GetCapture() && view && SUCCEEDED(view->GetViewUIManager(ofView.out(), false)))
            invokeCommand(ofView.get(), UIStates::view, ViewCommands::deleteObjects);
        return S_OK;
    }
    if (key != escapeKey || wasRefused || mode == Mode::editObject) return S_FALSE;
    if (armed || mode == Mode::distort) {
        returnToScaling();
    } else {
        finishEdits();
        selection->DeselectAll();
    }
    return S_OK;
}

// Tools whose kinds take turns while their key is pressed again.
void CSelectTool::startTool(int item, int kinds) const {
    IVnxUIManager* const manager = commands.get();
    if (kinds > 0 && commandData(manager, UIStates::document, ObjectCommands::currentTool) == item)
        putCommandData(manager, UIStates::document, item, (commandData(manager, UIStates::document, item) + 1) % kinds);
    invokeCommand(manager, UIStates::document, item);
}

void CSelectTool::switchLayer(int layer) const {
    Holder<IVnxVirtualLayers> layers;
    constexpr int visible = IVnxVirtualLayers::visible;
    intptr_t isShown = 0;
    document->GetVirtualLayers(layers.out());
    if (FAILED(layers->AccessLayerProperties(false, layer, &visible, &isShown, 1))) return;
    isShown = !isShown;
    layers->AccessLayerProperties(true, layer, &visible, &isShown, 1);
}

HRESULT CSelectTool::OnChar(uint32_t) {
    using Layers = IVnxVirtualLayers;
    constexpr uint32_t modifiers = shiftKey | otherShiftKey | controlKey | rightControlKey | altKey | rightAltKey;
    constexpr int backquote = 0xC0;
    if (!view || GetCapture() || heldKeys() & modifiers || !KmfIsVionexRunning()) return S_FALSE;
    const auto zoom = [](IVnxView::ZoomMode to) { return [to](CSelectTool& tool) { tool.view->Zoom(to, nullptr); }; };
    const auto start = [](int item, int kinds = 0) {
        return [=](const CSelectTool& tool) { tool.startTool(item, kinds); };
    };
    struct Shortcut {
        std::array<int, 2> keys;
        std::function<void(CSelectTool&)> run;
    };
    using namespace ObjectCommands;
    const Shortcut shortcuts[] = {
        {{'1', VK_NUMPAD0 + 1}, start(defaultTool)},
        {{'2', VK_NUMPAD0 + 2}, start(editObject)},
        {{'3', VK_NUMPAD0 + 3}, start(drawLine, 5)},
        {{'4', VK_NUMPAD0 + 4}, start(drawShape, int(KmfCAPGetStdShapeToolCount()))},
        {{'5', VK_NUMPAD0 + 5}, start(drawText, 2)},
        {{'6', VK_NUMPAD0 + 6}, start(drawTable)},
        {{'7', VK_NUMPAD0 + 7}, start(placePicture)},
        {{'L'},
         [](CSelectTool& tool) {
             tool.switchLayer(pageOf(*tool.view) == 0 ? Layers::masterGuidelines : Layers::pageGuidelines);
         }},
        {{'G'}, [](CSelectTool& tool) { tool.switchLayer(Layers::grid); }},
        {{'Q', VK_SUBTRACT}, zoom(IVnxView::zoomOut)},
        {{'W', VK_ADD}, zoom(IVnxView::zoomIn)},
        {{'E', VK_MULTIPLY}, zoom(IVnxView::wholePage)},
        {{'A'}, zoom(IVnxView::allObjects)},
        {{'S'}, zoom(IVnxView::selectedObjects)},
        {{'D'}, zoom(IVnxView::previousZoom)},
        {{VK_NUMPAD0}, [](CSelectTool& tool) { tool.view->DrawDocument(nullptr); }},
        {{VK_DECIMAL}, [](CSelectTool&) {}},
        {{'I'}, [](CSelectTool& tool) { tool.runViewCommand(ViewCommands::invertSelection); }},
        {{backquote},
         [](CSelectTool& tool) { // back to the tool before
             tool.startTool(commandData(tool.commands.get(), UIStates::document, previousTool), 0);
         }},
    };
    for (const Shortcut& shortcut : shortcuts)
        for (const int key : shortcut.keys)
            if (key && GetKeyState(key) < 0) return shortcut.run(*this), S_OK;
    return S_FALSE;
}
