/*
 * Filters what is typed into a combo box for file names and keeps its list of patterns in the
 * settings. SubclassEdit() has to run first: it attaches `edit`, whose text the filter reads and
 * replaces and which opens the placeholder menu on a right click. LoadPatterns() fills the list;
 * SavePatterns() adds the present text to it and writes it back.
 */
#include "photo_browser/filters/pattern_combo.h"

#include <algorithm>

#include "KPX5Res_conversion_steps_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/placeholder_menu.h"

namespace {
constexpr int longestPattern = 255, mostPatterns = 10;

bool isForbidden(char letter) { return notInFileNames.find(letter) != std::string_view::npos; }
} // namespace

const MessageMap& CPatternEdit::GetMessageMap() const {
    static const MessageMap map{CHistoryEdit::GetMessageMap(), on<WM_RBUTTONUP>(&CPatternEdit::OnRButtonUp)};
    return map;
}

void CPatternEdit::OnRButtonUp(UINT, POINT point) {
    ClientToScreen(*this, &point);
    if (const auto chosen = AskPlaceholder(KPX5Res_ids::NamePatternMenu, *this, point)) ReplaceSel(chosen->text, true);
}

const MessageMap& CFileNameCombo::GetMessageMap() const {
    static const MessageMap map{CComboBox::GetMessageMap(),
                                notice(EN_UPDATE, comboEditId, &CFileNameCombo::OnTextUpdate)};
    return map;
}

void CFileNameCombo::SubclassEdit() {
    if (edit || !GetEdit()) return;
    edit.Attach(GetEdit());
    edit.SetLimitText(longestPattern);
}

void CFileNameCombo::OnTextUpdate() {
    std::string typed = GetWindowText(edit);
    if (std::ranges::any_of(typed, isForbidden)) {
        // Has to be read before the text is replaced, since that resets the selection. Each end
        // then moves left by the number of forbidden characters in front of it: with the caret at
        // 3 in "a:b", one is removed and the caret goes to 2.
        const CEdit::Selection selection = edit.GetSel();
        const auto moved = [&](int at) {
            return at - int(std::ranges::count_if(typed.substr(0, size_t(at)), isForbidden));
        };
        const int start = moved(selection.start), end = moved(selection.end);
        std::erase_if(typed, isForbidden);
        SetWindowText(edit, typed); // calls this function again
        edit.SetSel(start, end);
        return;
    }
    Default();
}

void CFileNameCombo::LoadPatterns(std::string_view section, const std::string& prefix) {
    const int count = SettingsReadInt(section, prefix + "Count", 0, 0, mostPatterns);
    for (int i = 0; i < count; ++i)
        if (const std::string kept = SettingsReadString(section, prefix + std::to_string(i)); !kept.empty())
            AddString(kept);
}

void CFileNameCombo::SavePatterns(std::string_view section, const std::string& prefix) {
    const std::string typed = GetWindowText(*this);
    int known = 0;
    // A pattern that is already in the list stays where it is. A new one goes to the front, so
    // once there are more than ten, those at the end aren't written.
    while (known < GetCount() && GetText(known) != typed)
        ++known;
    if (!typed.empty() && known == GetCount()) InsertString(0, typed);
    const int count = std::min(GetCount(), mostPatterns);
    for (int i = 0; i < count; ++i)
        SettingsWriteString(section, prefix + std::to_string(i), GetText(i));
    SettingsWriteInt(section, prefix + "Count", count);
}
