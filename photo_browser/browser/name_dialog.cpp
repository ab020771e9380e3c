/*
 * Fills the dialog's only field with the proposed name, preselects the part likely to be replaced,
 * and writes the field back to the same member.
 */
#include "photo_browser/browser/name_dialog.h"

#include "KPX5Res_files_ids.h"
#include "photo_browser/base/application.h"
#include "platform/base/path.h"
#include "platform/windows/controls/edit.h"

namespace ids = KPX5Res_ids;

CNameDialog::CNameDialog(HWND owner, UINT titleId, std::string name)
    : CDialog(ids::NameDialog, owner)
    , name(std::move(name))
    , titleId(titleId) {}

void CNameDialog::DoDataExchange(CDataExchange& data) { DDX_Text(data, ids::NameField, name); }

bool CNameDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    SetWindowText(*this, GetAppText(titleId));
    const HWND field = GetDlgItem(*this, ids::NameField);
    SetFocus(field);
    // For "tree.jpg", 4 characters are selected, so typing replaces "tree" and keeps ".jpg".
    SendMessage(field, EM_SETSEL, 0, LPARAM((isFile ? path::baseName(name) : name).size()));
    // False keeps the focus set above; true would let the system choose it.
    return false;
}
