// Edits a text on the page: caret, selection, keys, clipboard, and the style of letters.
//
// The text of a table's cell can be edited, too. Its owner provides a LentText, starts the tool in the document's host,
// and removes it at the end. Before that, it must ask the tool to store the text:
//
//     text = {.place = cell, .style = itsText};
//     host->StartTool(Holder<IVnxTool>::take(new CTextEditTool(text)).get(), {}, nullptr, place, nullptr);
//     ...
//     text.editor->OnEvent(this, ToolEvent::finishWork, nullptr);   // updates text.style; add your own reference
#pragma once

#include "drawing/document/object_records.h"
#include "drawing_tools/texts/text_picture.h"
#include "drawing_tools/texts/text_tool.h"

class CTextEditTool final : public CTextToolBase {
public:
    // The initial position of the caret. atMouse: at the pointer if the button is pressed, otherwise the last position.
    // selectsAll: the next letter replaces the text.
    enum class Caret { atStart, atEnd, atMouse, selectsAll };
    CTextEditTool(); // for the selected text object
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
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override { return press(over, at, false); }
    HRESULT OnLButtonDblClk(IVnxView& over, POINT at) override { return press(over, at, true); }
    HRESULT press(IVnxView& over, POINT at, bool isTwice);
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    void TrackPoint(POINT& current) override;
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnChar(uint32_t character) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    enum class Step { none, typing, deletion, paragraph, letters, other };
    void beginStep(Step next);
    void change(Step next, const std::function<HRESULT()>& how);
    // `result` is that of an IVnxTextEdit function. These show its effect; moved() also scrolls to the caret.
    HRESULT selected(HRESULT result);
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
    void showFromStart(); // takes a new picture of the view
    void hide();
    RECT changedPart() const; // the part of the picture that must be drawn
    void draw(const RECT& part) const;
    void finish(const RECT& part) const;
    void show(const RECT& part) const; // copies this part of the picture to the view
    void publish() const;
    void scrollToCaret() const;
    void switchClipboard(bool isOwn) const;
    void enable(int item, HRESULT test) const;
    void enableCopying() const;
    void enablePasting() const;

    Holder<IVnxTextEdit> edit; // belongs to `engine`
    std::unique_ptr<TextPicture> picture;
    ObjectFrame onPage; // the area of the text that the page shows below this picture
    Caret firstCaret;
    Step step = Step::none;  // the kind of the current undo step
    int typedLetters = 0;    // in this step
    uint32_t lastChange = 0; // a value of GetTickCount()
    int clicks = 0;          // quick ones at the same place
    uint32_t clickTime = 0;  // a value of GetMessageTime()
    POINT clickPlace;
    bool hasStarted = false;
    bool hasChanged = false;     // since store()
    bool isViewChanging = false; // the view is scrolling or zooming; the picture is taken again afterwards
};
