#include "tools/KVect5/values/item_dialog.h"

#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

namespace {
void fill(HWND combo, UINT menuId) {
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    for (int i = 0; i < GetMenuItemCount(menu); ++i)
        SendMessage(combo, CB_ADDSTRING, 0, LPARAM(GetMenuString(menu, UINT(i), MF_BYPOSITION).c_str()));
}
} // namespace

bool ItemDialog::OnInitDialog() {
    for (const ValueLook& value : look.values) {
        values.push_back(std::make_unique<ValueField>(value));
        values.back()->place(*this, unit, ValueField::Enter::pressesOk);
        values.back()->show(state.number(value.item));
    }
    for (const ChoiceLook& choice : look.choices) {
        const HWND combo = GetDlgItem(*this, choice.control);
        fill(combo, choice.menu);
        SendMessage(combo, CB_SETCURSEL, WPARAM(std::max(0, state.number(choice.item) - choice.first)));
    }
    for (const SwitchLook& option : look.switches)
        CheckDlgButton(*this, option.control, state.number(option.item));
    return CDialog::OnInitDialog();
}

void ItemDialog::OnOK() {
    for (const auto& value : values)
        state.put(value->look.item, value->data());
    for (const ChoiceLook& choice : look.choices)
        state.put(choice.item, choice.first + int(SendDlgItemMessage(*this, choice.control, CB_GETCURSEL)));
    for (const SwitchLook& option : look.switches)
        state.put(option.item, IsDlgButtonChecked(*this, option.control));
    CDialog::OnOK();
}
