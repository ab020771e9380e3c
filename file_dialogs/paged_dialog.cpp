#include "file_dialogs/paged_dialog.h"

#include "file_dialogs/state.h"
#include "platform/windows/dialogs/property_sheet.h"
#include "platform/windows/resources.h"

PagedDialog::PagedDialog(UINT templateId, HWND owner)
    : CDialog(templateId, owner, ownTexts()) {}

const MessageMap& PagedDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), notify(TCN_SELCHANGE, &PagedDialog::OnTab)};
    return map;
}

bool PagedDialog::addPages(int tabControl, std::span<const UINT> titles, int first) {
    tabs.Attach(GetDlgItem(*this, tabControl));
    for (const UINT title : titles)
        tabs.InsertItem(tabs.GetItemCount(), LoadString(ownTexts(), title));
    showPage(first);
    return false;
}

void PagedDialog::showPage(int index) {
    page = index;
    tabs.SetCurSel(index);
    ShowDialogPage(*this, index);
    SetFocus(GetNextDlgTabItem(*this, tabs, false));
}

void PagedDialog::OnTab() {
    page = tabs.GetCurSel();
    ShowDialogPage(*this, page);
}

// As in property sheets.
bool PagedDialog::PreTranslateMessage(MSG& message) {
    const int step = PageStepOf(message), count = tabs.GetItemCount();
    if (!step) return CDialog::PreTranslateMessage(message);
    showPage((page + step + count) % count);
    return true;
}
