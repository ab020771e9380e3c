/*
 * Unpacks the outline of a curve object into the node list that CNodeTool edits, and packs it
 * again to store it as one undo step. The object is either the curve itself or one whose path is
 * edited for another tool, and then breaking is limited. The inherited OnAttach() has to run
 * first, since the rest needs `commands`.
 */
#include "drawing_tools/curves/curve_tool.h"

#include "KVect5Res_tools_ids.h"
#include "drawing/document/object_record.h"
#include "drawing/document/object_records.h"
#include "drawing/document/undo.h"
#include "drawing_tools/base/tool_server.h"

namespace {
const ServedClass served(toolServer(), CLSID_CurveTool, makeTool<CCurveTool>);
}

HRESULT CCurveTool::OnAttach(HWND mainFrame) {
    const HRESULT result = CNodeTool::OnAttach(mainFrame);
    int state = -1;
    // S_FALSE ends here, too, though it isn't a failure.
    if (result != S_OK) return result;
    if (SUCCEEDED(commands->FindState(&UIStates::document, &state)))
        commands->SetItemBits(state, ObjectCommands::joinsEnds, IVnxUIManager::enabled, true);
    if (isPath)
        selectFirstNode();
    else
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::curve));
    return S_OK;
}

HRESULT CCurveTool::readNodes() {
    std::optional<RecordBlock> record;
    const HRESULT result = readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record);
    if (FAILED(result)) return result;
    mpplMegaPack* const pack = outlineIn(*record->header());
    if (!pack) return E_FAIL;
    nodes.Load(*PackedOutline(pack).get());
    return S_OK;
}

HRESULT CCurveTool::writeNodes() {
    auto record = makeCurveRecord(*nodes.Store(), {});
    if (!record) return E_FAIL;
    // Opened only after the record could be made, and alive until the object has been changed.
    const UndoStep step(document, uint32_t(KVect5Res_ids::ChangeCurve));
    return ApplyObjectData(record->header(), true);
}

bool CCurveTool::joinsEnds() const {
    return isSwitchedOn(commands.get(), UIStates::document, ObjectCommands::joinsEnds);
}

// The path of a text or blend can only be broken at a single selected node, and only if there is no other path.
HRESULT CCurveTool::OnCommand(const InvokedItem& command) {
    const bool breaks =
        isOf(command, commands.get(), UIStates::document) && command.item == ObjectCommands::breakAtNodes;
    const bool mayBreak = !isPath || (nodes.paths.size() == 1 && nodes.CountSelected() == 1);
    // S_OK without the call of the base class drops the command, for example with two nodes
    // selected on the path of a text.
    return breaks && !mayBreak ? S_OK : CNodeTool::OnCommand(command);
}
