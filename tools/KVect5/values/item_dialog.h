// A dialog that shows and changes the items of a state.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "drawing/services/host_state.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"
#include "tools/KVect5/values/value_field.h"

struct ChoiceLook {
    int control; // a combo box
    int item;    // its value is that of the chosen entry
    UINT menu;   // its items are the entries
    int first;   // value of the first entry
};
struct SwitchLook {
    int control; // a check box
    int item;
};
struct ItemDialogLook {
    int run; // the item that opens the dialog; afterwards it contains the result
    UINT dialog;
    std::span<const ValueLook> values;
    std::span<const ChoiceLook> choices = {};
    std::span<const SwitchLook> switches = {};
};

class ItemDialog : public CDialog {
public:
    ItemDialog(const ItemDialogLook& look, HostState& state, const LengthUnit& unit, HWND owner)
        : CDialog(look.dialog, owner)
        , look(look)
        , state(state)
        , unit(unit) {}

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const ItemDialogLook& look;
    HostState& state;
    const LengthUnit unit;
    std::vector<std::unique_ptr<ValueField>> values;
};
