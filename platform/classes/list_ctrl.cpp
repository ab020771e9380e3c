#include "platform/classes/list_ctrl.h"

#include <algorithm>

RECT CHeaderCtrl::GetItemRect(int index) const {
    RECT rect;
    SendMessage(*this, HDM_GETITEMRECT, WPARAM(index), LPARAM(&rect));
    return rect;
}

std::vector<int> CHeaderCtrl::GetOrderArray() const {
    std::vector<int> items(size_t(std::max(GetItemCount(), 0)));
    SendMessage(*this, HDM_GETORDERARRAY, items.size(), LPARAM(items.data()));
    return items;
}

bool CHeaderCtrl::SetOrderArray(const std::vector<int>& items) {
    return SendMessage(*this, HDM_SETORDERARRAY, items.size(), LPARAM(items.data()));
}

int CListCtrl::InsertItem(int index, std::string_view text, int image) {
    LVITEM item{LVIF_TEXT, index};
    item.pszText = text;
    if (image != I_IMAGENONE) {
        item.mask |= LVIF_IMAGE;
        item.iImage = image;
    }
    return InsertItem(item);
}

std::string CListCtrl::GetItemText(int index, int column) const {
    LVITEM item{LVIF_TEXT, index, column};
    SendMessage(*this, LVM_GETITEMTEXT, WPARAM(index), LPARAM(&item));
    return item.pszText;
}

void CListCtrl::SetItemText(int index, int column, std::string_view text) {
    LVITEM item{LVIF_TEXT, index, column};
    item.pszText = text;
    SendMessage(*this, LVM_SETITEMTEXT, WPARAM(index), LPARAM(&item));
}

LPARAM CListCtrl::GetItemData(int index) const {
    LVITEM item{LVIF_PARAM, index};
    GetItem(item);
    return item.lParam;
}

void CListCtrl::SetItemData(int index, LPARAM data) {
    LVITEM item{LVIF_PARAM, index};
    item.lParam = data;
    SetItem(item);
}

void CListCtrl::SetItemState(int index, UINT state, UINT mask) {
    LVITEM item{LVIF_STATE, index, 0, state, mask};
    SendMessage(*this, LVM_SETITEMSTATE, WPARAM(intptr_t(index)), LPARAM(&item));
}

std::vector<int> CListCtrl::GetSelectedItems() const {
    std::vector<int> items;
    for (int item = -1; (item = GetNextItem(item, LVNI_SELECTED)) >= 0;)
        items.push_back(item);
    return items;
}

RECT CListCtrl::GetItemRect(int index, int part) const {
    RECT rect{part, 0, 0, 0};
    if (!SendMessage(*this, LVM_GETITEMRECT, WPARAM(index), LPARAM(&rect))) return {};
    return rect;
}

int CListCtrl::InsertColumn(int index, std::string_view text, int width, int format) {
    LVCOLUMN column{LVCF_TEXT | LVCF_WIDTH | LVCF_FMT | LVCF_SUBITEM, format, width};
    column.pszText = text;
    column.iSubItem = index;
    return InsertColumn(index, column);
}
