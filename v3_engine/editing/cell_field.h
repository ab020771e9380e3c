// A field over a cell of a table, in which its text is changed. It lies in a view's window, shows letters as the cell
// does, and grows to the right with them.
#pragma once

#include <functional>

#include "platform/classes/basic_controls.h"
#include "platform/graphics/text.h"

class V3CellField final : public CWnd {
public:
    // Asked before the field takes a key; true: it was meant for others.
    using TakeKey = std::function<bool(WPARAM key)>;
    // Letters that would make it a text that the cell can't keep are refused.
    using CanKeep = std::function<bool(const std::string& text)>;
    // For what a clipboard has in place of a text.
    using PasteOther = std::function<void()>;
    V3CellField(HWND view, TakeKey takeKey, CanKeep canKeep, PasteOther pasteOther); // hidden
    ~V3CellField() override;

    struct Look {
        RECT cell;              // pixels of the view
        std::vector<LONG> ends; // where the field may end: with the cell, or with one behind it
        LOGFONT font;
        COLORREF color = 0, ground = 0xFFFFFF;
        int margin = 0;       // around the text
        double roomAbove = 0; // the text: which part of the room that it leaves
    };
    void Show(const Look& look, const std::string& text); // with the caret behind it
    void SetLook(const Look& look);
    void Hide();

    std::string GetText() const { return GetWindowText(field); }
    std::string GetSelectedText() const;
    void SelectAll() { field.SelectAll(); }
    void Append(const std::string& text); // and selects it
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
    const intptr_t viewStyle; // before there was a field
    const TakeKey takeKey;
    const CanKeep canKeep;
    const PasteOther pasteOther;
    Look look;
    CFont font;
    CBrush ground;
    Field field{*this};
};
