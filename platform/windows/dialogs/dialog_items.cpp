// Functions that access a dialog's controls by their ids.
#include <charconv>

#include "platform/base/text.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/dialogs/dialog.h"

HWND GetDlgItem(HWND dialog, int id) {
    // Searches direct children only, so controls in nested windows aren't found. If an id occurs
    // twice, the first in sibling order wins.
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (GetDlgCtrlID(child) == id) return child;
    return nullptr;
}

int GetDlgCtrlID(HWND control) { return int(GetWindowLong(control, GWL_ID)); }
bool SetDlgItemText(HWND dialog, int id, std::string_view text) { return SetWindowText(GetDlgItem(dialog, id), text); }
std::string GetDlgItemText(HWND dialog, int id) { return GetWindowText(GetDlgItem(dialog, id)); }
bool SetDlgItemInt(HWND dialog, int id, int value) { return SetDlgItemText(dialog, id, std::to_string(value)); }

int GetDlgItemInt(HWND dialog, int id, bool* good) {
    std::string text = GetDlgItemText(dialog, id);
    std::string_view digits = trimText(text);
    int value = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // The number must reach to the end of the text: "12a" stops early, and an empty text or a
    // value too large for int reports an error. All of these return 0.
    bool number = error == std::errc() && end == digits.data() + digits.size();
    if (good) *good = number;
    return number ? value : 0;
}

LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessage(GetDlgItem(dialog, id), message, wParam, lParam);
}

bool CheckDlgButton(HWND dialog, int id, int state) {
    HWND button = GetDlgItem(dialog, id);
    SendMessage(button, BM_SETCHECK, WPARAM(state));
    return button != nullptr;
}
int IsDlgButtonChecked(HWND dialog, int id) { return int(SendDlgItemMessage(dialog, id, BM_GETCHECK)); }

// Goes by the ids and ignores WS_GROUP; gaps in the range are skipped. If `chosen` isn't among the
// controls found, the others are still unchecked and the result is false.
bool CheckRadioButton(HWND dialog, int first, int last, int chosen) {
    bool found = false;
    for (int id = first; id <= last; ++id)
        if (HWND button = GetDlgItem(dialog, id)) {
            SendMessage(button, BM_SETCHECK, id == chosen ? BST_CHECKED : BST_UNCHECKED);
            found |= id == chosen;
        }
    return found;
}

SIZE GetDialogBaseUnits() {
    SIZE letters = textSize(nullptr, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    // The width of 52 letters divided by 26 is twice the average, so adding 1 before halving
    // rounds it: 390 gives 15, then 8.
    return {(letters.cx / 26 + 1) / 2, letters.cy};
}

bool MapDialogRect(HWND, RECT* rect) {
    // Multiplying before dividing keeps the precision: with a unit of 7 by 15, a width of 50
    // becomes 350 / 4 = 87.
    SIZE unit = GetDialogBaseUnits();
    *rect = {rect->left * unit.cx / 4, rect->top * unit.cy / 8, rect->right * unit.cx / 4, rect->bottom * unit.cy / 8};
    return true;
}
