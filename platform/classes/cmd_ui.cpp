/*
 * Brings menu items and buttons in line with what a command target reports. The two update
 * functions walk through a menu or a window's children and wrap each suitable element in a
 * short-lived CCmdUI, whose DoUpdate routes an Update request with that object behind a Listener.
 * Handlers thus change the element directly, and only if none of them has called Enable may a
 * second request, Ask, decide whether it is enabled.
 */
#include "platform/classes/cmd_ui.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/menu.h"

namespace {

class MenuCommand : public CCmdUI {
public:
    MenuCommand(HMENU menu, UINT position, UINT id)
        : CCmdUI(id)
        , menu(menu)
        , position(position) {}
    void Enable(bool on) override { EnableMenuItem(menu, position, MF_BYPOSITION | (on ? MF_ENABLED : MF_GRAYED)); }
    void SetCheck(int check) override { mark(check != 0, false); }
    void SetRadio(bool on) override { mark(on, true); }
    void SetText(std::string_view text) override {
        change([&](MenuItem& item) { item.text = text; });
    }

private:
    // Both flags are cleared first, so that an item that changes from a radio mark to a check mark
    // keeps no dot. SetRadio(false) leaves MF_RADIOCHECK without MF_CHECKED.
    void mark(bool on, bool dot) {
        change([&](MenuItem& item) {
            item.flags &= ~UINT(MF_CHECKED | MF_RADIOCHECK);
            if (on) item.flags |= MF_CHECKED;
            if (dot) item.flags |= MF_RADIOCHECK;
        });
    }
    // Reads the whole item, lets edit alter it and writes it back, so that the parts edit doesn't
    // touch survive. An item that can't be read is left alone.
    void change(auto edit) {
        MenuItem item;
        if (!GetMenuItem(menu, position, MF_BYPOSITION, &item)) return;
        edit(item);
        SetMenuItem(menu, position, MF_BYPOSITION, item);
    }

    HMENU menu;
    UINT position;
};

// Buttons that the user can change without any command handler.
bool keepsOwnState(DWORD type) {
    return type == BS_AUTOCHECKBOX || type == BS_AUTO3STATE || type == BS_AUTORADIOBUTTON || type == BS_GROUPBOX;
}

class ButtonCommand : public CCmdUI {
public:
    explicit ButtonCommand(HWND button)
        : CCmdUI(UINT(GetDlgCtrlID(button)))
        , button(button) {}
    void Enable(bool on) override {
        if (IsWindowEnabled(button) != on) EnableWindow(button, on);
    }
    void SetCheck(int check) override { SendMessage(button, BM_SETCHECK, WPARAM(check)); }
    void SetText(std::string_view text) override {
        if (GetWindowText(button) != text) SetWindowText(button, text);
    }

private:
    HWND button;
};

// Passed to update handlers; it notices whether they call Enable(). If they don't, the command is enabled if there is a
// handler for it.
class Listener : public CCmdUI {
public:
    explicit Listener(CCmdUI& place)
        : CCmdUI(place.id)
        , place(place) {}
    void Enable(bool on) override {
        toldEnabled = true;
        place.Enable(on);
    }
    void SetCheck(int check) override { place.SetCheck(check); }
    void SetRadio(bool on) override { place.SetRadio(on); }
    void SetText(std::string_view text) override { place.SetText(text); }

    bool toldEnabled = false;

private:
    CCmdUI& place;
};

} // namespace

void CCmdUI::DoUpdate(CCmdTarget& target, bool disableWithoutHandler) {
    Listener listener(*this);
    target.RouteCommand({id, CommandRequest::Update, nullptr, &listener});
    // An update handler that sets only a check mark or a text doesn't settle whether the command
    // is enabled. Such an item is still disabled if there is no handler to run it.
    if (disableWithoutHandler && !listener.toldEnabled) Enable(target.RouteCommand({id, CommandRequest::Ask}));
}

void UpdateMenu(HMENU menu, CCmdTarget& target) {
    // The count is read again in each turn, because an update handler may add or remove items.
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        MenuItem item;
        if (!GetMenuItem(menu, UINT(i), MF_BYPOSITION, &item)) continue;
        if (item.subMenu)
            UpdateMenu(item.subMenu, target);
        else if (item.id && !(item.flags & MF_SEPARATOR))
            MenuCommand(menu, UINT(i), UINT(item.id)).DoUpdate(target);
    }
}

void UpdateDialogControls(HWND parent, CCmdTarget& target, bool disableWithoutHandler) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (GetClassName(child) != "Button") continue;
        DWORD type = DWORD(GetWindowLong(child, GWL_STYLE)) & BS_TYPEMASK;
        // For these types a missing handler changes nothing, but a handler that does exist can
        // still disable them.
        ButtonCommand(child).DoUpdate(target, disableWithoutHandler && !keepsOwnState(type));
    }
}
