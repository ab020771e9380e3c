#include "photo_browser/widgets/history_combo.h"

#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "platform/base/text.h"

namespace {
constexpr int mostEntries = 10;
const std::string noEntry = "\n"; // nobody can type it
} // namespace

void CHistoryEdit::AppendText(const std::string& text) {
    const int end = int(GetWindowText(*this).size());
    SetSel(end, end);
    SendMessage(*this, EM_SCROLLCARET);
    ReplaceSel(text, true);
}

void CHistoryCombo::SubclassEdit() {
    if (!edit && GetEdit()) edit.Attach(GetEdit());
}

void CHistoryCombo::LoadHistory(const std::string& valueName, int defaultTextId) {
    section = "History\\" + valueName;
    for (int i = 0; i < mostEntries; ++i) {
        const std::string entry = SettingsReadString(section, std::to_string(i), noEntry);
        if (entry == noEntry) break;
        AddString(entry);
    }
    if (defaultTextId != -1 && GetCount() == 0) AddEntry(GetAppText(UINT(defaultTextId)), true);
    SetCurSel(SettingsReadDword(section, "TopStringSelected", 1) ? 0 : -1);
}

void CHistoryCombo::SaveHistory() {
    SettingsDeleteKeyTree(section);
    const std::string typed = GetWindowText(*this);
    std::vector<std::string> entries;
    if (!typed.empty()) entries.push_back(typed);
    for (int i = topIsDefault; i < GetCount(); ++i)
        if (const std::string item = GetText(i); !equalNoCase(item, typed)) entries.push_back(item);
    for (size_t i = 0; i < entries.size() && i < mostEntries; ++i)
        SettingsWriteString(section, std::to_string(i), entries[i]);
    SettingsWriteDword(section, "TopStringSelected", !typed.empty());
}

void CHistoryCombo::AddEntry(const std::string& text, bool asDefault) {
    const int limit = mostEntries + (topIsDefault || asDefault);
    if (std::exchange(topIsDefault, false)) DeleteString(0);
    if (const int known = FindStringExact(text); known >= 0) {
        if (GetText(known) != text) { // the old one may name another folder
            DeleteString(known);
            InsertString(known, text);
        }
        SetCurSel(known);
        return;
    }
    InsertString(0, text);
    SetCurSel(0);
    if (GetCount() > limit) DeleteString(GetCount() - 1);
    topIsDefault = asDefault;
}
