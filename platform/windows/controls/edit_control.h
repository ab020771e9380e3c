// The window of an edit field: it paints the EditText and handles keys and the pointer.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/edit_lines.h"
#include "platform/windows/controls/edit_text.h"
#include "platform/windows/controls/scroller.h"

class Edit : public Control {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // ---- edit.cpp: messages and input ----
    void created(const CREATESTRUCT& create) override;
    void focusChanged(bool got) override;
    void pressed(POINT point, unsigned keys, bool twice) override;
    void moved(POINT point, unsigned keys) override;
    void released(POINT point, unsigned keys) override;
    void captureLost() override { selecting = false; }
    bool keyDown(int key) override;
    bool keyUp(int key) override;
    bool character(char32_t character) override;
    UINT dialogCode(const MSG* message) const override;
    LRESULT editMessage(UINT message, WPARAM wParam, LPARAM lParam, bool& known);
    LRESULT lineMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT copyText(size_t size, char* out) const;
    size_t previousPlace(size_t position) const; // where a caret can stand
    size_t nextPlace(size_t position) const;
    bool moveCaret(int key, bool control, bool extend);
    bool shortcut(int key);
    void paste();
    void cut();
    void contextMenu(POINT screen);
    void setText(std::string_view text);
    void changed(EditText::Outcome outcome);
    void setCaret(size_t position, bool extend);
    // Who clicks a number wants to type another one in its place, so the first click since the field has got the focus
    // selects all of it. The second one places the caret. Fields of combo boxes also hold names and sentences, which
    // are changed rather than replaced.
    bool isReplaced() const;
    void takeKeys(); // begins a click
    void selectNumber();
    bool readOnly() const { return hasStyle(ES_READONLY); }
    bool multiLine() const { return hasStyle(ES_MULTILINE); }

    // ---- edit_view.cpp: layout, scrolling, painting ----
    void resized() override;
    void fontChanged() override { resized(); }
    void paint(HDC dc, const RECT& area) override;
    void timer(uintptr_t id) override;
    void layOut();
    void updateScrollers();
    void scrolled(bool down, bool sideways); // repaints and notifies the parent if one of them is true
    void scrollToCaret();
    RECT textArea() const;
    int lineLeft(size_t line) const; // in client coordinates, after scrolling
    int lineTop(size_t line) const;
    POINT pointOf(size_t position) const;
    size_t positionAt(POINT point) const;
    RECT caretRect() const;
    void restartCaret();
    void paintFrame(HDC dc, const RECT& area, HBRUSH ground) const;
    void paintLine(HDC dc, size_t line, COLORREF color) const;
    // Single-line fields draw their own rounded frame; others have the thin frame of their window.
    bool framed() const {
        return !multiLine() && (hasStyle(WS_BORDER) || GetWindowLong(window, GWL_EXSTYLE) & WS_EX_CLIENTEDGE);
    }
    bool drawsOwnFrame() const override { return framed(); }
    void paintUnfinished(HDC dc, COLORREF color) const;
    LookState fieldState() const;

    EditText content;
    EditLines lines;
    std::string unfinished; // an input method is composing it; not part of the content
    HWND partner = nullptr; // the arrows of a number field, see EM_SETPARTNER
    bool joined = false;    // the partner lies inside of the same frame, at the right
    char32_t passwordCharacter = 0;
    int leftMargin = -1, rightMargin = -1;   // -1: the default
    Scroller down{SB_VERT}, across{SB_HORZ}; // in lines and in pixels
    int wishedX = -1;                        // the column that the caret returns to when it moves up and down
    bool keepsEnter = false; // a character was refused, so the user sees the number before Enter accepts the dialog
    bool caretOn = false, modified = false, refused = false, selecting = false;
    bool isFirstClick = false; // no click has ended since the field has got the focus
    int pressedX = 0;
    uint32_t wordTime = 0; // when a double click has selected a word
};
