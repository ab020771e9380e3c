/*
 * Controls the life of a preferences page: it fills the controls, reads them back after each
 * change by the user and has changed values applied. The derived pages supply the steps, and this
 * class fixes their order. `showing` is set while the page itself fills the controls, so that the
 * notifications this causes aren't taken for the user's.
 */
#include "photo_browser/preferences/setup_page.h"

#include <utility>

#include "KPX5Res_preferences_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/windows/controls/edit.h"

CSetupPage::CSetupPage(UINT templateId, CAppContext& context)
    : CPropertyPage(templateId)
    , context(context) {}

bool CSetupPage::OnInitDialog() {
    showing = true; // ignores notifications until all controls are filled
    CPropertyPage::OnInitDialog();
    // The lists must be filled before ReadValues, which on some pages looks up positions in them.
    PrepareControls();
    ReadValues();
    KeepApplied();
    ShowValues();
    return true;
}

void CSetupPage::ShowValues() {
    showing = true;
    UpdateData(Exchange::Load);
    showing = false;
    OnValuesChanged();
}

void CSetupPage::TakeValues() {
    UpdateData(Exchange::Save);
    OnValuesChanged();
    // Compares the values instead of just reporting a change, so Apply is disabled again when the
    // user takes a change back by hand.
    SetModified(IsChanged());
}

Answer CSetupPage::OnCommand(UINT id, int code, HWND control) {
    // The sheet sends this command without a control, which tells it apart from a notification of
    // a control with the same number.
    if (id == SetupDefaults && !control) {
        UseDefaults();
        ShowValues();
        SetModified(IsChanged());
        return 0;
    }
    Answer answer = CPropertyPage::OnCommand(id, code, control);
    const bool isChange = code == BN_CLICKED || code == CBN_SELCHANGE || code == EN_CHANGE || code == CLBN_CHKCHANGE;
    if (isChange && !showing && GetDlgItem(*this, int(id))) {
        // The controls are read twice: OnUserChange needs current values, and it may set other
        // controls, which TakeValues then reads.
        UpdateData(Exchange::Save);
        OnUserChange(int(id));
        TakeValues();
    }
    return answer;
}

bool CSetupPage::OnApply() {
    if (!UpdateData(Exchange::Save)) return false;
    if (IsChanged()) {
        // After a failure KeepApplied is skipped, so the values still count as changed and can be
        // applied again.
        if (!ApplyValues()) return false;
        KeepApplied();
    }
    SetModified(false);
    return true;
}

void CSetupPage::PrepareBrowseButton(CImageButton& button, int id) {
    SetWindowText(GetDlgItem(*this, id), GetAppText(KPX5Res_ids::BrowseTip));
    button.SetImages(BrowsePicture, toolPictureMask);
    button.Attach(GetDlgItem(*this, id));
}

bool CSetupPage::BrowseFor(int field, UINT title) {
    std::string folder = GetDlgItemText(*this, field);
    if (!BrowseForFolder(*this, title, folder)) return false;
    SetDlgItemText(*this, field, folder);
    return true;
}

void DDX_CheckStates(CDataExchange& data, CCheckList& list, CheckStates& states) {
    // Saving takes the length from the list, but loading takes it from `states`. A page must
    // therefore have one state for each item before it calls ShowValues.
    if (data.saves()) states.assign(size_t(list.GetCount()), 0);
    for (size_t i = 0; i < states.size(); ++i)
        if (data.saves())
            states[i] = list.GetCheck(int(i));
        else
            list.SetCheck(int(i), states[i]);
}
