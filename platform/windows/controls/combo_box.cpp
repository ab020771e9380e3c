/*
 * Joins a list box and, depending on the style, an edit field into one control. The list box holds
 * the items and the selection; the edit field, if there is one, holds the text, and code here
 * keeps the two in step. Opening the list records the selection, keys and pointer then change it
 * in the list box, and closing either accepts it or restores the recorded one before the parent is
 * notified. Changes made by message update the field silently. Handlers of the parent may destroy
 * the control, hence the tests of alive() after notifications.
 */
#include "platform/windows/controls/combo_box.h"

#include <algorithm>
#include <utility>

#include "look_tokens.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/combo_popup.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/edit_text.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/menu.h"

namespace {
// Sizes before scaling. A field above the last one is taken to include the height of the open
// list, see resized().
constexpr int besideText = 8, arrowArea = 26, tallestField = 32;

// Messages that the list box answers, with its own numbers for them.
constexpr std::pair<UINT, UINT> listMessages[] = {
    {CB_GETCOUNT, LB_GETCOUNT},         {CB_GETLBTEXT, LB_GETTEXT},
    {CB_GETLBTEXTLEN, LB_GETTEXTLEN},   {CB_ADDSTRING, LB_ADDSTRING},
    {CB_INSERTSTRING, LB_INSERTSTRING}, {CB_GETCURSEL, LB_GETCURSEL},
    {CB_FINDSTRING, LB_FINDSTRING},     {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
    {CB_GETITEMDATA, LB_GETITEMDATA},   {CB_SETITEMDATA, LB_SETITEMDATA},
    {CB_GETTOPINDEX, LB_GETTOPINDEX},   {CB_SETTOPINDEX, LB_SETTOPINDEX},
};

class ComboBox : public Control {
    // The two low bits form a number, not two flags, so the kinds have to be compared with ==.
    DWORD kind() const { return style() & 3; }
    bool hasEdit() const { return edit != nullptr; }
    bool ownerDrawn() const { return style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }

    void created(const CREATESTRUCT& create) override {
        DWORD listStyle = WS_CHILD | WS_VISIBLE | WS_VSCROLL | LBS_NOTIFY;
        const std::pair<DWORD, DWORD> same[] = {{CBS_SORT, LBS_SORT},
                                                {CBS_HASSTRINGS, LBS_HASSTRINGS},
                                                {CBS_OWNERDRAWFIXED, LBS_OWNERDRAWFIXED},
                                                {CBS_OWNERDRAWVARIABLE, LBS_OWNERDRAWVARIABLE}};
        for (auto [own, its] : same)
            if (hasStyle(own)) listStyle |= its;
        // In the simple kind the list is a visible child that never opens or closes. In the others
        // it belongs to the popup.
        if (kind() == CBS_SIMPLE)
            list = CreateWindowEx(0, "ListBox", "", listStyle | WS_BORDER, 0, 0, 0, 0, window, comboListId, nullptr);
        else
            list = popup.create(window, listStyle);
        if (kind() != CBS_DROPDOWNLIST)
            edit = CreateWindowEx(0, "Edit", create.lpszName, WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 0, 0, 0, 0,
                                  window, comboEditId, nullptr);
        if (edit) SendMessage(edit, EM_SETPARTNER, WPARAM(window));
        // Both children were created without a size and get their places here, so this has to come
        // last.
        resized();
    }

    // ---- messages ----

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Messages that change the selection or remove items are not in the table, since the field
        // has to be updated after them. They are handled in comboMessage().
        for (auto [own, its] : listMessages)
            if (message == own) return SendMessage(list, its, wParam, lParam);
        switch (message) {
        case WM_DESTROY: popup.destroy(); break;
        case WM_SETTEXT:
            // Without an edit field, the text to show comes from the selected item, so the message
            // is left to the base class.
            if (!hasEdit()) break;
            // The parameter points to a string_view here, not to a string that ends with zero.
            setEditText(*reinterpret_cast<const std::string_view*>(lParam));
            return true;
        case WM_GETTEXT:
        case WM_GETTEXTLENGTH:
            if (hasEdit()) return SendMessage(edit, message, wParam, lParam);
            // A null buffer makes copyChoice() return just the length.
            return copyChoice(message == WM_GETTEXT ? reinterpret_cast<char*>(lParam) : nullptr, wParam);
        case WM_SETFONT:
            if (hasEdit()) SendMessage(edit, message, wParam, lParam);
            SendMessage(list, message, wParam, lParam);
            break;
        case WM_ENABLE:
            if (hasEdit()) EnableWindow(edit, wParam);
            if (kind() == CBS_SIMPLE) EnableWindow(list, wParam);
            break;
        // Notifications of the children end here. The parent gets those it should know as
        // notifications of the combo box.
        case WM_COMMAND: childNotice(HWND(lParam), HIWORD(wParam)); return 0;
        case WM_DRAWITEM:
        case WM_MEASUREITEM:
        case WM_DELETEITEM:
        case WM_COMPAREITEM: return askParent(message, lParam);
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLOREDIT: return SendMessage(parent(), message, wParam, lParam);
        case WM_SYSKEYDOWN:
            // Alt with Up or Down opens the list, or closes it and accepts the selection. Other
            // system keys go on to the base class.
            if (wParam != VK_DOWN && wParam != VK_UP) break;
            isOpen() ? close(true) : open();
            return 0;
        case WM_MOUSEWHEEL:
            if (isOpen()) return SendMessage(list, message, wParam, lParam);
            // Without the focus, the wheel changes nothing. The cast restores the sign: a turn of
            // -120 arrives as 65416 in the high word. Each message moves the selection by one
            // item, however far the wheel has turned.
            if (focused() || (hasEdit() && GetFocus() == edit)) step(int16_t(HIWORD(wParam)) > 0 ? -1 : 1);
            return 0;
        }
        return message >= CB_GETEDITSEL && message <= CB_SETDROPPEDWIDTH ? comboMessage(message, wParam, lParam)
                                                                         : Control::message(message, wParam, lParam);
    }

    LRESULT comboMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case CB_GETEDITSEL: return hasEdit() ? SendMessage(edit, EM_GETSEL, wParam, lParam) : CB_ERR;
        case CB_SETEDITSEL:
            if (!hasEdit()) return CB_ERR;
            // Both ends are packed into lParam, and reading them as signed numbers keeps -1 as -1.
            SendMessage(edit, EM_SETSEL, WPARAM(GET_X_LPARAM(lParam)), GET_Y_LPARAM(lParam));
            return true;
        case CB_LIMITTEXT:
            if (hasEdit()) SendMessage(edit, EM_LIMITTEXT, wParam);
            return true;
        case CB_DELETESTRING: {
            LRESULT left = SendMessage(list, LB_DELETESTRING, wParam);
            if (current() < 0) showChoice();
            return left;
        }
        case CB_RESETCONTENT:
            SendMessage(list, LB_RESETCONTENT);
            showChoice();
            return 0;
        case CB_SELECTSTRING: {
            LRESULT found = SendMessage(list, LB_FINDSTRING, wParam, lParam);
            // If nothing is found, the selection and the field stay as they are.
            return found < 0 ? CB_ERR : choose(int(found));
        }
        // No notification follows, since the change comes from code and not from the user.
        case CB_SETCURSEL: return choose(int(wParam));
        case CB_SHOWDROPDOWN: wParam ? open() : close(false); return true;
        case CB_GETDROPPEDSTATE: return isOpen();
        case CB_GETDROPPEDCONTROLRECT: {
            // The answer is the smallest rectangle around both the field and the list, and it is
            // computed even if the list is closed.
            RECT field, dropped = dropPlace();
            GetWindowRect(window, &field);
            *reinterpret_cast<RECT*>(lParam) = {std::min(field.left, dropped.left), std::min(field.top, dropped.top),
                                                std::max(field.right, dropped.right),
                                                std::max(field.bottom, dropped.bottom)};
            return true;
        }
        // An index of -1 means the field itself, here and in the message below.
        case CB_GETITEMHEIGHT: return int(wParam) < 0 ? client().height() : SendMessage(list, LB_GETITEMHEIGHT, wParam);
        case CB_SETITEMHEIGHT:
            if (int(wParam) >= 0) return SendMessage(list, LB_SETITEMHEIGHT, wParam, lParam);
            SetWindowPos(window, nullptr, 0, 0, client().width(), int(lParam),
                         SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
            return 0;
        case CB_GETDROPPEDWIDTH: return std::max(droppedWidth, int(client().width()));
        case CB_SETDROPPEDWIDTH: return droppedWidth = int(wParam);
        }
        return CB_ERR;
    }

