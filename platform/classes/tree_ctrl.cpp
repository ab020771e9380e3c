#include "platform/classes/tree_ctrl.h"

HTREEITEM CTreeCtrl::InsertItem(std::string_view text, HTREEITEM parent, HTREEITEM behind) {
    TVINSERTSTRUCT insert{parent, behind, {TVIF_TEXT}};
    insert.item.pszText = text;
    return InsertItem(insert);
}

std::string CTreeCtrl::GetItemText(HTREEITEM item) const {
    TVITEM wanted{TVIF_TEXT, item};
    GetItem(wanted);
    return wanted.pszText;
}

void CTreeCtrl::SetItemText(HTREEITEM item, std::string_view text) {
    TVITEM changed{TVIF_TEXT, item};
    changed.pszText = text;
    SetItem(changed);
}

LPARAM CTreeCtrl::GetItemData(HTREEITEM item) const {
    TVITEM wanted{TVIF_PARAM, item};
    GetItem(wanted);
    return wanted.lParam;
}

void CTreeCtrl::SetItemData(HTREEITEM item, LPARAM data) {
    TVITEM changed{TVIF_PARAM, item};
    changed.lParam = data;
    SetItem(changed);
}

UINT CTreeCtrl::GetItemState(HTREEITEM item, UINT mask) const {
    TVITEM wanted{TVIF_STATE, item, 0, mask};
    return GetItem(wanted) ? wanted.state & mask : 0;
}

RECT CTreeCtrl::GetItemRect(HTREEITEM item, WPARAM part) const {
    TVITEMRECT place{item, {}};
    return SendMessage(*this, TVM_GETITEMRECT, part, LPARAM(&place)) ? place.rect : RECT{};
}
