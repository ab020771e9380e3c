// Shared by lists, trees, toolbars and headers: texts that the caller provides on demand, clicks, and custom drawing.
// The parent gets NM_CUSTOMDRAW at several stages of painting and answers which further stages it wants to get.
#pragma once

#include <string_view>

#include "platform/windows/messages.h"

// The caller provides the text when it is needed; compared by address.
constexpr std::string_view LPSTR_TEXTCALLBACK{"\0", 1};
constexpr int I_IMAGECALLBACK = -1, I_IMAGENONE = -2;

enum CommonNotice : int {
    NM_CLICK = -2,
    NM_DBLCLK = -3,
    NM_RETURN = -4,
    NM_RCLICK = -5, // if the answer isn't 0, WM_CONTEXTMENU isn't sent
    NM_SETFOCUS = -7,
    NM_KILLFOCUS = -8,
    NM_CUSTOMDRAW = -12 // lParam: a record that begins with NMCUSTOMDRAW
};

enum DrawStage : DWORD {
    CDDS_PREPAINT = 1,
    CDDS_POSTPAINT = 2,
    CDDS_ITEM = 0x10000,
    CDDS_ITEMPREPAINT = 0x10001,
    CDDS_ITEMPOSTPAINT = 0x10002,
    CDDS_SUBITEM = 0x20000 // combined with an item's stage: for one column of the item
};
enum DrawAnswer : LRESULT {
    CDRF_DODEFAULT = 0,
    CDRF_NEWFONT = 2, // the parent has selected another font or set colours
    CDRF_SKIPDEFAULT = 4,
    CDRF_NOTIFYPOSTPAINT = 0x10,
    CDRF_NOTIFYITEMDRAW = 0x20,
    CDRF_NOTIFYSUBITEMDRAW = 0x20 // the same value, as an answer to an item's stage
};
enum DrawnItemState : UINT {
    CDIS_SELECTED = 1,
    CDIS_GRAYED = 2,
    CDIS_DISABLED = 4,
    CDIS_CHECKED = 8,
    CDIS_FOCUS = 0x10,
    CDIS_HOT = 0x40
};
constexpr COLORREF CLR_DEFAULT = 0xFF000000; // use the control's own colour

struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage = 0;
    HDC hdc = nullptr;
    RECT rc;
    uintptr_t dwItemSpec = 0; // index, handle or command of the item
    UINT uItemState = 0;
    LPARAM lItemlParam = 0;
};
