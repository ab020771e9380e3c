/*
 * Implements the text field on top of content, which holds the text, selection, limit and undo
 * steps, and lines, which holds the layout. An edit by key or message changes content first and
 * then passes through changed(), which lays the text out again, moves the selection to valid
 * borders, scrolls and tells the parent. Clicks and caret keys use lines to turn points into
 * positions, so the layout has to be renewed before it is asked again. An optional partner window
 * gets keys that the field leaves to it. A notice may destroy the window, hence the checks of
 * alive().
 */
#include "platform/windows/controls/edit.h"

#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/edit_control.h"
#include "platform/windows/controls/text_clipboard.h"

namespace {
constexpr char32_t bullet = 0x2022;
bool held(int key) { return GetKeyState(key) < 0; }
} // namespace

// content gets its rules before the first text. That text doesn't pass through changed(), so no
// EN_CHANGE is sent for it, and layOut() has to be called here.
void Edit::created(const CREATESTRUCT& create) {
    content.multiLine = multiLine();
    content.digitsOnly = hasStyle(ES_NUMBER);
    content.upper = hasStyle(ES_UPPERCASE);
    content.lower = hasStyle(ES_LOWERCASE);
    if (hasStyle(ES_PASSWORD)) passwordCharacter = bullet;
    down.attach(window);
    across.attach(window);
    content.setText(create.lpszName);
    layOut();
}

LRESULT Edit::message(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        setText(*reinterpret_cast<const std::string_view*>(lParam));
        modified = false;
        changed({true, false});
        return true;
    case WM_GETTEXT: return copyText(wParam, reinterpret_cast<char*>(lParam));
    case WM_GETTEXTLENGTH: return LRESULT(content.text.size());
    case WM_CONTEXTMENU: contextMenu({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}); return 0;
    case WM_SYSKEYDOWN:
        if (partner) return SendMessage(partner, message, wParam, lParam);
        break;
    case WM_COMPOSING:
        unfinished = *reinterpret_cast<const std::string*>(lParam);
        repaint();
        return 0;
    case WM_CARETPLACE: *reinterpret_cast<RECT*>(lParam) = caretRect(); return true;
    case WM_CUT: cut(); return 0;
    case WM_COPY:
        if (content.hasSelection() && !passwordCharacter) setClipboardText(std::string(content.selected()));
        return 0;
    case WM_PASTE: paste(); return 0;
    case WM_CLEAR:
        if (!readOnly()) changed(content.replaceSelection({}));
        return 0;
    case WM_VSCROLL: scrolled(down.message(wParam), false); return 0;
    case WM_HSCROLL: scrolled(false, across.message(wParam, lines.lineHeight())); return 0;
    case WM_MOUSEWHEEL:
        if (!multiLine()) break;
        scrolled(down.wheel(wParam), false);
        return 0;
    }
    bool known = true;
    LRESULT result = editMessage(message, wParam, lParam, known);
    return known ? result : Control::message(message, wParam, lParam);
}

// size counts the terminating zero: with 5 and the text Hello, Hell is copied and 4 returned.
// Without a buffer or with size 0 nothing is written, not even the zero.
LRESULT Edit::copyText(size_t size, char* out) const {
    if (!out || size == 0) return 0;
    std::string_view part = cutText(content.text, size - 1);
    part.copy(out, part.size());
    out[part.size()] = 0;
    return LRESULT(part.size());
}

