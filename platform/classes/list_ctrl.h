// Classes for list views and headers.
#pragma once

#include <vector>

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/header.h"
#include "platform/windows/controls/list_view.h"

#pragma GCC visibility push(default)

class CHeaderCtrl : public CWnd {
public:
    CHeaderCtrl()
        : CWnd("Header") {}
    int GetItemCount() const { return int(SendMessage(*this, HDM_GETITEMCOUNT)); }
    bool GetItem(int index, HDITEM& item) const {
        return SendMessage(*this, HDM_GETITEM, WPARAM(index), LPARAM(&item));
    }
    bool SetItem(int index, const HDITEM& item) {
        return SendMessage(*this, HDM_SETITEM, WPARAM(index), LPARAM(&item));
    }
    int InsertItem(int index, const HDITEM& item) {
        return int(SendMessage(*this, HDM_INSERTITEM, WPARAM(index), LPARAM(&item)));
    }
    bool DeleteItem(int index) { return SendMessage(*this, HDM_DELETEITEM, WPARAM(index)); }
    RECT GetItemRect(int index) const;
    int HitTest(HDHITTESTINFO& place) const { return int(SendMessage(*this, HDM_HITTEST, 0, LPARAM(&place))); }
    std::vector<int> GetOrderArray() const; // the columns from left to right
    bool SetOrderArray(const std::vector<int>& items);
};

class CListCtrl : public CWnd { // index -1 = no item
public:
    CListCtrl()
        : CWnd("ListView") {}

    // ---- items ----
    int GetItemCount() const { return int(SendMessage(*this, LVM_GETITEMCOUNT)); }
    int InsertItem(const LVITEM& item) { return int(SendMessage(*this, LVM_INSERTITEM, 0, LPARAM(&item))); }
    int InsertItem(int index, std::string_view text, int image = I_IMAGENONE);
    bool GetItem(LVITEM& item) const { return SendMessage(*this, LVM_GETITEM, 0, LPARAM(&item)); }
    bool SetItem(const LVITEM& item) { return SendMessage(*this, LVM_SETITEM, 0, LPARAM(&item)); }
    bool DeleteItem(int index) { return SendMessage(*this, LVM_DELETEITEM, WPARAM(index)); }
    bool DeleteAllItems() { return SendMessage(*this, LVM_DELETEALLITEMS); }
    std::string GetItemText(int index, int column) const;
    void SetItemText(int index, int column, std::string_view text);
    LPARAM GetItemData(int index) const;
    void SetItemData(int index, LPARAM data);
    void SortItems(PFNLVCOMPARE compare, LPARAM sort) {
        SendMessage(*this, LVM_SORTITEMS, WPARAM(sort), LPARAM(compare));
    }

    // ---- states; the parent is notified of each change ----
    UINT GetItemState(int index, UINT mask) const {
        return UINT(SendMessage(*this, LVM_GETITEMSTATE, WPARAM(index), LPARAM(mask)));
    }
    void SetItemState(int index, UINT state, UINT mask); // index -1: all items
    int GetNextItem(int behind, UINT states) const {     // states: LVNI_...
        return int(SendMessage(*this, LVM_GETNEXTITEM, WPARAM(intptr_t(behind)), LPARAM(states)));
    }
    int GetSelectedCount() const { return int(SendMessage(*this, LVM_GETSELECTEDCOUNT)); }
    std::vector<int> GetSelectedItems() const;
    bool GetCheck(int index) const { return GetItemState(index, LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2); }
    void SetCheck(int index, bool on) { SetItemState(index, INDEXTOSTATEIMAGEMASK(on ? 2 : 1), LVIS_STATEIMAGEMASK); }

    // ---- places ----
    bool EnsureVisible(int index, bool partIsEnough = false) {
        return SendMessage(*this, LVM_ENSUREVISIBLE, WPARAM(index), partIsEnough);
    }
    RECT GetItemRect(int index, int part = LVIR_BOUNDS) const;
    int HitTest(LVHITTESTINFO& place) const { return int(SendMessage(*this, LVM_HITTEST, 0, LPARAM(&place))); }
    HWND EditLabel(int index) { return HWND(SendMessage(*this, LVM_EDITLABEL, WPARAM(index))); }

    // ---- columns ----
    int InsertColumn(int index, const LVCOLUMN& column) {
        return int(SendMessage(*this, LVM_INSERTCOLUMN, WPARAM(index), LPARAM(&column)));
    }
    int InsertColumn(int index, std::string_view text, int width, int format = LVCFMT_LEFT);
    int GetColumnWidth(int index) const { return int(SendMessage(*this, LVM_GETCOLUMNWIDTH, WPARAM(index))); }
    bool SetColumnWidth(int index, int width) { return SendMessage(*this, LVM_SETCOLUMNWIDTH, WPARAM(index), width); }
    HWND GetHeader() const { return HWND(SendMessage(*this, LVM_GETHEADER)); }

    void SetImageList(HIMAGELIST images, int kind) { // the caller keeps the ownership
        SendMessage(*this, LVM_SETIMAGELIST, WPARAM(kind), LPARAM(images));
    }
    void SetExtendedStyle(DWORD style) { SendMessage(*this, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LPARAM(style)); }
    void SetIconSpacing(int width, int height) { SendMessage(*this, LVM_SETICONSPACING, 0, MAKELPARAM(width, height)); }
};

#pragma GCC visibility pop
