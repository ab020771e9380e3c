// Keys for the selected objects, and in the drawing application also for starting tools and zooming.
#include "common/drawing/layers.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/selecting/select_tool.h"
#include "platform/windows/window.h"

// Returns S_FALSE during a drag. Otherwise the arrow counts as handled even if nothing moves, as
// with a step of 0 or with handles other than those for scaling.
HRESULT CSelectTool::nudgeObjects(uint32_t arrow) {
    if (isAnyDragOn()) return S_FALSE;
    const double step = dialogSetting(holdsControl() ? largeNudge : nudge);
    if (mode != Mode::scale || step == 0) return S_OK;
    // Either dx or dy is set, so a nudge is never diagonal. With a step of 10, up gives dy = -10
    // and right gives dx = 10.
    tagTRANSFORMMATRIX2D matrix;
    (arrow == leftKey || arrow == rightKey ? matrix.dx : matrix.dy) = arrow == leftKey || arrow == upKey ? -step : step;
    selection->Transform(&matrix);
    return S_OK;
}

HRESULT CSelectTool::OnKey(uint32_t key) {
    // While this tool drags, Escape goes to the base class and other keys are refused, so that no
    // key moves or deletes the objects under the gesture.
    if (isDragging()) return key == escapeKey ? CDragTool::OnKey(key) : S_FALSE;
    // Relies on consecutive arrow codes with left first and down last. nudgeObjects() takes a key
    // that is not left, right or up for down.
    if (key >= leftKey && key <= downKey) return nudgeObjects(key);
    if (key == deleteKey) {
        Holder<IVnxUIManager> ofView;
        if (!isAnyDragOn() && view && SUCCEEDED(view->GetViewUIManager(ofView.out(), false)))
            invokeCommand(ofView.get(), UIStates::view, ViewCommands::deleteObjects);
        return S_OK;
    }
    if (key != escapeKey || wasRefused || mode == Mode::editObject) return S_FALSE;
    // Escape steps back one level per press: the first ends an armed drag or the distorting, and
    // the next finishes edits and clears the selection.
    if (armed || mode == Mode::distort) {
        returnToScaling();
    } else {
        finishEdits();
        selection->DeselectAll();
    }
    return S_OK;
}

// Starts a tool by its key. Pressing the key again switches to the next kind of the tool.
void CSelectTool::startTool(int item, int kinds) const {
    IVnxUIManager* const manager = commands.get();
    // The kind is stored as the data of the tool's own item, before the command below is invoked.
    // With 5 kinds, kind 4 is followed by (4 + 1) % 5 = 0. With kinds = 0 the data stays as it is,
    // and no division by 0 can occur.
    if (kinds > 0 && commandData(manager, UIStates::document, ObjectCommands::currentTool) == item)
        putCommandData(manager, UIStates::document, item, (commandData(manager, UIStates::document, item) + 1) % kinds);
    invokeCommand(manager, UIStates::document, item);
}

void CSelectTool::switchLayer(int layer) const {
    Holder<IVnxVirtualLayers> layers;
    constexpr int visible = IVnxVirtualLayers::visible;
    intptr_t isShown = 0;
    document->GetVirtualLayers(layers.out());
    // The first argument chooses between reading (false) and writing (true). If the state can't be
    // read, nothing is written, since the new state is the inverse of the old one.
    if (FAILED(layers->AccessLayerProperties(false, layer, &visible, &isShown, 1))) return;
    isShown = !isShown;
    layers->AccessLayerProperties(true, layer, &visible, &isShown, 1);
}

// The character itself isn't used. The keys are found by their virtual codes, so that the digits
// of the number pad can have entries of their own.
HRESULT CSelectTool::OnChar(uint32_t) {
    using Layers = IVnxVirtualLayers;
    constexpr uint32_t modifiers = anyShift | anyControl | anyAlt;
    constexpr int backquote = 0xC0;
    if (!view || isAnyDragOn() || heldKeys() & modifiers || !KmfIsVionexRunning()) return S_FALSE;
    const auto zoom = [](IVnxView::ZoomMode to) { return [to](CSelectTool& tool) { tool.view->Zoom(to, nullptr); }; };
    const auto start = [](int item, int kinds = 0) {
        return [=](const CSelectTool& tool) { tool.startTool(item, kinds); };
    };
    struct Shortcut {
        // A shortcut with a single key leaves the second element 0, which the search below skips.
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
         [](CSelectTool& tool) { // starts the previous tool again
             tool.startTool(commandData(tool.commands.get(), UIStates::document, previousTool), 0);
         }},
    };
    // The first entry with a pressed key wins, so the order of the table decides if several are
    // down. GetKeyState() is negative while a key is down. An entry that does nothing, like the
    // one for VK_DECIMAL, still returns S_OK.
    for (const Shortcut& shortcut : shortcuts)
        for (const int key : shortcut.keys)
            if (key && GetKeyState(key) < 0) return shortcut.run(*this), S_OK;
    return S_FALSE;
}
