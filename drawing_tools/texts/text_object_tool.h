// The tool for text objects. It does nothing itself, but starts another tool for the letters, the frame or the path, as
// the host's command TextCommands::mode says.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/texts/text_commands.h"

class CTextObjectTool final : public CObjectTool {
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    // Passes clicks on, so that another object can be selected.
    HRESULT Commit(IVnxMapper&, POINT, POINT) override { return S_FALSE; }
    HRESULT OnCommand(const InvokedItem& command) override;

    Holder<IVnxTool> makePart(TextMode next) const;
    HRESULT switchTo(TextMode next);
    void endPart();

    Holder<IVnxTool> part; // the tool that is currently active
    std::optional<TextMode> mode;
    OutlineHolder path; // the path of the text, in document units
};
