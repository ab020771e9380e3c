// A class for tree views. Null stands for no item.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/tree_view.h"

#pragma GCC visibility push(default)

class CTreeCtrl : public CWnd {
public:
    CTreeCtrl()
        : CWnd("TreeView") {}

    // ---- items ----
    HTREEITEM InsertItem(const TVINSERTSTRUCT& insert) {
        return item(SendMessage(*this, TVM_INSERTITEM, 0, LPARAM(&insert)));
    }
    HTREEITEM InsertItem(std::string_view text, HTREEITEM parent = TVI_ROOT, HTREEITEM behind = TVI_LAST);
    // Including all descendants.
    bool DeleteItem(HTREEITEM item) { return SendMessage(*this, TVM_DELETEITEM, 0, LPARAM(item)); }
    bool DeleteAllItems() { return DeleteItem(TVI_ROOT); }
    int GetCount() const { return int(SendMessage(*this, TVM_GETCOUNT)); }
    bool GetItem(TVITEM& item) const { return SendMessage(*this, TVM_GETITEM, 0, LPARAM(&item)); }
    bool SetItem(const TVITEM& item) { return SendMessage(*this, TVM_SETITEM, 0, LPARAM(&item)); }
    std::string GetItemText(HTREEITEM item) const;
    void SetItemText(HTREEITEM item, std::string_view text);
    LPARAM GetItemData(HTREEITEM item) const;
    void SetItemData(HTREEITEM item, LPARAM data);
    UINT GetItemState(HTREEITEM item, UINT mask) const;
    bool SortChildren(const TVSORTCB& sort) { return SendMessage(*this, TVM_SORTCHILDRENCB, 0, LPARAM(&sort)); }

    // ---- neighbours ----
    HTREEITEM GetNextItem(HTREEITEM from, UINT relation) const { // TVGN_...
        return item(SendMessage(*this, TVM_GETNEXTITEM, relation, LPARAM(from)));
    }
    HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
    HTREEITEM GetChildItem(HTREEITEM parent) const { return GetNextItem(parent, TVGN_CHILD); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }

    // ---- what is shown ----
    bool SelectItem(HTREEITEM item) { return SendMessage(*this, TVM_SELECTITEM, TVGN_CARET, LPARAM(item)); }
    bool SelectDropTarget(HTREEITEM item) { return SendMessage(*this, TVM_SELECTITEM, TVGN_DROPHILITE, LPARAM(item)); }
    bool Expand(HTREEITEM item, UINT how) { return SendMessage(*this, TVM_EXPAND, how, LPARAM(item)); } // TVE_...
    bool EnsureVisible(HTREEITEM item) { return SendMessage(*this, TVM_ENSUREVISIBLE, 0, LPARAM(item)); }
    RECT GetItemRect(HTREEITEM item, WPARAM part = TVIR_BOUNDS) const; // empty if the item isn't displayed
    HTREEITEM HitTest(TVHITTESTINFO& place) const { return item(SendMessage(*this, TVM_HITTEST, 0, LPARAM(&place))); }
    HWND EditLabel(HTREEITEM item) { return HWND(SendMessage(*this, TVM_EDITLABEL, 0, LPARAM(item))); }
    HWND GetEditControl() const { return HWND(SendMessage(*this, TVM_GETEDITCONTROL)); }
    void SetImageList(HIMAGELIST images) {
        SendMessage(*this, TVM_SETIMAGELIST, 0, LPARAM(images));
    } // the caller keeps the ownership

private:
    static HTREEITEM item(LRESULT answer) { return reinterpret_cast<HTREEITEM>(answer); }
};

#pragma GCC visibility pop
