/*
 * Ties the entries of a combo box to numeric codes, which are kept as item data. FillCodes selects
 * an entry and returns the code in effect, so callers can write it straight back to their setting.
 * ChosenCode reads it again after the user has chosen.
 */
#include "photo_browser/filters/format_lists.h"

#include <algorithm>

#include "photo_browser/base/application.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/window.h"

int FillCodes(HWND list, const std::vector<CodeEntry>& entries, int wanted, int otherwise) {
    SendMessage(list, CB_RESETCONTENT);
    for (const CodeEntry& entry : entries) {
        const LRESULT index = SendMessage(list, CB_ADDSTRING, 0, LPARAM(GetAppText(entry.text).c_str()));
        SendMessage(list, CB_SETITEMDATA, WPARAM(index), entry.code);
    }
    EnableWindow(list, !entries.empty());
    if (entries.empty()) return wanted;
    const auto place = [&](int code) { return std::ranges::find(entries, code, &CodeEntry::code); };
    auto chosen = place(wanted);
    // With the codes 1, 24 and 8, a wanted 4 and otherwise 8, this selects 8.
    if (chosen == entries.end()) chosen = place(otherwise);
    if (chosen == entries.end()) chosen = entries.begin();
    // The position in `entries` serves as list index, so the combo box must not sort its entries.
    SendMessage(list, CB_SETCURSEL, WPARAM(chosen - entries.begin()));
    return chosen->code;
}

int ChosenCode(HWND list, int missing) {
    const LRESULT index = SendMessage(list, CB_GETCURSEL);
    // CB_GETCURSEL gives -1 if nothing is selected, as in an empty list.
    return index < 0 ? missing : int(SendMessage(list, CB_GETITEMDATA, WPARAM(index)));
}
