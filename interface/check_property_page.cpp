/*
 * Stores whether a page is on and, if wanted, lets the sheet update the check box in the tab. A
 * message from the tab takes the same way without that update, since the check box has changed
 * already.
 */
#include "interface/check_property_page.h"

#include "interface/own_messages.h"
#include "interface/resize_property_sheet.h"

const MessageMap& CCheckPropertyPage::GetMessageMap() const {
    static const MessageMap map{CPropertyPage::GetMessageMap(),
                                on<MSG_TAB_SWITCHED>(&CCheckPropertyPage::OnTabSwitched)};
    return map;
}

int CCheckPropertyPage::SetEnabled(bool on, bool updateTab) {
    enabled = on;
    // The cast gives null for a sheet of another class; the state is stored nevertheless, and the
    // result is 0.
    const auto* sheet = updateTab ? dynamic_cast<const CResizePropertySheet*>(GetSheet()) : nullptr;
    return sheet && sheet->ShowState(sheet->GetPageIndex(*this));
}

void CCheckPropertyPage::OnTabSwitched(bool on) { SetEnabled(on, false); }
