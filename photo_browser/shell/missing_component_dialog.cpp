#include "photo_browser/shell/missing_component_dialog.h"

#include "KPX5Res_about_ids.h"
#include "photo_browser/base/application.h"

namespace ids = KPX5Res_ids;

CMissingComponentDialog::CMissingComponentDialog(HWND parent)
    : CDialog(ids::MissingComponentDialog, parent) {}

void CMissingComponentDialog::DoDataExchange(CDataExchange& data) { DDX_Control(data, ids::ComponentLink, link); }

bool CMissingComponentDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    const std::string address = GetAppText(ids::ComponentAddress);
    link.ModifyLinkStyle(0, LinkHot);
    link.SetURL(address);
    if (!address.empty()) return true;
    for (const int control : {ids::ComponentLink, int(IDOK)})
        ShowWindow(GetDlgItem(*this, control), SW_HIDE);
    SendMessage(*this, DM_SETDEFID, IDCANCEL);
    SetFocus(GetDlgItem(*this, IDCANCEL));
    return false;
}

void CMissingComponentDialog::OnOK() {
    link.FollowLink();
    CDialog::OnOK();
}
