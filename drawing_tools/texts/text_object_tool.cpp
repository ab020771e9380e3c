#include "drawing_tools/texts/text_object_tool.h"

#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/texts/text_edit_tool.h"

namespace {
constexpr CLSID textObjectTool = {0x1BE7FFE1, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
const ServedClass served(toolServer(), textObjectTool, makeTool<CTextObjectTool>);

Holder<IVnxTool> makePart(TextMode mode) {
    switch (mode) {
    case TextMode::letters: return Holder<IVnxTool>::take(new CTextEditTool);
    default: return {};
    }
}
} // namespace

HRESULT CTextObjectTool::OnAttach(HWND mainFrame) {
    HRESULT result = CObjectTool::OnAttach(mainFrame);
    if (result == S_OK)
        result = switchTo(TextMode(commandData(commands.get(), UIStates::document, TextCommands::mode)));
    if (result == S_OK)
        putCommandData(commands.get(), UIStates::document, ObjectCommands::editObject, intptr_t(EditMode::text));
    return result;
}

void CTextObjectTool::OnDetach() {
    endPart();
    CObjectTool::OnDetach();
}

void CTextObjectTool::endPart() {
    if (const auto old = std::exchange(part, {})) host->RemoveToolByPointer(old.get());
}

HRESULT CTextObjectTool::switchTo(TextMode next) {
    if (part && mode == next) return S_OK;
    endPart();
    mode = next;
    const Holder<IVnxTool> made = makePart(next);
    if (!made) return S_OK;
    ToolPlace place{.after = true};
    host->GetProviderValue(&place.position);
    const HRESULT result = host->StartTool(made.get(), {}, nullptr, place, nullptr);
    if (result == S_OK) part = made;
    return result;
}

HRESULT CTextObjectTool::OnCommand(const InvokedItem& command) {
    if (!isOf(command, commands.get(), UIStates::document) || command.item != TextCommands::mode)
        return CObjectTool::OnCommand(command);
    return switchTo(TextMode(commandData(commands.get(), UIStates::document, TextCommands::mode)));
}
