// An edit field over a cell of a table, for changing its text. It is a child of the view's window, shows the letters as
// the cell does, and grows to the right when the text needs more room.
#pragma once

#include <functional>

#include "platform/classes/basic_controls.h"
#include "platform/graphics/text.h"

class V3CellField final : public CWnd {
public:
    // Called before the field handles a key. True: the key was handled, and the field ignores it.
    using TakeKey = std::function<bool(WPARAM key)>;
    // Returns whether the cell can store a text. Letters that would make it impossible are refused.
    using CanKeep = std::function<bool(const std::string& text)>;
    // Called for a paste command when the clipboard has no text.
    using PasteOther = std::function<void()>;
    V3CellField(HWND view, TakeKey takeKey, CanKeep canKeep, PasteOther pasteOther); // hidden until Show() is called
    ~V3CellField() override;

    struct Look {
        RECT cell; // in pixels of the view
        // Possible right edges of the field: that of the cell, and those of the cells to its right.
        std::vector<LONG> ends;
        LOGFONT font;
        COLORREF color = 0, ground = 0xFFFFFF;
        int margin = 0;       // space around the text
        double roomAbove = 0; // the part of the free height that is above the text
    };
    void Show(const Look& look, const std::string& text); // with the caret behind the text
    void SetLook(const Look& look);
    void Hide();

    std::string GetText() const { return GetWindowText(field); }
    std::string GetSelectedText() const;
    void SelectAll() { field.SelectAll(); }
    void Append(const std::string& text); // and selects the added text
    void RemoveSelected() { field.ReplaceSel("", true); }
    void Type(char32_t letter) { SendMessage(field, WM_CHAR, letter); }

private:
    class Field final : public CEdit {
    public:
        explicit Field(V3CellField& owner)
            : owner(owner) {}

    private:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
        bool isRefused(const std::string& more) const;
        V3CellField& owner;
    };
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    HBRUSH OnColor(HDC dc);
    void OnLButtonDown() { SetFocus(field); }
    void fit();

    const HWND view;
    const intptr_t viewStyle; // window style of the view before the field was created
    const TakeKey takeKey;
    const CanKeep canKeep;
    const PasteOther pasteOther;
    Look look;
    CFont font;
    CBrush ground;
    Field field{*this};
};
