/*
 * Both dialogs fill their controls when they open and copy the result into a public member on OK,
 * where the caller reads it after DoModal. They don't change the stored workspaces themselves.
 */
#include "photo_browser/shell/workspace_dialogs.h"

#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/shell/workspaces.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/edit.h"

namespace ids = KPX5Res_ids;

CWorkspaceNameDialog::CWorkspaceNameDialog(HWND owner, std::string proposed)
    : CDialog(ids::WorkspaceNameDialog, owner)
    , name(std::move(proposed)) {}

bool CWorkspaceNameDialog::OnInitDialog() {
    SetDlgItemText(*this, ids::WorkspaceNameField, name);
    SendDlgItemMessage(*this, ids::WorkspaceNameField, EM_SETSEL, 0, -1);
    SetFocus(GetDlgItem(*this, ids::WorkspaceNameField));
    // False keeps the focus that was just set; true would let the system choose the first control.
    return false;
}

void CWorkspaceNameDialog::OnOK() {
    name = GetDlgItemText(*this, ids::WorkspaceNameField);
    if (!name.empty()) {
        CDialog::OnOK();
        return;
    }
    // The base class isn't called here, so the dialog stays open until there is a name or the user
    // cancels.
    AppMessageBoxId(*this, ids::WorkspaceNeedsName);
    SetFocus(GetDlgItem(*this, ids::WorkspaceNameField));
}

CWorkspaceChooseDialog::CWorkspaceChooseDialog(HWND owner)
    : CDialog(ids::WorkspaceChooseDialog, owner) {}

bool CWorkspaceChooseDialog::OnInitDialog() {
    // The position in the list serves as the index for DeleteWorkspace, so the order must stay
    // that of LoadWorkspaces. Names wouldn't do, as several workspaces can share one.
    for (const Workspace& each : LoadWorkspaces())
        SendDlgItemMessage(*this, ids::WorkspaceList, CB_ADDSTRING, 0, LPARAM(each.name.c_str()));
    SendDlgItemMessage(*this, ids::WorkspaceList, CB_SETCURSEL, 0);
    return true;
}

void CWorkspaceChooseDialog::OnOK() {
    // Gives CB_ERR, which is -1, if nothing is selected.
    chosen = int(SendDlgItemMessage(*this, ids::WorkspaceList, CB_GETCURSEL));
    CDialog::OnOK();
}
