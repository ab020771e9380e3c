// Radio buttons for the values of a setting.
#pragma once

#include <algorithm>
#include <span>

#include "platform/windows/controls/button.h"
#include "platform/windows/dialogs/dialog.h"

struct Choice {
    int id, value;
};

// If no button has the value, the last one is selected.
inline void showChoice(HWND dialog, std::span<const Choice> choices, int value) {
    const auto found = std::ranges::find(choices, value, &Choice::value);
    const Choice& chosen = found == choices.end() ? choices.back() : *found;
    for (const Choice& each : choices)
        CheckDlgButton(dialog, each.id, each.id == chosen.id ? BST_CHECKED : BST_UNCHECKED);
}

inline int chosenValue(HWND dialog, std::span<const Choice> choices, int none) {
    for (const Choice& each : choices)
        if (IsDlgButtonChecked(dialog, each.id)) return each.value;
    return none;
}
