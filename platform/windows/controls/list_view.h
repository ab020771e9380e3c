// "ListView": shows items as rows with columns, as a list, or as icons. The caller may keep texts and images itself and
// provide them when an item is painted. The parent is notified of every change of an item's state, also of those made
// by code.
#pragma once

#include <string>

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/custom_draw.h"

enum ListViewState : UINT {
    LVIS_FOCUSED = 1,
    LVIS_SELECTED = 2,
    LVIS_DROPHILITED = 8,
    LVIS_STATEIMAGEMASK = 0xF000 // the state of the check box: 0x1000 off, 0x2000 on
};
constexpr UINT INDEXTOSTATEIMAGEMASK(UINT index) { return index << 12; }

enum ListViewMask : UINT {
    LVIF_TEXT = 1,
    LVIF_IMAGE = 2,
    LVIF_PARAM = 4,
    LVIF_STATE = 8,
    LVIF_DI_SETITEM = 0x1000 // in an answer to LVN_GETDISPINFO: the list may store the text
};

struct LVITEM {
    UINT mask = 0;
    int iItem = 0, iSubItem = 0;
    UINT state = 0, stateMask = 0;
    std::string pszText;
    int iImage = 0;
    LPARAM lParam = 0;
};

enum ListViewColumnMask : UINT {
    LVCF_FMT = 1,
    LVCF_WIDTH = 2,
    LVCF_TEXT = 4,
    LVCF_SUBITEM = 8,
    LVCF_IMAGE = 0x10,
    LVCF_ORDER = 0x20
};
enum ListViewFormat : int { LVCFMT_LEFT = 0, LVCFMT_RIGHT = 1, LVCFMT_CENTER = 2 };
struct LVCOLUMN {
    UINT mask = 0;
    int fmt = LVCFMT_LEFT, cx = 0;
    std::string pszText;
    int iSubItem = 0; // stored for the caller only: a column shows the texts with its own index
    int iImage = 0, iOrder = 0;
};
enum : int { LVSCW_AUTOSIZE = -1, LVSCW_AUTOSIZE_USEHEADER = -2 };

enum ListViewRect : int { LVIR_BOUNDS = 0, LVIR_ICON = 1, LVIR_LABEL = 2 };
enum ListViewImages : int { LVSIL_NORMAL = 0, LVSIL_SMALL = 1 };
enum ListViewNext : UINT { LVNI_ALL = 0, LVNI_FOCUSED = 1, LVNI_SELECTED = 2, LVNI_DROPHILITED = 8 };

enum ListViewHit : UINT {
    LVHT_NOWHERE = 1,
    LVHT_ONITEMICON = 2,
    LVHT_ONITEMLABEL = 4,
    LVHT_ONITEMSTATEICON = 8,
    LVHT_ONITEM = 14
};
struct LVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    int iItem = -1, iSubItem = 0;
};
struct LVFINDINFO {
    enum : UINT { Param = 1, Text = 2, Partial = 8, Wrap = 0x20 };
    UINT flags = Text;
    std::string psz;
    LPARAM lParam = 0;
};
constexpr UINT LVFI_PARAM = LVFINDINFO::Param, LVFI_STRING = LVFINDINFO::Text, LVFI_PARTIAL = LVFINDINFO::Partial,
               LVFI_WRAP = LVFINDINFO::Wrap;

using PFNLVCOMPARE = int (*)(LPARAM first, LPARAM second, LPARAM sort);