LRESULT Edit::editMessage(UINT message, WPARAM wParam, LPARAM lParam, bool& known) {
    switch (message) {
    case EM_GETSEL:
        if (wParam) *reinterpret_cast<int*>(wParam) = int(content.start());
        if (lParam) *reinterpret_cast<int*>(lParam) = int(content.end());
        return MAKELPARAM(int(content.start()), int(content.end()));
    case EM_SETSEL: {
        // A negative start leaves an empty selection at the caret, and a negative end means the
        // end of the text. So 0 and -1 select everything without scrolling, while 3 and 5 scroll
        // to the caret.
        auto from = int(wParam), to = int(lParam);
        if (from < 0) from = to = int(content.caret);
        content.select(size_t(from), to < 0 ? content.text.size() : size_t(to));
        // A field that gets the keys is selected from its start, and should go on showing the same part of its text.
        if (from > 0 || to == 0) scrollToCaret();
        repaint();
        return 0;
    }
    case EM_SCROLLCARET: scrollToCaret(); return true;
    case EM_GETMODIFY: return modified;
    case EM_SETMODIFY: modified = wParam; return 0;
    case EM_REPLACESEL:
        changed(content.replaceSelection(lParam ? reinterpret_cast<const char*>(lParam) : "",
                                         wParam ? EditText::Undoable::Yes : EditText::Undoable::No));
        return 0;
    case EM_LIMITTEXT: content.limit = wParam; return 0;
    case EM_GETLIMITTEXT: return LRESULT(content.limit);
    case EM_CANUNDO: return content.canUndo();
    case EM_EMPTYUNDOBUFFER: content.forgetSteps(); return 0;
    case WM_UNDO:
    case EM_UNDO: {
        bool undone = !readOnly() && content.undo();
        if (undone) changed({true, false});
        return undone;
    }
    case EM_SETPASSWORDCHAR:
        passwordCharacter = char32_t(wParam);
        layOut();
        return 0;
    case EM_SETREADONLY:
        SetWindowLong(window, GWL_STYLE, intptr_t(wParam ? style() | ES_READONLY : style() & ~DWORD(ES_READONLY)));
        repaint();
        return true;
    case EM_SETMARGINS:
        leftMargin = LOWORD(uintptr_t(lParam));
        rightMargin = HIWORD(uintptr_t(lParam));
        layOut();
        return 0;
    case EM_GETMARGINS: return MAKELPARAM(std::max(leftMargin, 0), std::max(rightMargin, 0));
    case EM_SETERROR:
        refused = wParam;
        repaint();
        return 0;
    case EM_SETPARTNER:
        partner = HWND(wParam);
        joined = partner && lParam;
        layOut();
        return 0;
    }
    // Tested after the switch, because messages handled there, such as EM_LIMITTEXT, have numbers
    // inside this range. Those that lineMessage() doesn't know get 0 and don't reach the base
    // class.
    if (message >= EM_SCROLL && message <= EM_CHARFROMPOS) return lineMessage(message, wParam, lParam);
    known = false;
    return 0;
}

LRESULT Edit::lineMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto& all = lines.all();
    size_t line = std::min(size_t(wParam), all.size() - 1), position = std::min(size_t(wParam), content.text.size());
    switch (message) {
    case EM_SCROLL: scrolled(down.message(wParam), false); return 0;
    case EM_LINESCROLL: scrolled(down.scrollTo(down.position() + int(lParam)), false); return multiLine();
    case EM_GETLINECOUNT: return LRESULT(all.size());
    case EM_LINEINDEX:
        if (int(wParam) < 0) return LRESULT(all[lines.lineOf(content.caret)].start);
        return size_t(wParam) < all.size() ? LRESULT(all[line].start) : -1;
    case EM_LINELENGTH: {
        const EditLines::Line& found = all[lines.lineOf(int(wParam) < 0 ? content.caret : position)];
        return LRESULT(found.end - found.start);
    }
    case EM_GETLINE:
        *reinterpret_cast<std::string*>(lParam) =
            size_t(wParam) < all.size() ? content.text.substr(all[line].start, all[line].end - all[line].start) : "";
        return LRESULT(reinterpret_cast<std::string*>(lParam)->size());
    case EM_LINEFROMCHAR: return LRESULT(lines.lineOf(int(wParam) < 0 ? content.start() : position));
    case EM_GETFIRSTVISIBLELINE: return down.position();
    case EM_POSFROMCHAR: {
        POINT point = pointOf(position);
        return MAKELPARAM(point.x, point.y);
    }
    case EM_CHARFROMPOS: return LRESULT(positionAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}));
    }
    return 0;
}

// ---- changes ----------------------------------------------------------------------------------------------------

