/*
 * Starts the permanent tools of a document and carries out its commands. The document's commands
 * are connected once, in OnAttach(), while those of the view come and go with the active view.
 * OnCommand() sorts a command by where it comes from, and carryOut() handles the document's own.
 * Commands that start a drawing tool first make the others leave, then note the new current tool,
 * and only then start it, so that a failed start can fall back to defaultTool.
 */
#include "drawing_tools/standard/standard_tool_host.h"

#include "KVect5Res_standard_ids.h"
#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/objects/character_sets.h"
#include "drawing/objects/object_cells.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/class_ids.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/shapes/place_bitmap_tool.h"
#include "drawing_tools/standard/auto_scroll_tool.h"
#include "drawing_tools/standard/command_rules.h"
#include "drawing_tools/standard/command_states.h"
#include "drawing_tools/standard/eyedropper_tool.h"
#include "drawing_tools/standard/move_tool.h"
#include "drawing_tools/standard/picture_commands.h"
#include "drawing_tools/standard/text_path_commands.h"

using namespace ObjectCommands;

// ---- the tools of every document ------------------------------------------------------------------------------------

HRESULT CStandardToolHost::OnAttach(HWND) {
    Holder<IVnxUIManager> manager;
    if (const HRESULT result = document->GetUIManager(manager.out()); FAILED(result)) return result;
    // Has to come first, since the following steps disable commands in this set and let the status
    // bar listen to it.
    commands = CommandSet(manager, UIStates::document);
    disableMissingTools();
    commands.enable(ObjectCommands::hasTakenShapes, false);
    status->connect(document);
    status->listen(commands);
    filter.offer(manager);
    return startPermanentTools();
}

// Tools in front get events before the current tool; the others only get those that it doesn't handle.
HRESULT CStandardToolHost::startPermanentTools() {
    const struct {
        Holder<IVnxTool> tool;
        bool isInFront;
    } permanent[] = {
        {Holder<IVnxTool>::take(new CMoveTool), true},
        {Holder<IVnxTool>::take(new CAutoScrollTool), true},
        {createTool(CLSID_SelectTool), false},
        {createTool(CLSID_GuidelineTool), false},
    };
    for (const auto& [tool, isInFront] : permanent) {
        // A class that the server can't make is skipped, so the document opens without that tool.
        // A tool that exists but fails to start ends the whole start with its error.
        if (!tool) continue;
        if (const HRESULT result = host->StartTool(tool.get(), {}, nullptr, {nullptr, isInFront}, nullptr);
            FAILED(result))
            return result;
    }
    return S_OK;
}

void CStandardToolHost::disableMissingTools() const {
    constexpr std::pair<int, const CLSID*> tools[] = {{drawLine, &CLSID_LineTool},
                                                      {drawShape, &CLSID_ShapeDragTool},
                                                      {drawText, &CLSID_TextFrameCreateTool},
                                                      {placePicture, &CLSID_PlacePictureTool},
                                                      {drawTable, &CLSID_TableCreateTool}};
    // Makes a tool of each class only to see whether that works, and drops it at once. Commands
    // are only disabled here, so the available ones keep their state.
    for (const auto& [item, tool] : tools)
        if (!toolServer().make(*tool)) commands.enable(item, false);
}

// ---- status bar and command states ----------------------------------------------------------------------------------

void CStandardToolHost::OnViewActivated(IVnxView& active) {
    Holder<IVnxUIManager> manager;
    active.GetViewUIManager(manager.out(), true);
    // Must precede enableCommands(), which writes into this set.
    viewCommands = CommandSet(manager, UIStates::view);
    status->setView(&active);
    enableCommands();
    viewCommands.refresh();
}
void CStandardToolHost::OnViewDeactivated(IVnxView&) {
    // Lets go of the view and its manager, so that neither is used after the view has gone.
    // OnViewActivated() connects the next one.
    status->setView({});
    viewCommands = {};
}

void CStandardToolHost::enableCommands() const {
    Holder<IVnxSelection> selection;
    // The states of the view's commands can't be set without an active view. The next activation
    // makes up for it.
    if (!view || FAILED(document->GetSelection(selection.out()))) return;
    ::enableCommands(*selection, commands, viewCommands);
    status->showSelection();
}

