/*
 * Flattens the child windows of a dialog into one row in sibling order and moves through it in a
 * circle. Tab and access keys work on the row of the whole dialog, arrow keys on the siblings of
 * one group; they share step(), which takes the condition for a suitable control as a parameter.
 * Nothing is stored between calls: styles and order are read from the windows again, so a control
 * that was just disabled is already left out.
 */
#include "platform/windows/dialogs/control_order.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/edit.h"

namespace {
bool has(HWND window, DWORD bits) { return (DWORD(GetWindowLong(window, GWL_STYLE)) & bits) == bits; }
bool reachable(HWND window) { return has(window, WS_VISIBLE) && !has(window, WS_DISABLED); }

void collect(HWND parent, std::vector<HWND>& out, bool all) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        // A disabled container is left out together with its contents, because the recursion
        // doesn't enter it.
        if (!all && !reachable(child)) continue;
        if (all && !has(child, WS_VISIBLE)) continue;
        if (GetWindowLong(child, GWL_EXSTYLE) & WS_EX_CONTROLPARENT)
            collect(child, out, all);
        else
            out.push_back(child);
    }
}

HWND step(const std::vector<HWND>& row, HWND from, bool previous, bool (*fits)(HWND)) {
    if (row.empty()) return nullptr;
    auto found = std::find(row.begin(), row.end(), from);
    // If `from` isn't in the row, the search begins at one end: forward, -1 + 1 gives the first
    // window; backward in a row of 5, (-1 % 5 + 5) % 5 gives 4, the last one.
    int count = int(row.size()), at = found == row.end() ? (previous ? 0 : -1) : int(found - row.begin());
    for (int i = 1; i <= count; ++i) {
        HWND window = row[size_t(((at + (previous ? -i : i)) % count + count) % count)];
        if (fits(window)) return window;
    }
    return from;
}

bool takesLetters(HWND window) { return SendMessage(window, WM_GETDLGCODE) & DLGC_WANTCHARS; }
bool isLabel(HWND window) { return SendMessage(window, WM_GETDLGCODE) & DLGC_STATIC; }
} // namespace

std::vector<HWND> controlsInOrder(HWND dialog) {
    std::vector<HWND> result;
    collect(dialog, result, false);
    return result;
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, bool previous) {
    // The focus may be inside of a control, for example in the edit field of a combo box.
    std::vector<HWND> row = controlsInOrder(dialog);
    while (control && control != dialog && std::find(row.begin(), row.end(), control) == row.end())
        control = GetParent(control);
    return step(row, control, previous, [](HWND window) { return has(window, WS_TABSTOP); });
}

std::vector<HWND> groupOf(HWND control) {
    std::vector<HWND> group;
    bool inside = false;
    for (HWND each = GetWindow(control, GW_HWNDFIRST); each; each = GetWindow(each, GW_HWNDNEXT)) {
        // Until the control has been found, each WS_GROUP starts the list again; after that, it
        // ends the list. For the siblings A (group), B, C (group), D, the group of D is C and D,
        // and the search for B stops at C.
        if (has(each, WS_GROUP)) {
            if (inside) break;
            group.clear();
        }
        group.push_back(each);
        inside |= each == control;
    }
    return group;
}

HWND GetNextDlgGroupItem(HWND, HWND control, bool previous) {
    return step(groupOf(control), control, previous, reachable);
}

void chooseInGroup(HWND radioButton) {
    for (HWND each : groupOf(radioButton))
        if (each != radioButton && SendMessage(each, WM_GETDLGCODE) & DLGC_RADIOBUTTON)
            SendMessage(each, BM_SETCHECK, BST_UNCHECKED);
    SendMessage(radioButton, BM_SETCHECK, BST_CHECKED);
}

void focusControl(HWND control) {
    if (!control) return;
    SetFocus(control);
    if (SendMessage(control, WM_GETDLGCODE) & DLGC_HASSETSEL) SendMessage(control, EM_SETSEL, 0, -1);
}

HWND controlOfLetter(HWND dialog, char32_t letter, HWND after) {
    std::vector<HWND> row;
    collect(dialog, row, true);
    auto start = std::find(row.begin(), row.end(), after);
    // Puts `after` at the end, so pressing the same letter again goes on to the next control that
    // has it: A B C D with `after` = B becomes C D A B.
    if (start != row.end()) std::rotate(row.begin(), start + 1, row.end());
    for (size_t i = 0; i < row.size(); ++i) {
        if (takesLetters(row[i]) || prefixLetter(GetWindowText(row[i])) != foldCase(letter)) continue;
        if (!isLabel(row[i])) {
            if (reachable(row[i])) return row[i];
            continue;
        }
        // A label belongs to the next control, also while that is disabled.
        const HWND next = step(row, row[i], false, [](HWND window) { return has(window, WS_TABSTOP); });
        if (next != row[i] && reachable(next)) return next;
    }
    return nullptr;
}
