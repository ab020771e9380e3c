/*
 * Offers a pattern field with a history and four ways to use the matches, one of them proposed by
 * the caller. Both results are stored only by OK, so callers read them after DoModal() has
 * returned IDOK.
 */
#include "photo_browser/browser/select_dialog.h"

#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/settings.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = KPX5Res_ids;

namespace {
// In the order of PatternUse.
constexpr int choices[] = {ids::SelectMatches, ids::AddMatches, ids::RemoveMatches, ids::KeepMatches};
} // namespace

CSelectDialog::CSelectDialog(HWND owner, PatternUse proposed)
    : CDialog(ids::SelectDialog, owner)
    , use(proposed) {}

bool CSelectDialog::OnInitDialog() {
    patterns.Attach(GetDlgItem(*this, ids::PatternField));
    patterns.LoadHistory("Wildcard", ids::AnyName);
    CheckDlgButton(*this, choices[int(use)], true);
    SetFocus(patterns);
    // False keeps the focus set above; true would let the dialog choose it.
    return false;
}

void CSelectDialog::OnOK() {
    for (int i = 0; i < int(std::size(choices)); ++i)
        if (IsDlgButtonChecked(*this, choices[i])) use = PatternUse(i);
    SettingsWriteInt("Dialogs\\Select", "SelectType", int(use));
    pattern = GetWindowText(patterns);
    patterns.SaveHistory();
    CDialog::OnOK();
}