void CStandardToolHost::OnNotify(IVnxTool*, uint32_t code, void*) {
    Holder<IVnxSelection> selection;
    switch (code) {
    case CoreNotify::layerChange:
    case CoreNotify::activeLayerChange:
        // A change of layers affects only the commands that move objects to a layer, so the other
        // states needn't be worked out again.
        if (SUCCEEDED(document->GetSelection(selection.out()))) enableMoveToLayer(*selection, viewCommands);
        return;
    case CoreNotify::unitChange:
    case CoreNotify::originChange: return status->showAgain();
    case ToolEvent::inputLanguageChanged:
        if (!dialogSetting(followsKeyboard)) return;
        // The value is stored before the command is invoked, because invoke() itself carries none.
        commands.put(ObjectCell::charSet, KmfGetKeyboardCharSet());
        return commands.invoke(ObjectCell::charSet);
    default: return;
    }
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CStandardToolHost::OnCommand(const InvokedItem& command) {
    if (isOf(command, commands.manager(), UIStates::document)) return carryOut(command.item);
    if (filter.isCommand(command)) {
        // Borrows the undo name of the adjusting command. If the library reports no change,
        // apply() returns an empty image and changePicture() records no step.
        changePicture(*document, KVect5Res_ids::AdjustPicture, [this](HIMAGE image) { return filter.apply(image); });
        return S_OK;
    }
    // Commands of neither the document, the filter nor the active view return S_FALSE, which
    // leaves them to other tools.
    if (!isOf(command, viewCommands.manager(), UIStates::view)) return S_FALSE;
    if (command.item == ViewCommands::textToPath) return putTextOnPath(*document);
    return command.item == ViewCommands::straightenText ? straightenText(*document) : S_FALSE;
}

HRESULT CStandardToolHost::carryOut(int item) {
    const Holder<IVnxTool> self(this); // keeps the tool alive if a command closes the document
    followRules(commands, item);
    // The effects are consecutive numbers and so are tested as a range. This also keeps the index
    // in applyEffect() inside its table.
    if (item >= firstEffect && item <= lastEffect) {
        applyEffect(*document, item);
        return S_OK;
    }
    // Cases that break return S_FALSE, so that other tools can react to the command as well. Those
    // that return S_OK are finished here.
    switch (item) {
    case defaultTool:
        // Only makes the other tools leave and starts none: the permanent tools then get the
        // events again. It must not go through start(), which invokes this very command when a
        // tool fails.
        host->SendEvent(this, ToolMessage::leave, nullptr);
        commands.put(currentTool, item);
        break;
    case editObject: commands.put(currentTool, item); break;
    case drawLine: startLine(); break;
    case drawShape: startShape(); break;
    case drawText: startFor(item, CLSID_TextFrameCreateTool); break;
    case placePicture: startFor(item, CLSID_PlacePictureTool); break;
    case drawTable: startFor(item, CLSID_TableCreateTool); break;
    // Ends the other tools without touching currentTool, unlike defaultTool.
    case leaveTool: endOthers(); return S_OK;
    case ObjectCommands::adjustPicture: ::adjustPicture(*document); return S_OK;
    case placeImage:
        endOthers();
        // The new tool takes over the image whose handle is stored in the command, so a handle can
        // serve for one call only.
        start(Holder<IVnxTool>::take(new CPlaceBitmapTool(OwnedImage(HIMAGE(commands.data(item))))), {});
        break;
    case pickColor:
        // The picker doesn't call endOthers(), so the current tool isn't told to leave and
        // currentTool keeps its value. The part to pick from is read once, now, so it has to be
        // set before the command.
        host->SendEvent(nullptr, ToolMessage::colorPickerStarts, nullptr);
        start(Holder<IVnxTool>::take(new CEyedropperTool(uint32_t(commands.data(pickedPart)))), {});
        return S_OK;
    default: break;
    }
    return S_FALSE;
}

// The leave message goes first, so that a tool has finished its work before the second message
// concerns the selection.
void CStandardToolHost::endOthers() {
    host->SendEvent(this, ToolMessage::leave, nullptr);
    host->SendEvent(nullptr, ToolMessage::scaleSelection, nullptr);
}

void CStandardToolHost::startFor(int item, const CLSID& toolClass) {
    endOthers();
    // Written before the tool starts. If it fails, start() invokes defaultTool, which must be the
    // last to write currentTool. In the other order a cancelled dialog would leave the button of a
    // tool that isn't running.
    commands.put(currentTool, item);
    start(createTool(toolClass), {});
}

void CStandardToolHost::start(const Holder<IVnxTool>& tool, const GUID& id) {
    // Stays null if the host has no position to offer. Otherwise the tool goes right behind that
    // position.
    ToolPosition behind = nullptr;
    host->GetProviderValue(&behind);
    // An empty holder, from a class that couldn't be made, is treated like a tool that refuses to
    // start.
    if (!tool || host->StartTool(tool.get(), id, nullptr, {behind, true}, nullptr) != S_OK)
        commands.invoke(defaultTool); // the tool hasn't started, for example because the user has cancelled its dialog
}

void CStandardToolHost::startLine() {
    endOthers();
    commands.put(currentTool, drawLine);
    const auto kind = LineKind(commands.data(drawLine));
    // The check relies on the order of the kinds, with path first and freehand last. A value
    // outside them starts no tool.
    if (kind < LineKind::path || kind > LineKind::freehand) return;
    // Only freehand has a tool of its own. The other kinds share the line tool, and both tools
    // create curves.
    start(createTool(kind == LineKind::freehand ? CLSID_FreehandTool : CLSID_LineTool), CLSID_VnxCurve);
}

void CStandardToolHost::startShape() {
    endOthers();
    commands.put(currentTool, drawShape);
    ToolPosition behind = nullptr;
    host->GetProviderValue(&behind);
    const auto shape = uint32_t(commands.data(drawShape));
    // The host starts this tool itself, from the number of the shape stored in the command, so
    // start() can't be used. A result other than S_OK, even S_FALSE, leads back to defaultTool in
    // the same way.
    if (KmfCAPStartStdShapeCreateTool(host, shape, behind, true, nullptr) != S_OK) commands.invoke(defaultTool);
}
