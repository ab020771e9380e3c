#include "platform/classes/choice_controls.h"

#include "platform/windows/dialogs/dialog.h"

HWND CComboBox::GetEdit() const { return GetDlgItem(*this, comboEditId); }

std::vector<int> CListBox::GetSelItems() const {
    std::vector<int> items(size_t(std::max<LRESULT>(SendMessage(*this, LB_GETSELCOUNT), 0)));
    SendMessage(*this, LB_GETSELITEMS, items.size(), LPARAM(items.data()));
    return items;
}