// Arrows and limits rewrite a number while the user types, so its selection stays.
void Edit::setText(std::string_view text) {
    // Has to be asked before the text is replaced. If 59 was selected as a whole and becomes 100,
    // all three digits are selected afterwards; a partial selection gets its old positions back.
    // isReplaced() below already judges the new text.
    const bool isAll = content.hasSelection() && content.selected() == content.text;
    const size_t anchor = content.anchor, caret = content.caret;
    content.setText(text);
    if (!multiLine() && text.starts_with('/')) content.select(text.size(), text.size()); // paths differ at their end
    if (isReplaced()) content.select(isAll ? 0 : anchor, isAll ? text.size() : caret);
}

// EN_MAXTEXT is sent even if nothing was inserted. The layout comes next, since border() depends
// on it. modified isn't set here, because changes made by code pass through too; cut(), paste(),
// keyDown() and character() set it before the call, so handlers of the notices see the new value.
void Edit::changed(EditText::Outcome outcome) {
    if (outcome.cutOff) notify(EN_MAXTEXT);
    if (!outcome.changed || !alive()) return;
    layOut();
    // Typing or deleting may have joined letters around the caret, so the selection is moved to a valid border.
    content.select(lines.border(content.anchor, EditLines::Side::Behind),
                   lines.border(content.caret, EditLines::Side::Behind));
    scrollToCaret();
    notify(EN_UPDATE);
    if (!alive()) return;
    repaint();
    notify(EN_CHANGE);
}

void Edit::cut() {
    if (readOnly() || passwordCharacter || !content.hasSelection()) return;
    setClipboardText(std::string(content.selected()));
    modified = true;
    changed(content.replaceSelection({}));
}

void Edit::paste() {
    if (readOnly()) return;
    const std::string text = clipboardText();
    // After a refused text, Enter stays with the field until it is released or the focus changes:
    // dialogCode() asks for the key, and character() selects the whole text. An earlier refusal
    // isn't undone by a text that is accepted.
    keepsEnter |= content.refuses(text);
    EditText::Outcome outcome = content.replaceSelection(text, EditText::Undoable::Yes, EditText::Typed::Yes);
    modified |= outcome.changed;
    changed(outcome);
}

// ---- the pointer ------------------------------------------------------------------------------------------------

void Edit::setCaret(size_t position, bool extend) {
    content.select(extend ? content.anchor : position, position);
    scrollToCaret();
    restartCaret();
    repaint();
}

// Tells whether the content is a value to be replaced as a whole: in a field for digits, beside a
// partner that isn't the parent window, or, if the partner is the parent, when the text is a
// number. The first click then selects everything.
bool Edit::isReplaced() const {
    const bool isInComboBox = partner == GetParent(window);
    return content.digitsOnly || (partner && (!isInComboBox || isNumber(content.text)));
}

void Edit::takeKeys() {
    // The parts of a time are clicked one after the other, to be changed by the arrows.
    if (focused() && content.text.find(':') != std::string::npos) isFirstClick = false;
    SetFocus(window);
}

void Edit::selectNumber() {
    if (isFirstClick && isReplaced() && !content.hasSelection()) SendMessage(window, EM_SETSEL, 0, -1);
}

void Edit::pressed(POINT point, unsigned keys, bool twice) {
    takeKeys();
    if (!alive()) return;
    size_t position = positionAt(point);
    const bool isOnWord = content.hasSelection() && position >= content.start() && position <= content.end();
    if (isOnWord && !twice && GetMessageTime() - wordTime <= GetDoubleClickTime()) { // the third click
        const EditLines::Line& line = lines.all()[lines.lineOf(position)];
        content.select(line.start, line.end);
        repaint();
        return;
    }
    if (twice) {
        wordTime = GetMessageTime();
        // Spaces behind the word are taken off again. The search for its start begins one
        // character further on, since previousWord() from the first letter would find the word
        // before: in "ab cd", a click in front of c gives position 3, next() gives 4, and the word
        // found from there starts at 3.
        size_t end = content.nextWord(position);
        while (end > position && content.text[end - 1] == ' ')
            --end;
        content.select(content.previousWord(std::min(content.next(position), content.text.size())), end);
        repaint();
        return;
    }
    setCaret(position, keys & MK_SHIFT);
    // Double and triple clicks have returned before this, so moving the mouse after them doesn't
    // change what they selected. The capture lets the release arrive even when it happens outside
    // of the window.
    selecting = true;
    pressedX = point.x;
    SetCapture(window);
}

