/*
 * Keeps one subordinate tool running for the selected text and replaces it when the mode command
 * changes. Attaching reads the path, starts the tool for the current mode and then announces text
 * editing to the host. switchTo() ends the old tool before it makes and starts the next one, and
 * detaching ends the last. The path is kept here so that it can be painted in path mode.
 */
#include "drawing_tools/texts/text_object_tool.h"

#include "common/drawing/selection.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/conversions.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/tool_messages.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/curves/curve_tool.h"
#include "drawing_tools/texts/text_edit_tool.h"
#include "drawing_tools/texts/text_frame_tool.h"

namespace {
constexpr CLSID textObjectTool = {0x1BE7FFE1, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
const ServedClass served(toolServer(), textObjectTool, makeTool<CTextObjectTool>);
} // namespace

// Makes the tool without starting it; switchTo() does that. A mode without a tool gives an empty
// holder.
Holder<IVnxTool> CTextObjectTool::makePart(TextMode next) const {
    switch (next) {
    case TextMode::letters: return Holder<IVnxTool>::take(new CTextEditTool);
    case TextMode::frame: return Holder<IVnxTool>::take(new CTextFrameHandlesTool);
    case TextMode::path: {
        const auto curve = Holder<IVnxTool>::take(new CCurveTool(CCurveTool::Curve::pathOfObject));
        EditedObject named{.document = document};
        const auto selected = selection();
        selected->GetObjectDataAt(selected->GetFirstPosition(), &named.object);
        // The curve tool is told which object to edit before it is started: the first one in the
        // selection.
        curve->OnEvent(nullptr, ToolMessage::editObject, &named);
        return curve;
    }
    default: return {};
    }
}

HRESULT CTextObjectTool::ReloadObject(bool redraw) {
    std::optional<RecordBlock> record;
    const auto read = [&] {
        // Cleared first, so that an object without a readable path leaves no old outline behind
        // and the result is E_FAIL.
        path.reset();
        if (readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record) == S_OK)
            path.reset(CopyMegaPPLine(PackedOutline(outlineIn(*record->header()))));
    };
    // OnPaint draws from `path`, so with marks on the screen it is replaced inside changeMarks.
    redraw ? changeMarks(read) : read();
    return path ? S_OK : E_FAIL;
}

// The other tool only draws the nodes; this adds the path between them.
void CTextObjectTool::OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) {
    if (mode == TextMode::path && path && isOnPage(view)) DrawOutline(dc, mapper, *path);
}

HRESULT CTextObjectTool::OnAttach(HWND mainFrame) {
    HRESULT result = CObjectTool::OnAttach(mainFrame);
    if (result == S_OK) result = ReloadObject(false);
    if (result == S_OK)
        result = switchTo(TextMode(commandData(commands.get(), UIStates::document, TextCommands::mode)));
    if (result == S_OK)
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::text));
    return result;
}

void CTextObjectTool::OnDetach() {
    // Comes before the base class detaches, because removing the part still needs `host`.
    endPart();
    CObjectTool::OnDetach();
}

void CTextObjectTool::endPart() {
    // The member is emptied before the host removes the tool, so a nested call finds nothing to
    // remove.
    if (const auto old = std::exchange(part, {})) host->RemoveToolByPointer(old.get());
}

HRESULT CTextObjectTool::switchTo(TextMode next) {
    // Requires a running part: if the last start failed, the same mode can be tried again.
    if (part && mode == next) return S_OK;
    endPart();
    mode = next;
    const Holder<IVnxTool> made = makePart(next);
    // A mode without a tool is a success with no part running.
    if (!made) return S_OK;
    ToolPlace place{.after = true};
    host->GetProviderValue(&place.position);
    const HRESULT result = host->StartTool(made.get(), {}, nullptr, place, nullptr);
    // Stored after a successful start, so endPart() does not remove a tool that the host did not
    // start.
    if (result == S_OK) part = made;
    return result;
}

HRESULT CTextObjectTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document) || command.item != TextCommands::mode)
        return CObjectTool::OnCommand(command);
    HRESULT result = S_OK;
    // The outline is painted in path mode only, so the switch itself changes the marks.
    changeMarks(
        [&] { result = switchTo(TextMode(commandData(commands.get(), UIStates::document, TextCommands::mode))); });
    return result;
}
