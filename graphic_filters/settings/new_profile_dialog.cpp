/*
 * Passes a typed name and a chosen pattern profile to ProfileFile::add, which decides whether the
 * name will do. The dialog ends with IDOK only when add refuses nothing. Otherwise it tells the
 * reason and puts the focus back on the name, so that the user can correct it.
 */
#include "graphic_filters/settings/new_profile_dialog.h"

#include "FltGdi32Res_profiles_ids.h"
#include "graphic_filters/settings/texts.h"
#include "platform/classes/choice_controls.h"
#include "platform/windows/controls/edit.h"

namespace ids = FltGdi32Res_ids;

NewProfileDialog::NewProfileDialog(ProfileFile& file, HWND owner)
    : CDialog(ids::NewProfileDialog, owner, filterTexts())
    , file(file) {}

bool NewProfileDialog::OnInitDialog() {
    constexpr int longestName = 258;
    SendDlgItemMessage(*this, ids::ProfileName, EM_LIMITTEXT, longestName);
    CComboBox patterns;
    patterns.Attach(GetDlgItem(*this, ids::TemplateProfile));
    for (const std::string& name : file.profiles())
        patterns.AddString(name);
    // The current profile is the first proposal. The match is exact because a search by prefix
    // could take "Print 2" for "Print".
    patterns.SetCurSel(patterns.FindStringExact(file.current()));
    patterns.Detach();
    return true;
}

void NewProfileDialog::OnOK() {
    const std::string name = GetDlgItemText(*this, ids::ProfileName);
    UINT refusal = 0;
    switch (file.add(name, GetDlgItemText(*this, ids::TemplateProfile))) {
    case ProfileFile::Refusal::None: EndDialog(*this, IDOK); return;
    case ProfileFile::Refusal::Empty: refusal = ids::ProfileNeedsName; break;
    case ProfileFile::Refusal::Used: refusal = ids::ProfileNameUsed; break;
    case ProfileFile::Refusal::Signs: refusal = ids::ProfileNameSigns; break;
    }
    MessageBox(*this, filterText(refusal), GetWindowText(*this), MB_ICONEXCLAMATION);
    SetFocus(GetDlgItem(*this, ids::ProfileName));
}