// In a field whose value is replaced, a slip of the mouse during a click must not begin a
// selection, as selectNumber() would then do nothing. If SM_CXDRAG is 4, a move of 3 pixels is
// ignored and one of 5 selects.
void Edit::moved(POINT point, unsigned) {
    const bool isSlip = !content.hasSelection() && std::abs(point.x - pressedX) <= GetSystemMetrics(SM_CXDRAG);
    if (selecting && !(isSlip && isReplaced())) setCaret(positionAt(point), true);
}

void Edit::released(POINT, unsigned) {
    if (!selecting) return;
    selecting = false;
    ReleaseCapture();
    // Has to come before isFirstClick is cleared, because it tests that flag.
    selectNumber();
    isFirstClick = false;
}

void Edit::focusChanged(bool got) {
    isFirstClick = got;
    unfinished.clear();
    keepsEnter = false;
    restartCaret();
    if (partner) InvalidateRect(partner);
    notify(got ? EN_SETFOCUS : EN_KILLFOCUS);
}

// ---- keys -------------------------------------------------------------------------------------------------------

size_t Edit::previousPlace(size_t position) const {
    // A step by one character may end inside of joined letters, where the caret has no place.
    // border() goes on in the direction of the step, as the other side could lead back to where it
    // began.
    return lines.border(content.previous(position), EditLines::Side::Before);
}

size_t Edit::nextPlace(size_t position) const { return lines.border(content.next(position), EditLines::Side::Behind); }

bool Edit::moveCaret(int key, bool control, bool extend) {
    size_t caret = content.caret, line = lines.lineOf(caret), last = lines.all().size() - 1;
    // The number of whole lines that fit, such as 6 for a height of 100 and lines of 16, but at
    // least one. The inner max() avoids a division by 0.
    int page = std::max(1, int(textArea().height()) / std::max(lines.lineHeight(), 1));
    auto vertical = [&](int by) {
        // wishedX keeps the column in which a run of Up and Down began, so that passing a short
        // line doesn't lose it; a negative value means that there is none. The target is clamped,
        // so Up in the first line stays in that line.
        if (wishedX < 0) wishedX = lines.x(caret);
        int x = wishedX, target = std::clamp(int(line) + by, 0, int(last));
        setCaret(lines.positionAt(size_t(target), x), extend);
        wishedX = x;
    };
    // Without Shift and Ctrl, Left and Right only drop a selection and go to its start or end, not
    // one character further.
    bool jump = content.hasSelection() && !extend && !control;
    using Side = EditLines::Side;
    switch (key) {
    case VK_LEFT:
        setCaret(jump      ? content.start()
                 : control ? content.previousWord(caret)
                           : lines.beside(caret, Side::Before).value_or(previousPlace(caret)),
                 extend);
        break;
    case VK_RIGHT:
        setCaret(jump      ? content.end()
                 : control ? content.nextWord(caret)
                           : lines.beside(caret, Side::Behind).value_or(nextPlace(caret)),
                 extend);
        break;
    case VK_HOME: setCaret(control ? 0 : lines.all()[line].start, extend); break;
    case VK_END: setCaret(control ? content.text.size() : lines.all()[line].end, extend); break;
    case VK_UP: vertical(-1); return true;
    case VK_DOWN: vertical(1); return true;
    case VK_PRIOR: vertical(-page); return true;
    case VK_NEXT: vertical(page); return true;
    default: return false;
    }
    wishedX = -1;
    return true;
}

