// Base class of tools for a single text: its position on the page, the lines that enclose it, and its text engine.
#pragma once

#include "drawing/objects/text_engine.h"
#include "drawing_tools/base/object_tool.h"

// A text that doesn't belong to an object, such as that of a table's cell. Must exist longer than the tool that edits
// it. Its owner mustn't draw marks inside of its frame meanwhile.
struct LentText {
    tagTEXTPLACEMENT place; // without a path; a width or height of 0 is calculated
    // The text at the last ToolEvent::finishWork. The reference belongs to the tool, which sets this to -1 at its end.
    // Initially -1: an empty text with the style that the host's commands show.
    int32_t style = -1;
    IVnxTool* editor = nullptr; // the tool that edits the text; null if there is none
};

class CTextToolBase : public CObjectTool {
protected:
    explicit CTextToolBase(LentText* lent = nullptr) // null: edits the selected text object
        : lent(lent) {}

    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;

    virtual HRESULT PrepareFrame(); // called after a change of position, path or letters
    virtual void ReleaseFrame();
    void readStatus(); // to be called after the letters have changed
    // Draws the lines in red where the text doesn't fit. Uses inverting.
    void drawFrame(HDC dc, IVnxMapper& mapper) const;

    Holder<IVnxStyleList> styles() const;

    LentText* const lent;
    std::optional<RecordBlock> record; // the record of the text object
    tagTEXTPLACEMENT place;
    // The path of the text in document units, and its copy at the other side of the frame.
    OutlineHolder frameLine, topLine;
    Holder<IVnxTextEngine> engine; // null: there is no text to be edited
    bool isTooLong = false, isTooHigh = false;

private:
    HRESULT takeLent();
    HRESULT readPlace();
    int32_t style() const;
};
