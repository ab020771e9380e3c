// What tools for a single text share: its place on the page, the lines between which it stands, and its text engine.
#pragma once

#include "drawing/objects/text_engine.h"
#include "drawing_tools/base/object_tool.h"

// A text that belongs to somebody else than an object, such as that of a table's cell. It outlives the tool that edits
// it, and shows no marks inside of its frame meanwhile.
struct LentText {
    tagTEXTPLACEMENT place; // without a path; width and height may be 0
    // The text as it was last stored: ToolEvent::finishWork brings it up to date. Its one use belongs to the tool,
    // which leaves -1 behind. -1 at the beginning: an empty text, as the host's commands are set.
    int32_t style = -1;
    IVnxTool* editor = nullptr; // while there is one
};

class CTextToolBase : public CObjectTool {
protected:
    explicit CTextToolBase(LentText* lent = nullptr) // null: the selected object's
        : lent(lent) {}

    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;

    virtual HRESULT PrepareFrame(); // after its place, its path or its letters changed
    virtual void ReleaseFrame();
    void readStatus(); // of the engine, after its letters changed
    // Red where the text doesn't fit. Inverts.
    void drawFrame(HDC dc, IVnxMapper& mapper) const;

    Holder<IVnxStyleList> styles() const;

    LentText* const lent;
    std::optional<RecordBlock> record; // of the object
    tagTEXTPLACEMENT place;
    OutlineHolder frameLine, topLine; // the text's path in the document, and the same above the frame's other side
    Holder<IVnxTextEngine> engine;    // null: there is nothing to be edited
    bool isTooLong = false, isTooHigh = false;

private:
    HRESULT takeLent();
    HRESULT readPlace();
    int32_t style() const;
};
