/*
 * Maps the three buttons to the results of the dialog: OnOK serves Keep, which equals IDOK,
 * OnDelete gives Delete, and OnCancel gives GoOn.
 */
#include "photo_browser/search/leave_search_dialog.h"

#include "KPX5Res_search_ids.h"

using namespace KPX5Res_ids;

CConfirmDialog::CConfirmDialog(HWND owner)
    : CDialog(LeaveSearchDialog, owner) {}

const MessageMap& CConfirmDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(KeepResults, &CConfirmDialog::OnOK),
        command(DeleteResults, &CConfirmDialog::OnDelete),
        command(GoOnSearching, &CConfirmDialog::OnCancel),
    };
    return map;
}
