/*
 * Lets a star be edited in one of two ways: by its frame, through the inherited frame tool, or by
 * the nodes of one arm, through a second tool that is started ahead of it. While `nodes` is set,
 * this tool is suspended and paints nothing. Both tools write complete records, made from a
 * StarShape and a frame. Commands of the document state switch between the two ways or change the
 * arms and the sharpness.
 */
#include "drawing_tools/shapes/star_tool.h"

#include <bit>

#include "KVect5Res_shapes_ids.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/star.h"
#include "drawing/objects/object_cells.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/curves/node_tool.h"
#include "platform/classes/gdi_objects.h"

namespace ids = KVect5Res_ids;

namespace {
// Edits the first arm of a star as a curve.
class CArmTool final : public CNodeTool {
public:
    explicit CArmTool(const CObjectTool& ofStar) { editSame(ofStar); }

private:
    // Takes the frame and the star from the object's record and has the first arm computed from
    // the four corners, the rim and the number of arms. The nodes are therefore absolute, while
    // the stored rim is relative to the frame.
    HRESULT readNodes() override {
        std::optional<RecordBlock> record;
        if (const HRESULT result = readObject(*object, 0, IVnxDrawObject::withoutStyles, record); FAILED(result))
            return result;
        if (!readFrame(*record->header(), frame) || !star.read(*record->header())) return E_FAIL;
        tagFMEGAPLINE rim = star.rim.line();
        const OutlineHolder arm(Get1SegmentFromStar(&frame[0], &frame[1], &frame[2], &frame[3], &rim, star.arms));
        if (!arm) return E_FAIL;
        nodes.Load(*arm);
        return S_OK;
    }

    HRESULT OnCommand(const InvokedItem& command) override { // an arm must stay a single open path
        const bool isKept = command.item == ObjectCommands::closePaths || command.item == ObjectCommands::breakAtNodes;
        // S_OK reports the command as handled, so CNodeTool doesn't see these two. The state is
        // compared as well, because an item number alone doesn't tell whose command it is.
        return isKept && isOf(command, commands.get(), UIStates::document) ? S_OK : CNodeTool::OnCommand(command);
    }

    // Reads the nodes again afterwards, since the ends of adjacent arms are made to meet.
    HRESULT writeNodes() override {
        const OutlineHolder edited = nodes.Store();
        tagFMEGAPLINE old = star.rim.line();
        int isTurned = 0;
        if (!edited || edited->count == 0) return E_FAIL;
        const std::unique_ptr<tagFMEGAPLINE, OutlineDeleter> rim(CreateRelativeSegmentUsingModifiedAbsoluteOne(
            &frame[0], &frame[1], &frame[2], &frame[3], edited->lines, star.arms, &old, isTurned));
        if (!rim) return E_FAIL;
        star.rim = FPath(*rim);
        {
            // The step covers just the change of the object: its scope ends before the sharpness
            // is published and the nodes are read again.
            const UndoStep step(document, ids::ChangeStar);
            const HRESULT result = ApplyObjectData(star.record(frame, {}).header(), true);
            if (FAILED(result)) return result;
        }
        // The cell holds an integer, so the float travels as its bits, for example 0.5 as
        // 0x3F000000. CStarTool::OnCommand() turns them back.
        putCommandData(commands.get(), UIStates::document, ObjectCell::starSharpness,
                       std::bit_cast<int32_t>(star.sharpness()));
        // Copied so that the selection of the nodes can be carried over by index. Both sizes limit
        // the loop, since the arm that is read back may have another number of nodes.
        const CCurveNodeList before = nodes;
        const HRESULT result = readNodes();
        for (size_t i = 0; i < nodes.paths[0].nodes.size() && i < before.paths[0].nodes.size(); ++i)
            nodes.paths[0].nodes[i].isSelected = before.paths[0].nodes[i].isSelected;
        return result;
    }

    ObjectFrame frame;
    StarShape star;
};

const ServedClass served(toolServer(), CLSID_StarTool, makeTool<CStarTool>);
} // namespace

// ---- the frame ------------------------------------------------------------------------------------------------------

HRESULT CStarTool::OnAttach(HWND mainFrame) {
    const HRESULT result = CFrameTool::OnAttach(mainFrame);
    // The stored value of starMode decides how editing begins, so the nodes can appear at once.
    // Only S_OK counts here, not other success codes.
    if (result == S_OK)
        editNodes(commandData(commands.get(), UIStates::document, ObjectCommands::starMode) != 0, Marks::notShown);
    return result;
}
void CStarTool::OnDetach() { // the marks were removed already
    if (nodes) host->RemoveToolByPointer(nodes.get());
    CFrameTool::OnDetach();
}

// Puts the unchanged shape into a new frame; change() does the reverse.
HRESULT CStarTool::writeFrame(const ObjectFrame& changed) {
    auto record = star.record(changed, {});
    return writeObject(record, ids::ChangeStar);
}

void CStarTool::drawOwnHandles(HDC dc, IVnxMapper& mapper) const { // shows the frame, since the star hardly touches it
    // Polyline() doesn't close a figure, so the first corner is repeated: four corners need five
    // points.
    POINT corners[] = {frame[0], frame[1], frame[2], frame[3], frame[0]};
    mapper.TransformPoints(corners, corners, 5);
    const CPen gray = CreatePen(PS_SOLID, 0, 0xC0C0C0);
    const Selected pen(dc, gray);
    Polyline(dc, corners);
}

void CStarTool::OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    if (!nodes) CFrameTool::OnPaint(view, mapper, dc);
}

// ---- the nodes ------------------------------------------------------------------------------------------------------

void CStarTool::editNodes(bool wanted, Marks marks) {
    if (wanted == bool(nodes)) return;
    // OnPaint() depends on `nodes`, so visible marks have to be changed around the work. While the
    // tool starts there are none, and the work runs directly.
    const auto change = [&](const std::function<void()>& work) { marks == Marks::shown ? changeMarks(work) : work(); };
    if (!wanted) {
        host->RemoveToolByPointer(nodes.get());
        change([this] { nodes.reset(); });
        OnEvent(nullptr, ToolMessage::resume, nullptr);
        return;
    }
    ToolPosition own = nullptr;
    host->FindTool(this, &own);
    change([this] { nodes = Holder<IVnxTool>::take(new CArmTool(*this)); });
    OnEvent(nullptr, ToolMessage::suspend, nullptr); // input goes to the tool for the nodes
    // If the host refuses the tool, `nodes` is already set, so the nested call takes the branch
    // above: it drops the tool and resumes this one.
    if (host->StartTool(nodes.get(), category, nullptr, {own, false}, nullptr) != S_OK) editNodes(false, marks);
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CStarTool::change(const StarShape& wanted) {
    // Leaves `star` alone; readRecord() fills it from the object's record.
    auto record = wanted.record(frame, {});
    writeObject(record, ids::ChangeArms);
    return S_OK;
}

HRESULT CStarTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document)) return CFrameTool::OnCommand(command);
    // The command brings only its item, so the value is fetched from the state. followRules() puts
    // 0 or 1 into starMode before invoking it.
    const int32_t value = commandData(commands.get(), UIStates::document, command.item);
    StarShape changed = star;
    switch (command.item) {
    case ObjectCell::starArms: changed.arms = uint32_t(value); return change(changed);
    case ObjectCell::starSharpness: changed.setSharpness(std::bit_cast<float>(value)); return change(changed);
    case ObjectCommands::starMode: editNodes(value == 1); return S_OK;
    default: return CFrameTool::OnCommand(command);
    }
}
