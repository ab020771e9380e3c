/*
 * Lays a bordered window with an edit control over a table cell and keeps both fitted to the text.
 * Show() and SetLook() store the look and lead to fit(), which also runs on each EN_CHANGE notice,
 * so that typing resizes the field. Messages for the control pass through Field::WindowProc()
 * first, where the callbacks of the owner may take a key, refuse letters or handle a paste without
 * text. The rest goes on to the standard control.
 */
#include "v3_engine/editing/cell_field.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/controls/text_clipboard.h"
#include "platform/windows/theme.h"

namespace {
constexpr int fieldId = 1;
constexpr int border = 1; // drawn over the lines around the cell
} // namespace

// WS_CLIPCHILDREN keeps the view from drawing over the field.
V3CellField::V3CellField(HWND view, TakeKey takeKey, CanKeep canKeep, PasteOther pasteOther)
    : view(view)
    , viewStyle(SetWindowLong(view, GWL_STYLE, GetWindowLong(view, GWL_STYLE) | intptr_t(WS_CLIPCHILDREN)))
    , takeKey(std::move(takeKey))
    , canKeep(std::move(canKeep))
    , pasteOther(std::move(pasteOther)) {
    Create(view, 0, {}, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS);
    field.Create(*this, fieldId, {}, WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL);
}
V3CellField::~V3CellField() {
    // If the view is destroyed first, there is neither a style to restore nor a window to take the
    // focus.
    if (!IsWindow(view)) return;
    Hide();
    // viewStyle is what SetWindowLong() returned, the style before the constructor's change, so a
    // view that already clipped its children keeps doing so.
    if (!(viewStyle & WS_CLIPCHILDREN))
        SetWindowLong(view, GWL_STYLE, GetWindowLong(view, GWL_STYLE) & ~intptr_t(WS_CLIPCHILDREN));
}

const MessageMap& V3CellField::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&V3CellField::OnPaint),
        on<WM_LBUTTONDOWN>(&V3CellField::OnLButtonDown),
        on<WM_CTLCOLOREDIT>(&V3CellField::OnColor),
        notice(EN_CHANGE, fieldId, &V3CellField::fit),
    };
    return map;
}

void V3CellField::Show(const Look& to, const std::string& text) {
    // The look comes before the text, so that the text is measured with the new font and margins.
    SetLook(to);
    SetWindowText(field, text);
    field.SetSel(int(text.size()), int(text.size()));
    // Below toolbars or rulers that the view's window may contain.
    SetWindowPos(*this, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
    SetFocus(field);
}

void V3CellField::SetLook(const Look& to) {
    look = to;
    CFont next = CreateFontIndirect(look.font);
    SendMessage(field, WM_SETFONT, WPARAM(HFONT(next)));
    // The old font stays in next until the function ends, when the control already uses the new
    // one.
    std::swap(font, next);
    ground = CreateSolidBrush(look.ground);
    SendMessage(field, EM_SETMARGINS, 0, MAKELPARAM(look.margin, look.margin));
    fit();
}

void V3CellField::Hide() {
    // Asked before hiding, which may move the focus. If another window has the focus, it keeps it.
    const bool hadFocus = GetFocus() == field;
    ShowWindow(*this, SW_HIDE);
    if (hadFocus) SetFocus(view);
}

std::string V3CellField::GetSelectedText() const {
    const CEdit::Selection chosen = field.GetSel();
    return GetText().substr(size_t(chosen.start), size_t(chosen.end - chosen.start));
}

void V3CellField::Append(const std::string& text) {
    // The length before the insertion is where the added text starts: "cd" appended to "ab"
    // selects 2 to 4.
    const int end = int(GetText().size());
    field.SetSel(end, end);
    field.ReplaceSel(text, true);
    field.SetSel(end, int(GetText().size()));
}

void V3CellField::fit() {
    SIZE text;
    {
        const CClientDC dc(*this);
        const Selected letters(dc, font);
        GetTextExtentPoint(dc, GetText() + "X", &text); // with room for one more letter
    }
    // Takes the first of look.ends with enough room, so they must ascend; if none has enough, the
    // last one. For a cell at 10, a text 50 wide and a margin of 2, needed is 64, and ends of 40,
    // 80 and 120 give 80. The field never becomes narrower than the cell.
    const RECT& cell = look.cell;
    const LONG needed = cell.left + text.cx + 2 * look.margin;
    const auto end = std::ranges::find_if(look.ends, [&](LONG at) { return at >= needed; });
    const LONG right = std::max(end != look.ends.end() ? *end
                                : look.ends.empty()    ? needed
                                                       : look.ends.back(),
                                cell.right);
    // A cell that is too low for its text gets a higher field instead of cut letters.
    const LONG inner = std::max(cell.height() - 2 * look.margin, text.cy);
    SetWindowPos(*this, nullptr, cell.left - border, cell.top - border, right - cell.left + 2 * border + 1,
                 inner + 2 * look.margin + 2 * border + 1, SWP_NOZORDER | SWP_NOACTIVATE);
    const RECT client = GetClientRect(*this);
    // Shares out the free height: with inner 30, a text 20 high and roomAbove 0.5, 5 pixels are
    // above the text.
    const int top = border + look.margin + int((inner - text.cy) * look.roomAbove);
    MoveWindow(field, border, top, client.right - 2 * border, text.cy, true);
    InvalidateRect(*this); // including its old border
}

void V3CellField::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillRect(dc, client, ground);
    FrameRect(dc, client, GetSysColorBrush(COLOR_HIGHLIGHT));
}

HBRUSH V3CellField::OnColor(HDC dc) {
    SetTextColor(dc, look.color);
    return ground;
}

// ---- letters --------------------------------------------------------------------------------------------------------

bool V3CellField::Field::isRefused(const std::string& more) const {
    // Checks the text as it would be afterwards, with the selection replaced: typing "x" over the
    // "2" of "120" asks about "1x0".
    const Selection replaced = GetSel();
    std::string text = owner.GetText();
    text.replace(size_t(replaced.start), size_t(replaced.end - replaced.start), more);
    if (owner.canKeep(text)) return false;
    MessageBeep();
    return true;
}

LRESULT V3CellField::Field::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYDOWN) {
        const TakeKey take = owner.takeKey; // a copy, since the call may destroy the field
        if (take(wParam)) return 0;
    }
    // Backspace and other control codes are below the space and aren't checked, so text can still
    // be deleted.
    if (message == WM_CHAR && wParam >= ' ') {
        std::string letter;
        appendCodePoint(letter, char32_t(wParam));
        if (isRefused(letter)) return 0;
    }
    if (message == WM_PASTE) {
        const std::string text = clipboardText();
        if (text.empty()) return owner.pasteOther(), 0;
        if (isRefused(text)) return 0;
    }
    return CEdit::WindowProc(message, wParam, lParam);
}
