/*
 * Tells the user in a modal dialog that filter support is missing, and links to a help page if the
 * resources contain an address. Without one, the link and the OK button are taken out of the
 * template before the dialog is created, so the later steps leave the link alone too.
 */
#include "photo_browser/shell/missing_component_dialog.h"

#include "KPX5Res_about_ids.h"
#include "interface/dialog_elements.h"
#include "interface/modal_state.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "platform/windows/controls/control_styles.h"

namespace ids = KPX5Res_ids;

CMissingComponentDialog::CMissingComponentDialog(HWND parent)
    : CDialog(ids::MissingComponentDialog, parent)
    , address(GetAppText(ids::ComponentAddress)) {}

void CMissingComponentDialog::PrepareTemplate(DialogTemplate& description) {
    if (!address.empty()) return;
    for (const int control : {ids::ComponentLink, int(IDOK)})
        RemoveElement(description.children, control);
    // With OK removed, Cancel becomes the default button, so that Enter still closes the dialog.
    FindElement(description.children, IDCANCEL)->style |= BS_DEFPUSHBUTTON;
}

void CMissingComponentDialog::DoDataExchange(CDataExchange& data) {
    if (!address.empty()) DDX_Control(data, ids::ComponentLink, link);
}

bool CMissingComponentDialog::OnInitDialog() {
    const bool isFocusFree = CDialog::OnInitDialog();
    if (address.empty()) return isFocusFree;
    link.ModifyLinkStyle(0, LinkHot);
    link.SetURL(address);
    return isFocusFree;
}

void CMissingComponentDialog::OnOK() {
    link.FollowLink();
    CDialog::OnOK();
}

bool HasFilterSupport(HWND owner, const CAppContext& context) {
    if (!context.IsFilterSupportMissing()) return true;
    const ModalScope modal(owner);
    CMissingComponentDialog(owner).DoModal();
    return false;
}
