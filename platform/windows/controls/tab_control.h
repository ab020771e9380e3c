// "TabControl": a row of tabs. It only displays and selects tabs; showing the page is up to the parent.
#pragma once

#include <string>

#include "platform/windows/messages.h"

enum TabMask : UINT { TCIF_TEXT = 1, TCIF_IMAGE = 2, TCIF_PARAM = 8 };
struct TCITEM {
    UINT mask = TCIF_TEXT;
    std::string pszText;
    int iImage = -1;
    LPARAM lParam = 0;
};

enum TabMessage : UINT {
    TCM_GETIMAGELIST = 0x1302,
    TCM_SETIMAGELIST = 0x1303, // lParam: HIMAGELIST; the caller keeps the ownership
    TCM_GETITEMCOUNT = 0x1304,
    TCM_GETITEM = 0x1305,    // lParam: TCITEM*
    TCM_SETITEM = 0x1306,    // lParam: const TCITEM*
    TCM_INSERTITEM = 0x1307, // lParam: const TCITEM*
    TCM_DELETEITEM = 0x1308,
    TCM_DELETEALLITEMS = 0x1309,
    TCM_GETITEMRECT = 0x130A, // lParam: RECT*
    TCM_GETCURSEL = 0x130B,
    TCM_SETCURSEL = 0x130C, // doesn't notify the parent; returns the previous index
    TCM_HITTEST = 0x130D,   // lParam: point, 16 bits each; returns -1 if there is no tab
    // wParam true: converts the page's rectangle to that of the control; false: the reverse; lParam: RECT*.
    TCM_ADJUSTRECT = 0x1328,
    TCM_SETPADDING = 0x132B // lParam: padding beside and above the text, in pixels
};
enum TabNotice : int {
    TCN_SELCHANGE = -551,
    TCN_SELCHANGING = -552 // if the answer isn't 0, the tab isn't changed
};
