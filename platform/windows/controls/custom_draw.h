// What lists, trees, toolbars and headers have in common: texts that the caller keeps, clicks, and the stages of
// painting in which the parent may take part. It answers NM_CUSTOMDRAW with what it wants to hear next.
#pragma once

#include <string_view>

#include "platform/windows/messages.h"

constexpr std::string_view LPSTR_TEXTCALLBACK{"\0", 1}; // ask me; no name has this text
constexpr int I_IMAGECALLBACK = -1, I_IMAGENONE = -2;

enum CommonNotice : int {
    NM_CLICK = -2,
    NM_DBLCLK = -3,
    NM_RETURN = -4,
    NM_RCLICK = -5, // a non-zero answer: no WM_CONTEXTMENU follows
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
    CDDS_SUBITEM = 0x20000 // with one of the item's stages: one column of it
};
enum DrawAnswer : LRESULT {
    CDRF_DODEFAULT = 0,
    CDRF_NEWFONT = 2, // a font is selected into the context, or colours are set
    CDRF_SKIPDEFAULT = 4,
    CDRF_NOTIFYPOSTPAINT = 0x10,
    CDRF_NOTIFYITEMDRAW = 0x20,
    CDRF_NOTIFYSUBITEMDRAW = 0x20 // the same answer to an item's stage
};
enum DrawnItemState : UINT {
    CDIS_SELECTED = 1,
    CDIS_GRAYED = 2,
    CDIS_DISABLED = 4,
    CDIS_CHECKED = 8,
    CDIS_FOCUS = 0x10,
    CDIS_HOT = 0x40
};
constexpr COLORREF CLR_DEFAULT = 0xFF000000; // the control's own colour

struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage = 0;
    HDC hdc = nullptr;
    RECT rc;
    uintptr_t dwItemSpec = 0; // index, handle or command of the item
    UINT uItemState = 0;
    LPARAM lItemlParam = 0;
};