    // Passes on questions of the list box, as if they came from the combo box: the parent doesn't know the list box.
    LRESULT askParent(UINT message, LPARAM lParam) {
        auto name = [&](auto& record) {
            record.CtlType = ODT_COMBOBOX;
            record.CtlID = UINT(id());
            // Not each of these records has this member, so it is set only where it exists.
            if constexpr (requires { record.hwndItem; }) record.hwndItem = window;
        };
        if (message == WM_DRAWITEM) name(*reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
        if (message == WM_MEASUREITEM) name(*reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
        if (message == WM_DELETEITEM) name(*reinterpret_cast<DELETEITEMSTRUCT*>(lParam));
        if (message == WM_COMPAREITEM) name(*reinterpret_cast<COMPAREITEMSTRUCT*>(lParam));
        // The record is changed in place, so what the parent writes into it, such as a measured
        // height, gets back to the list box.
        return SendMessage(parent(), message, WPARAM(id()), lParam);
    }

    void childNotice(HWND child, int code) {
        if (child == edit) {
            if (code == EN_SETFOCUS || code == EN_KILLFOCUS) {
                repaint();
                // This may close the list and notify the parent, who may destroy the control. That
                // is why alive() is tested before the next notification.
                if (code == EN_KILLFOCUS) focusLost();
                if (alive()) notify(code == EN_SETFOCUS ? CBN_SETFOCUS : CBN_KILLFOCUS);
            } else if (!settingText && (code == EN_CHANGE || code == EN_UPDATE)) {
                // Typed text no longer belongs to the selected item, so the selection is removed.
                // followField() looks for a matching item again when it is needed. Text set by
                // code doesn't get here, because settingText is true then.
                if (code == EN_CHANGE) SendMessage(list, LB_SETCURSEL, WPARAM(-1));
                notify(code == EN_CHANGE ? CBN_EDITCHANGE : CBN_EDITUPDATE);
            }
        } else if (code == LBN_PICKED) {
            close(true);
        } else if (code == LBN_SELCANCEL) {
            close(false);
        } else if (code == LBN_SELCHANGE && kind() == CBS_SIMPLE) {
            // The list of the simple kind is always in view, so a selection counts at once. In a
            // popup it counts when the list is closed.
            showChoice();
            notify(CBN_SELCHANGE);
        } else if (code == LBN_DBLCLK) {
            notify(CBN_DBLCLK);
        }
    }

    // ---- the choice ----

    int current() const { return int(SendMessage(list, LB_GETCURSEL)); }

    std::string choiceText() const {
        std::string text;
        // Items that the parent draws and that were added without strings have no text, so the
        // result stays empty.
        if (!ownerDrawn() || hasStyle(CBS_HASSTRINGS)) SendMessage(list, LB_GETTEXT, WPARAM(current()), LPARAM(&text));
        return text;
    }

    LRESULT copyChoice(char* out, size_t size) const {
        std::string text = choiceText();
        if (!out) return LRESULT(text.size());
        if (size == 0) return 0;
        // The size includes the final zero: for "Monday" and a size of 4, "Mon" and the zero are
        // written and 3 is returned. A size of 0 writes nothing.
        std::string_view part = cutText(text, size - 1);
        part.copy(out, part.size());
        out[part.size()] = 0;
        return LRESULT(part.size());
    }

    void setEditText(std::string_view text) {
        // The old value is put back instead of false, so that a nested call doesn't end the
        // protection of the outer one.
        bool before = std::exchange(settingText, true);
        SetWindowText(edit, text);
        settingText = before;
    }

    void showChoice() {
        if (hasEdit()) {
            setEditText(choiceText());
            // The text is selected only while the user is in the field, so the next key replaces
            // it.
            if (GetFocus() == edit) SendMessage(edit, EM_SETSEL, 0, -1);
        }
        repaint();
    }

    LRESULT choose(int index) {
        LRESULT result = SendMessage(list, LB_SETCURSEL, WPARAM(index));
        showChoice();
        return result;
    }

    // Selects the list item that equals the field's text, which may have been set by code.
    void followField() {
        const std::string text = hasEdit() ? GetWindowText(edit) : choiceText();
        // This is more than a shortcut: of two items with the same text, the selected one stays,
        // while a search from the start would find the first.
        if (text == choiceText()) return;
        const LRESULT found = SendMessage(list, LB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(text.c_str()));
        // If no item matches, the result is -1, which removes the selection.
        SendMessage(list, LB_SETCURSEL, WPARAM(found));
    }

    // Selects the next or previous item for the user while the list is closed.
    void step(int by) {
        // The step starts from what the field shows, not from an older selection. If its text is
        // in no item, the selection is -1 and a step down leads to the first item.
        followField();
        // Steps beyond the ends stop there: with 10 items, 8 down from index 3 gives 9. The huge
        // steps of Home and End depend on this.
        int count = int(SendMessage(list, LB_GETCOUNT)), next = std::clamp(current() + by, 0, count - 1);
        if (count == 0 || next == current()) return;
        choose(next);
        // The order matches that in close(): the choice is confirmed first, then the change is
        // told.
        notify(CBN_SELENDOK);
        if (alive()) notify(CBN_SELCHANGE);
    }

    // ---- the open list ----

    bool isOpen() const { return popup.isOpen(); }

    // The list may be wider than the field, so that all texts fit.
    int widestText() const {
        // Measuring stops after 200 items, so a longer text further down doesn't widen the list.
        constexpr int mostMeasured = 200, beside = 32;
        if (ownerDrawn()) return 0;
        int widest = 0, count = std::min(mostMeasured, int(SendMessage(list, LB_GETCOUNT)));
        for (int i = 0; i < count; ++i) {
            std::string text;
            SendMessage(list, LB_GETTEXT, WPARAM(i), LPARAM(&text));
            widest = std::max<int>(widest, textSize(font(), text).cx);
        }
        return widest + px(beside);
    }

    RECT dropPlace() const {
        RECT field;
        GetWindowRect(window, &field);
        // A width set by message is a minimum here, and wider texts still widen the list.
        return popup.placeFor(field, std::max(droppedWidth, widestText()));
    }

    void open() {
        if (isOpen() || kind() == CBS_SIMPLE) return;
        notify(CBN_DROPDOWN); // some parents fill the list only when they get this notification
        if (!alive()) return;
        // This and the placing below come after the notification, because the parent may just have
        // filled the list.
        followField();
        // Kept so that close() can restore the selection and tell whether it has changed.
        before = current();
        markedByKey = -1;
        popup.open(dropPlace());
        repaint();
    }

    void close(bool accept) {
        if (!isOpen()) return;
        // Comes first, so that isOpen() is already false and a call of close() from one of the
        // steps below returns at once.
        popup.close();
        // Has to be computed before the next line restores the selection. With 2 on opening and 5
        // now, Escape goes back to 2 and sends CBN_SELENDCANCEL and CBN_CLOSEUP; Enter keeps 5 and
        // sends CBN_SELENDOK, CBN_CLOSEUP and CBN_SELCHANGE.
        bool changed = current() != before;
        if (!accept && changed) SendMessage(list, LB_SETCURSEL, WPARAM(before));
        // With nothing selected, text typed into the field is kept.
        if (accept && current() >= 0) showChoice();
        repaint();
        notify(accept ? CBN_SELENDOK : CBN_SELENDCANCEL);
        if (alive()) notify(CBN_CLOSEUP);
        if (alive() && accept && changed) notify(CBN_SELCHANGE);
    }

    // Whether a key has marked the item, not only the pointer that happens to lie there.
    bool isMarkedByKey() const { return markedByKey >= 0 && markedByKey == current(); }

    void passToList(UINT message, WPARAM key) {
        const int old = current();
        SendMessage(list, message, key);
        // A key that doesn't move the selection leaves the mark as it was, so an item under the
        // pointer doesn't become a choice by key.
        if (current() != old) markedByKey = current();
    }

    // The user goes on with a key, since a click elsewhere has closed the list before. Other programs and dialogs that
    // come up give up the choice, and so does Escape, which some windows handle by moving the focus.
    void focusLost() {
        // The focus has already moved when this runs, so GetFocus() gives its new owner. A
        // negative key state means that Escape is held down.
        const bool isInWindow = GetTopLevel(GetFocus()) == GetTopLevel(window), escapes = GetKeyState(VK_ESCAPE) < 0;
        close(isMarkedByKey() && isInWindow && !escapes);
    }

    // ---- input ----

    void pressed(POINT, unsigned, bool) override {
        SetFocus(hasEdit() ? edit : window);
        if (hasEdit() && isNumber(GetWindowText(edit))) SendMessage(edit, EM_SETSEL, 0, -1); // as a click in the text
        // Moving the focus has notified the parent, so the control may be gone. A click on the
        // field of an open list closes it without accepting.
        if (alive()) isOpen() ? close(false) : open();
    }

    void focusChanged(bool got) override {
        if (got && hasEdit()) {
            SendMessage(edit, EM_SETSEL, 0, -1); // when the focus comes by a key, typing replaces the text
            // The focus goes on to the edit field, so this window loses it again at once. That
            // loss ends at the test below, and the parent hears of the focus once, through
            // childNotice().
            SetFocus(edit);
            return;
        }
        if (hasEdit()) return; // the edit field notifies the parent itself
        if (!got) focusLost();
        if (alive()) notify(got ? CBN_SETFOCUS : CBN_KILLFOCUS);
    }

    bool keyDown(int key) override {
        constexpr int openKey = VK_F1 + 3;
        if (key == openKey) {
            isOpen() ? close(isMarkedByKey()) : open();
            return true;
        }
        if (isOpen()) {
            if (key == VK_RETURN || key == VK_ESCAPE || key == VK_TAB) {
                // Enter accepts any selection, Tab only one made by key, and Escape none.
                close(key == VK_RETURN || (key == VK_TAB && isMarkedByKey()));
                // Tab is reported as not handled, so that it still moves the focus. Enter and
                // Escape end here.
                return key != VK_TAB;
            }
            passToList(WM_KEYDOWN, WPARAM(key));
            return true;
        }
        // Reached only while the list is closed. Page keys move by 8 items, and Home and End by
        // more than a list should hold, since step() stops at the ends.
        const std::pair<int, int> steps[] = {{VK_UP, -1},    {VK_DOWN, 1}, {VK_LEFT, -1},      {VK_RIGHT, 1},
                                             {VK_PRIOR, -8}, {VK_NEXT, 8}, {VK_HOME, -100000}, {VK_END, 100000}};
        for (auto [known, by] : steps)
            if (known == key) {
                step(by);
                return true;
            }
        return false;
    }

    bool character(char32_t character) override {
        if (character < ' ' || hasEdit()) return false;
        int old = current();
        // The list box looks for the item that fits the typed character. In an open list this just
        // marks it, and the parent is told on closing.
        passToList(WM_CHAR, character);
        if (isOpen() || current() == old) return true;
        repaint();
        notify(CBN_SELENDOK);
        if (alive()) notify(CBN_SELCHANGE);
        return true;
    }

    UINT dialogCode(const MSG* message) const override {
        // While the list is open, Enter and Escape are claimed from the dialog, which would
        // otherwise use them for its own buttons.
        bool closes = isOpen() && message && message->message == WM_KEYDOWN &&
                      (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE);
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTALLKEYS : 0);
    }

    // ---- places and painting ----

    bool drawsOwnFrame() const override { return true; }

    int fieldHeight() const { return kind() == CBS_SIMPLE ? px(look::fieldHeight) : int(client().height()); }

    void resized() override {
        RECT area = client();
        // Some callers include the open list in the height. Its height depends on the number of items instead.
        if (kind() != CBS_SIMPLE && area.height() > px(tallestField)) {
            // The new height is within the limit, so this isn't repeated. The children are placed
            // by the call that follows the change of size.
            SetWindowPos(window, nullptr, 0, 0, area.width(), px(look::fieldHeight),
                         SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
            return;
        }
        // In a field 200 wide, before scaling, the arrow leaves 174, and the edit field gets 174 -
        // 8 = 166 of it. The maxima below keep very small sizes from becoming negative.
        int right = int(area.width()) - (kind() == CBS_SIMPLE ? px(besideText) : px(arrowArea));
        if (hasEdit())
            MoveWindow(edit, px(besideText), 2, std::max(0, right - px(besideText)), std::max(0, fieldHeight() - 4),
                       true);
        if (kind() == CBS_SIMPLE)
            MoveWindow(list, 0, fieldHeight() + px(4), area.width(),
                       std::max<int>(0, area.height() - fieldHeight() - px(4)), true);
    }

    void paint(HDC dc, const RECT& area) override {
        LookState state = look();
        // The focus is in the edit field or the list is open: in both cases the field as a whole
        // looks focused.
        state.focused |= (hasEdit() && GetFocus() == edit) || isOpen();
        RECT field{area.left, area.top, area.right, area.top + fieldHeight()};
        FillSolidRect(dc, area, themeColor(Color::Face));
        Style::field(dc, field, state);
        if (kind() == CBS_SIMPLE) return;
        RECT arrow{field.right - px(arrowArea), field.top, field.right, field.bottom};
        Style::arrow(dc, arrow, Arrow::Down,
                     themeColor(state.disabled ? Color::IconDisabled
                                : state.hot    ? Color::WindowText
                                               : Color::IconQuiet));
        // The edit field paints the text itself.
        if (hasEdit()) return;
        RECT content{field.left + px(besideText), field.top + 1, arrow.left, field.bottom - 1};
        if (ownerDrawn())
            paintByParent(dc, {field.left + px(3), field.top + px(3), arrow.left, field.bottom - px(3)});
        else
            Style::text(dc, content, choiceText(), Style::fieldText(state), DT_NOPREFIX);
    }

    void paintByParent(HDC dc, const RECT& rect) const {
        // Without a selection there is no item the parent could draw, and the field stays empty.
        if (current() < 0) return;
        DRAWITEMSTRUCT draw;
        draw.CtlType = ODT_COMBOBOX;
        draw.CtlID = UINT(id());
        draw.itemID = uintptr_t(current());
        draw.hwndItem = window;
        draw.hDC = dc;
        draw.rcItem = rect;
        draw.itemData = uintptr_t(SendMessage(list, LB_GETITEMDATA, WPARAM(current())));
        // ODS_COMBOBOXEDIT lets the parent tell the field from a row of the list.
        draw.itemState = UINT(ODS_COMBOBOXEDIT) | (enabled() ? 0 : UINT(ODS_DISABLED));
        // The clipping and the colors are for the parent's drawing alone. Restoring the context
        // removes them together with what the parent has selected into it.
        int saved = SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
        SetTextColor(dc, themeColor(enabled() ? Color::WindowText : Color::TextDisabled));
        SetBkColor(dc, themeColor(enabled() ? Color::Field : Color::Face));
        SendMessage(parent(), WM_DRAWITEM, WPARAM(id()), LPARAM(&draw));
        RestoreDC(dc, saved);
    }

    // There is no edit field in the CBS_DROPDOWNLIST kind, so its pointer stays null and hasEdit()
    // tells the kinds apart.
    HWND edit = nullptr, list = nullptr;
    ComboPopup popup;
    // For the first two, -1 means no item. A width of 0 means that none was set, and the field's
    // own width is then reported.
    int before = -1, markedByKey = -1, droppedWidth = 0;
    bool settingText = false;
};
} // namespace

void registerComboBox() {
    registerControl<ComboBox>("ComboBox");
    registerComboPopup();
}