// Most of these are sent as messages, so that a subclass of the field can handle them as well.
// Redo calls content directly and therefore has to test readOnly() itself.
bool Edit::shortcut(int key) {
    switch (key) {
    case 'A': SendMessage(window, EM_SETSEL, 0, -1); return true;
    case 'C':
    case VK_INSERT: SendMessage(window, WM_COPY); return true;
    case 'X': SendMessage(window, WM_CUT); return true;
    case 'V': SendMessage(window, WM_PASTE); return true;
    case 'Y':
    case 'Z':
        if (key == 'Z' && !held(VK_SHIFT))
            SendMessage(window, EM_UNDO);
        else if (!readOnly() && content.redo())
            changed({true, false});
        return true;
    }
    return false;
}

bool Edit::keyDown(int key) {
    constexpr int openKey = VK_F1 + 3; // F4 opens the list of a surrounding combo box
    if (partner && (key == VK_RETURN || key == VK_ESCAPE || key == openKey)) {
        SendMessage(partner, WM_KEYDOWN, WPARAM(key));
        return true;
    }
    bool control = held(VK_CONTROL), shift = held(VK_SHIFT);
    // In a single line these keys don't move the caret: the partner gets them, and without one
    // they count as not handled. So moveCaret() sees them only in a field of several lines.
    if (!multiLine() && (key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT)) {
        if (partner) SendMessage(partner, WM_KEYDOWN, WPARAM(key));
        return partner != nullptr;
    }
    if (moveCaret(key, control, shift)) return true;
    if (key == VK_INSERT && shift) {
        paste();
        return true;
    }
    if (key == VK_DELETE && !readOnly()) {
        if (shift) {
            cut();
            return true;
        }
        if (!content.hasSelection())
            content.select(content.caret, control ? content.nextWord(content.caret) : nextPlace(content.caret));
        modified = true;
        changed(content.replaceSelection({}));
        return true;
    }
    // AltGr arrives as Ctrl and Alt together, so while Alt is held the key is left to produce its
    // character.
    return control && !held(VK_MENU) && shortcut(key);
}

// Not when Enter is pressed, since a subclass of the field may handle that message itself.
bool Edit::keyUp(int key) {
    if (key == VK_RETURN) keepsEnter = false;
    return false;
}

bool Edit::character(char32_t character) {
    if (readOnly()) return true;
    EditText::Outcome outcome;
    if (character == VK_BACK) {
        // Backspace uses content.previous() and not previousPlace(), so it can remove a single
        // character from joined letters, whereas Delete takes everything up to the next place of
        // the caret.
        if (!content.hasSelection()) content.select(content.caret, content.previous(content.caret));
        outcome = content.replaceSelection({});
    } else if (character == '\r' || character == '\n') {
        if (keepsEnter) SendMessage(window, EM_SETSEL, 0, -1); // the next number replaces the shown one
        if (!multiLine()) return false;
        outcome = content.replaceSelection("\r\n", EditText::Undoable::Yes, EditText::Typed::Yes);
    } else if (character >= ' ' && character != 127) {
        std::string typed;
        appendCodePoint(typed, character);
        keepsEnter |= content.refuses(typed);
        outcome = content.replaceSelection(typed, EditText::Undoable::Yes, EditText::Typed::Yes);
    } else {
        return false;
    }
    modified |= outcome.changed;
    wishedX = -1;
    restartCaret();
    changed(outcome);
    return true;
}

UINT Edit::dialogCode(const MSG* message) const {
    UINT code = DLGC_WANTCHARS | DLGC_HASSETSEL | DLGC_WANTARROWS;
    bool enter = message && message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    // Enter is claimed only after a refused text or with ES_WANTRETURN in several lines; otherwise
    // the dialog can use it for its default button. Of the partner's answer, just the bit for all
    // keys is added.
    if (enter && (keepsEnter || (multiLine() && hasStyle(ES_WANTRETURN)))) code |= DLGC_WANTALLKEYS;
    if (partner) code |= UINT(SendMessage(partner, WM_GETDLGCODE, 0, LPARAM(message))) & DLGC_WANTALLKEYS;
    return code;
}

void registerEdit() { registerControl<Edit>("Edit", StockCursor::IBeam); }
