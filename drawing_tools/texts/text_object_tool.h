// The tool of text objects. By itself it does nothing: as the host's command says, another tool beside it works on the
// letters, the frame or the path.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/texts/text_commands.h"

class CTextObjectTool final : public CObjectTool {
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    HRESULT Commit(IVnxMapper&, POINT, POINT) override { return S_FALSE; } // whoever chooses objects may look there
    HRESULT OnCommand(const InvokedItem& command) override;

    Holder<IVnxTool> makePart(TextMode next) const;
    HRESULT switchTo(TextMode next);
    void endPart();

    Holder<IVnxTool> part; // what works now
    std::optional<TextMode> mode;
    OutlineHolder path; // of the text, in the document
};
