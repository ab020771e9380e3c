// "TreeView": a hierarchy of items whose branches can be opened and closed. The caller may add the children of an item
// when it is opened for the first time. The parent is notified of each selection, also of those made by code, and of
// each item that is deleted, including its descendants.
#pragma once

#include <string>

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/custom_draw.h"

using HTREEITEM = struct HtreeitemTag*;
#define TREE_PLACE(number) (reinterpret_cast<HTREEITEM>(intptr_t(number)))
inline const HTREEITEM TVI_ROOT = TREE_PLACE(-0x10000), TVI_FIRST = TREE_PLACE(-0xFFFF), TVI_LAST = TREE_PLACE(-0xFFFE),
                       TVI_SORT = TREE_PLACE(-0xFFFD);
#undef TREE_PLACE

enum TreeViewMask : UINT {
    TVIF_TEXT = 1,
    TVIF_IMAGE = 2,
    TVIF_PARAM = 4,
    TVIF_STATE = 8,
    TVIF_HANDLE = 0x10,
    TVIF_SELECTEDIMAGE = 0x20,
    TVIF_CHILDREN = 0x40,
    TVIF_DI_SETITEM = 0x1000 // in an answer to TVN_GETDISPINFO: the tree may store the text
};
enum TreeViewState : UINT { TVIS_SELECTED = 2, TVIS_DROPHILITED = 8, TVIS_EXPANDED = 0x20, TVIS_EXPANDEDONCE = 0x40 };
constexpr int I_CHILDRENCALLBACK = -1; // the parent tells whether there are children when the item is displayed

struct TVITEM {
    UINT mask = 0;
    HTREEITEM hItem = nullptr;
    UINT state = 0, stateMask = 0;
    std::string pszText;
    int iImage = I_IMAGENONE, iSelectedImage = I_IMAGENONE;
    int cChildren = 0;
    LPARAM lParam = 0;
};
struct TVINSERTSTRUCT {
    HTREEITEM hParent = TVI_ROOT, hInsertAfter = TVI_LAST;
    TVITEM item;
};

enum TreeViewNext : UINT {
    TVGN_ROOT = 0,
    TVGN_NEXT = 1,
    TVGN_PREVIOUS = 2,
    TVGN_PARENT = 3,
    TVGN_CHILD = 4,
    TVGN_FIRSTVISIBLE = 5,
    TVGN_NEXTVISIBLE = 6,
    TVGN_PREVIOUSVISIBLE = 7,
    TVGN_DROPHILITE = 8,
    TVGN_CARET = 9
};
enum TreeViewExpand : UINT { TVE_COLLAPSE = 1, TVE_EXPAND = 2, TVE_TOGGLE = 3, TVE_COLLAPSERESET = 0x8000 };

enum TreeViewHit : UINT {
    TVHT_NOWHERE = 1,
    TVHT_ONITEMICON = 2,
    TVHT_ONITEMLABEL = 4,
    TVHT_ONITEMINDENT = 8,
    TVHT_ONITEMBUTTON = 0x10,
    TVHT_ONITEMRIGHT = 0x20,
    TVHT_ONITEM = 6
};
struct TVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    HTREEITEM hItem = nullptr;
};
enum TreeViewRect : WPARAM { TVIR_BOUNDS = 0, TVIR_LABEL = 1, TVIR_ICON = 2 };
struct TVITEMRECT {
    HTREEITEM hItem = nullptr;
    RECT rect;
};

struct TVSORTCB {
    HTREEITEM hParent = TVI_ROOT;
    int (*lpfnCompare)(LPARAM first, LPARAM second, LPARAM sort) = nullptr;
    LPARAM lParam = 0;
};

enum TreeViewMessage : UINT {
    TVM_INSERTITEM = 0x1100,  // lParam: const TVINSERTSTRUCT*; returns the item
    TVM_DELETEITEM = 0x1101,  // lParam: item; TVI_ROOT: all items
    TVM_EXPAND = 0x1102,      // wParam: TreeViewExpand, lParam: item
    TVM_GETITEMRECT = 0x1104, // wParam: TreeViewRect, lParam: TVITEMRECT*; returns false if the item isn't displayed
    TVM_GETCOUNT = 0x1105,
    TVM_GETINDENT = 0x1106,
    TVM_SETINDENT = 0x1107,
    TVM_GETIMAGELIST = 0x1108,
    TVM_SETIMAGELIST = 0x1109, // lParam: HIMAGELIST; the caller keeps the ownership
    TVM_GETNEXTITEM = 0x110A,  // wParam: TreeViewNext, lParam: item
    TVM_SELECTITEM = 0x110B,   // wParam: TVGN_CARET, TVGN_DROPHILITE or TVGN_FIRSTVISIBLE
    TVM_GETITEM = 0x110C,      // lParam: TVITEM*
    TVM_SETITEM = 0x110D,
    TVM_EDITLABEL = 0x110E, // returns the edit field, or null
    TVM_GETEDITCONTROL = 0x110F,
    TVM_GETVISIBLECOUNT = 0x1110,
    TVM_HITTEST = 0x1111,      // lParam: TVHITTESTINFO*; returns the item
    TVM_SORTCHILDREN = 0x1113, // sorts by text; wParam: whether to include all descendants, lParam: item
    TVM_ENSUREVISIBLE = 0x1114,
    TVM_SORTCHILDRENCB = 0x1115,  // wParam: whether to include all descendants, lParam: const TVSORTCB*
    TVM_ENDEDITLABELNOW = 0x1116, // wParam: whether to discard the text
    TVM_GETITEMHEIGHT = 0x111C,
    TVM_SETBKCOLOR = 0x111D, // CLR_INVALID: the theme's colour
    TVM_SETTEXTCOLOR = 0x111E,
    TVM_GETBKCOLOR = 0x111F,
    TVM_GETTEXTCOLOR = 0x1120
};

enum TreeViewNotice : int {
    TVN_SELCHANGING = -401, // NMTREEVIEW; if the answer isn't 0, the selection isn't changed
    TVN_SELCHANGED = -402,
    TVN_GETDISPINFO = -403,   // NMTVDISPINFO: the parent fills in the fields named by the mask
    TVN_ITEMEXPANDING = -405, // action: TreeViewExpand; if the answer isn't 0, the branch stays as it is
    TVN_ITEMEXPANDED = -406,
    TVN_BEGINDRAG = -407,
    TVN_BEGINRDRAG = -408,
    TVN_DELETEITEM = -409,     // itemOld is the deleted item; sent for children before their parent
    TVN_BEGINLABELEDIT = -410, // NMTVDISPINFO; if the answer isn't 0, the name can't be edited
    // NMTVDISPINFO, without TVIF_TEXT if editing was cancelled; if the answer isn't 0, the tree stores the text.
    TVN_ENDLABELEDIT = -411
};
enum TreeViewCause : UINT { TVC_UNKNOWN = 0, TVC_BYMOUSE = 1, TVC_BYKEYBOARD = 2 };
struct NMTREEVIEW {
    NMHDR hdr;
    UINT action = 0;         // the cause of a selection: TreeViewCause
    TVITEM itemOld, itemNew; // only handle, state and lParam are set
    POINT ptDrag;
};
struct NMTVDISPINFO {
    NMHDR hdr;
    TVITEM item;
};
struct NMTVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd; // dwItemSpec: the item
    COLORREF clrText = CLR_DEFAULT, clrTextBk = CLR_DEFAULT;
    int iLevel = 0;
};
