/*
 * Keeps the texts of a combo box in a section of the settings and lists them again later. The list
 * has two parts: first `offered` texts that are only suggestions, then the history. Whatever adds
 * or removes a text in the first part must keep `offered` in step, since GetHistory() and
 * SaveHistory() take it as the start of the history. LoadHistory() has to come before
 * SaveHistory(), because it sets the section that is rewritten.
 */
#include "photo_browser/widgets/history_combo.h"

#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"

namespace {
constexpr int mostEntries = 10;
const std::string noEntry = "\n"; // marks missing values, since users can't type it
} // namespace

void CHistoryEdit::AppendText(const std::string& text) {
    const int end = int(GetWindowText(*this).size());
    // ReplaceSel() replaces what is selected, so an empty selection at the end makes it append.
    SetSel(end, end);
    SendMessage(*this, EM_SCROLLCARET);
    ReplaceSel(text, true);
}

void CHistoryCombo::SubclassEdit() {
    if (!edit && GetEdit()) edit.Attach(GetEdit());
}

void CHistoryCombo::LoadHistory(const std::string& valueName, int defaultTextId, const std::string& copied) {
    section = "History\\" + valueName;
    constexpr DWORD missing = 2;
    // SaveHistory() writes only 0 or 1 here, so reading 2 means that this history was never
    // stored.
    const bool isNew = SettingsReadDword(section, "TopStringSelected", missing) == missing;
    const std::string from = isNew && !copied.empty() ? "History\\" + copied : section;
    for (int i = 0; i < mostEntries; ++i) {
        const std::string entry = SettingsReadString(from, std::to_string(i), noEntry);
        if (entry == noEntry) break;
        AddString(entry);
    }
    if (defaultTextId != -1 && GetCount() == 0) AddEntry(GetAppText(UINT(defaultTextId)), true);
    SetCurSel(SettingsReadDword(from, "TopStringSelected", 1) ? 0 : -1);
}

// The dialog may stay open and save again, with another text in the field, so the list keeps this one. The user may go
// on typing, so the selection and the caret are restored: changing the list writes the field anew.
void CHistoryCombo::SaveHistory() {
    const std::string typed = GetWindowText(*this);
    if (!typed.empty()) {
        const HWND field = GetEdit();
        int start = 0, end = 0, caret = 0;
        SendMessage(field, EM_GETSEL, WPARAM(&start), LPARAM(&end));
        SendMessage(field, EM_SETSEL, WPARAM(-1)); // leaves only the caret
        SendMessage(field, EM_GETSEL, WPARAM(&caret));
        // The search ignores case, so another spelling of the text is replaced. If it was an
        // offered one, the history now begins one place earlier: with two offers and a match at 1,
        // the text goes to 1, right behind the remaining offer.
        if (const int known = FindStringExact(typed); known >= 0) {
            DeleteString(known);
            if (known < offered) --offered;
        }
        InsertString(offered, typed);
        SetCurSel(offered);
        // The second position gets the caret. If 3 to 8 was selected with the caret at 3, this
        // selects from 8 to 3.
        SendMessage(field, EM_SETSEL, WPARAM(caret == start ? end : start), caret);
    }
    // Removes entries that a longer history left behind; LoadHistory() would read on into them.
    SettingsDeleteKeyTree(section);
    const std::vector<std::string> entries = GetHistory();
    for (size_t i = 0; i < entries.size() && i < mostEntries; ++i)
        SettingsWriteString(section, std::to_string(i), entries[i]);
    SettingsWriteDword(section, "TopStringSelected", !typed.empty());
}

int CHistoryCombo::put(const std::string& text, int place) {
    const int known = FindStringExact(text);
    if (known >= 0 && GetText(known) == text) return known;
    if (known >= 0) DeleteString(place = known); // differs in case only, but may name another folder
    InsertString(place, text);
    return place;
}

void CHistoryCombo::dropOffers() {
    for (; offered > 0; --offered)
        DeleteString(0);
}

void CHistoryCombo::AddEntry(const std::string& text, bool asDefault) {
    if (asDefault) return Offer({text}, text);
    dropOffers();
    SetCurSel(put(text, 0));
    // The offers are gone, so the count is that of the history alone, and an eleventh entry pushes
    // out the oldest.
    if (GetCount() > mostEntries) DeleteString(GetCount() - 1);
}

void CHistoryCombo::Offer(const std::vector<std::string>& texts, const std::string& chosen) {
    dropOffers();
    for (const std::string& text : texts) {
        const int before = GetCount();
        put(text, offered);
        // put() adds nothing if the text is already in the list. A text found in the history stays
        // there and must not be counted as an offer.
        offered += GetCount() - before;
    }
    SetCurSel(FindStringExact(chosen));
}

std::vector<std::string> CHistoryCombo::GetHistory() const {
    std::vector<std::string> history;
    for (int i = offered; i < GetCount(); ++i)
        history.push_back(GetText(i));
    return history;
}
