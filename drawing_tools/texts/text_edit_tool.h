// Writes in a text where it stands: caret, selection, keys, clipboard and the looks of letters.
//
// The cell of a table is edited like this. Its owner keeps the LentText, starts the tool in the document's host, and
// removes it at the end; before that it asks for what was typed:
//
//     text = {.place = cell, .style = itsText};
//     host->StartTool(Holder<IVnxTool>::take(new CTextEditTool(text)).get(), {}, nullptr, place, nullptr);
//     ...
//     text.editor->OnEvent(this, ToolEvent::finishWork, nullptr);   // text.style is up to date; take a use of your own
#pragma once

#include "drawing/document/object_records.h"
#include "drawing_tools/texts/text_picture.h"
#include "drawing_tools/texts/text_tool.h"

class CTextEditTool final : public CTextToolBase {
public:
    // At the mouse while it is pressed, else where somebody wrote last. With all selected the next letter replaces it.
    enum class Caret { atStart, atEnd, atMouse, selectsAll };
    CTextEditTool(); // for the selected text
    explicit CTextEditTool(LentText& text, Caret caret = Caret::atStart);

private:
    HRESULT ReloadObject(bool redraw) override;
    HRESULT PrepareFrame() override;
    void ReleaseFrame() override;
    void OnViewActivated(IVnxView& view) override;
    void OnViewDeactivated(IVnxView& view) override;
    void OnViewCreated(IVnxView&) override { hasStarted = true; }
    void OnViewAdded(IVnxView& view) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    void OnDocumentNotify() override { store(); }
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;

    HRESULT OnSetCursor(IVnxView& view) override;
    HRESULT OnLButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnLButtonDblClk(IVnxView& view, POINT at) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    void TrackPoint(POINT& current) override;
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnChar(uint32_t character) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    enum class Step { none, typing, deletion, paragraph, letters, other };
    void beginStep(Step next);
    void change(Step next, const std::function<HRESULT()>& how);
    HRESULT selected(HRESULT result); // shows what came of it, as the next one, which follows the caret
    HRESULT moved(HRESULT result);
    void showChange();
    HRESULT format(int item);
    HRESULT runInView(int item);
    HRESULT store();
    std::string written() const;
    void rememberCaret() const;
    bool restoreCaret();

    void begin();
    POINT inFrame(POINT point) const;
    ObjectFrame paper() const;
    RECT neededArea() const; // in pixels of the view
    void placeCaret();
    void showFromStart(); // anew, with whatever the view shows by now
    void hide();
    RECT changedPart() const; // of the picture
    void draw(const RECT& part) const;
    void finish(const RECT& part) const;
    void show(const RECT& part) const; // what was drawn there
    void publish() const;
    void scrollToCaret() const;
    void switchClipboard(bool isOwn) const;
    void enable(int item, HRESULT test) const;
    void enableCopying() const;
    void enablePasting() const;

    Holder<IVnxTextEdit> edit; // with the engine
    std::unique_ptr<TextPicture> picture;
    ObjectFrame onPage; // around the frame and the letters that the page shows under this text
    Caret firstCaret;
    Step step = Step::none;  // that goes on
    uint32_t lastChange = 0; // GetTickCount()
    bool hasStarted = false;
    bool hasChanged = false;     // since it was stored
    bool isViewChanging = false; // its picture goes, and comes back with the next notice
};
