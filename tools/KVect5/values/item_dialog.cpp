/*
 * Fills a dialog from tables that link controls to items of the state. Values go from the state to
 * the controls at the start and back on OK, so Cancel changes nothing.
 */
#include "tools/KVect5/values/item_dialog.h"

#include "tools/KVect5/values/menu_choice.h"

bool ItemDialog::OnInitDialog() {
    for (const ValueLook& value : look.values) {
        // Allocated singly, so that a field keeps its address while the list grows.
        values.push_back(std::make_unique<ValueField>(value));
        values.back()->place(*this, unit, ValueField::Enter::pressesOk);
        values.back()->show(state.number(value.item));
    }
    // A stored value below the first one selects entry 0.
    for (const ChoiceLook& choice : look.choices)
        fillFromMenu(GetDlgItem(*this, choice.control), choice.menu,
                     std::max(0, state.number(choice.item) - choice.first));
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
    // Comes last, because the controls must still exist while they are read.
    CDialog::OnOK();
}
