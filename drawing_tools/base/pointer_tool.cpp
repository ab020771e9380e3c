/*
 * Decides, on top of CDragTool's dragging, when a tool ends itself. The flags choose the events
 * after which leave() has the host remove it. On detach, the default tool takes over unless
 * another mode has become current.
 */
#include "drawing_tools/base/pointer_tool.h"

#include "drawing/plugins/tool_input.h"
#include "drawing_tools/base/tool_commands.h"

HRESULT CPointerTool::OnLButtonDown(IVnxView& view, POINT at) {
    const HRESULT result = CDragTool::OnLButtonDown(view, at);
    if (!isDragging() && !wasRefused && isForOneDrag) leave();
    return result;
}

HRESULT CPointerTool::OnDragEnded(IVnxView&, POINT, HRESULT result) {
    if (std::exchange(staysOnce, false)) return result;
    Holder<IVnxUIManager> commands;
    // Fetched before leave(), since detaching clears `document`.
    if (editsAfterwards && document) document->GetUIManager(commands.out());
    if (isForOneDrag) leave();
    invokeCommand(commands.get(), UIStates::document, ObjectCommands::editObject);
    return result;
}

HRESULT CPointerTool::OnKey(uint32_t key) {
    if (key != escapeKey || isDragging()) return CDragTool::OnKey(key);
    OnCancel();
    if (!isForOneDrag) return S_FALSE;
    leave();
    return S_OK;
}

void CPointerTool::OnRemoveRequest() {
    // Cancelling comes first: the base may end the tool, which clears its document and host.
    isDragging() ? CancelTrack() : OnCancel();
    CDragTool::OnRemoveRequest();
}

void CPointerTool::OnDetach() {
    Holder<IVnxUIManager> commands;
    if (ownMode < 0 || FAILED(document->GetUIManager(commands.out()))) return;
    if (commandData(commands.get(), UIStates::document, ObjectCommands::currentTool) == ownMode)
        invokeCommand(commands.get(), UIStates::document, ObjectCommands::defaultTool);
}