enum ListViewMessage : UINT { // wParam is the index of an item unless stated otherwise
    LVM_GETBKCOLOR = 0x1000,
    LVM_SETBKCOLOR = 0x1001,   // lParam: COLORREF; CLR_INVALID: the theme's colour
    LVM_GETIMAGELIST = 0x1002, // wParam: ListViewImages
    LVM_SETIMAGELIST = 0x1003,
    LVM_GETITEMCOUNT = 0x1004,
    LVM_GETITEM = 0x1005,    // lParam: LVITEM*; texts kept by the caller are requested from it
    LVM_SETITEM = 0x1006,    // lParam: const LVITEM*
    LVM_INSERTITEM = 0x1007, // lParam: const LVITEM*; returns the index
    LVM_DELETEITEM = 0x1008,
    LVM_DELETEALLITEMS = 0x1009,
    LVM_GETNEXTITEM = 0x100C, // searches behind wParam (-1: from the start) for the states in lParam; -1: none found
    LVM_FINDITEM = 0x100D,    // searches behind wParam; lParam: const LVFINDINFO*
    LVM_GETITEMRECT = 0x100E, // lParam: RECT*, whose left contains a ListViewRect
    LVM_GETITEMPOSITION = 0x1010,
    LVM_GETSTRINGWIDTH = 0x1011, // lParam: const char*
    LVM_HITTEST = 0x1012,        // lParam: LVHITTESTINFO*
    LVM_ENSUREVISIBLE = 0x1013,  // lParam: whether it is enough if a part is visible
    LVM_SCROLL = 0x1014,         // wParam and lParam: pixels to the right and down
    LVM_REDRAWITEMS = 0x1015,    // redraws the items from wParam to lParam
    LVM_ARRANGE = 0x1016,
    LVM_EDITLABEL = 0x1017, // returns the edit field, or null
    LVM_GETEDITCONTROL = 0x1018,
    LVM_GETCOLUMN = 0x1019,    // wParam: column, lParam: LVCOLUMN*
    LVM_SETCOLUMN = 0x101A,    // lParam: const LVCOLUMN*
    LVM_INSERTCOLUMN = 0x101B, // wParam: column, lParam: const LVCOLUMN*; returns the index
    LVM_DELETECOLUMN = 0x101C,
    LVM_GETCOLUMNWIDTH = 0x101D,
    LVM_SETCOLUMNWIDTH = 0x101E, // lParam: pixels, or LVSCW_...; in list mode the width of all columns
    LVM_GETHEADER = 0x101F,
    LVM_GETTEXTCOLOR = 0x1023,
    LVM_SETTEXTCOLOR = 0x1024,
    LVM_GETTOPINDEX = 0x1027,
    LVM_GETCOUNTPERPAGE = 0x1028,
    LVM_UPDATE = 0x102A,
    LVM_SETITEMSTATE = 0x102B, // wParam -1: all items; lParam: const LVITEM* with state and stateMask
    LVM_GETITEMSTATE = 0x102C, // lParam: mask of the requested bits
    LVM_GETITEMTEXT = 0x102D,  // lParam: LVITEM* with iSubItem; returns the length
    LVM_SETITEMTEXT = 0x102E,
    LVM_SETITEMCOUNT = 0x102F, // a hint: the number of items that will be added
    // wParam: passed to the callback, lParam: PFNLVCOMPARE, which gets the lParam of both items.
    LVM_SORTITEMS = 0x1030,
    LVM_GETSELECTEDCOUNT = 0x1032,
    LVM_GETITEMSPACING = 0x1033,           // wParam: whether for small icons; returns width and height, 16 bits each
    LVM_SETICONSPACING = 0x1035,           // lParam: width and height, -1: the default
    LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036, // wParam: mask of the bits to change, 0: all
    LVM_GETEXTENDEDLISTVIEWSTYLE = 0x1037,
    LVM_GETSUBITEMRECT = 0x1038, // lParam: RECT*, whose left contains a ListViewRect and whose top the column
    LVM_SUBITEMHITTEST = 0x1039,
    LVM_SETCOLUMNORDERARRAY = 0x103A, // wParam: count, lParam: const int*
    LVM_GETCOLUMNORDERARRAY = 0x103B,
    LVM_SETTOOLTIPS = 0x104A,
    LVM_GETTOOLTIPS = 0x104E
};

enum ListViewNotice : int {
    LVN_ITEMCHANGED = -101, // comes with an NMLISTVIEW, like all notifications without a remark
    LVN_INSERTITEM = -102,
    // Sent for each item, also when the list is destroyed, so that data behind lParam can be freed.
    LVN_DELETEITEM = -103,
    LVN_BEGINLABELEDIT = -105, // NMLVDISPINFO; if the answer isn't 0, the name can't be edited
    // NMLVDISPINFO, without LVIF_TEXT if editing was cancelled; if the answer isn't 0, the list stores the text.
    LVN_ENDLABELEDIT = -106,
    LVN_COLUMNCLICK = -108,
    LVN_BEGINDRAG = -109,
    LVN_BEGINRDRAG = -111,
    LVN_GETDISPINFO = -150 // NMLVDISPINFO: the parent fills in the fields named by the mask
};
struct NMLISTVIEW { // also sent with NM_CLICK and similar ones
    NMHDR hdr;
    int iItem = -1, iSubItem = 0;
    UINT uNewState = 0, uOldState = 0;
    UINT uChanged = 0; // LVIF_...
    POINT ptAction;
    LPARAM lParam = 0;
};
struct NMLVDISPINFO {
    NMHDR hdr;
    LVITEM item;
};
struct NMLVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText = CLR_DEFAULT, clrTextBk = CLR_DEFAULT;
    int iSubItem = 0;
};
