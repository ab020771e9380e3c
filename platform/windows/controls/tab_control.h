// "TabControl": a row of tabs over pages. It only shows and chooses: the owner shows the page.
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
    TCM_SETIMAGELIST = 0x1303, // lParam: HIMAGELIST; stays the caller's
    TCM_GETITEMCOUNT = 0x1304,
    TCM_GETITEM = 0x1305,    // lParam: TCITEM*
    TCM_SETITEM = 0x1306,    // lParam: const TCITEM*
    TCM_INSERTITEM = 0x1307, // the same
    TCM_DELETEITEM = 0x1308,
    TCM_DELETEALLITEMS = 0x1309,
    TCM_GETITEMRECT = 0x130A, // lParam: RECT*
    TCM_GETCURSEL = 0x130B,
    TCM_SETCURSEL = 0x130C,  // tells nobody; gives the old one
    TCM_HITTEST = 0x130D,    // lParam: point, 16 bits each; -1: none
    TCM_ADJUSTRECT = 0x1328, // wParam: from the page's rectangle to the control's, else back; lParam: RECT*
    TCM_SETPADDING = 0x132B  // lParam: pixels beside and above the content
};
enum TabNotice : int {
    TCN_SELCHANGE = -551,
    TCN_SELCHANGING = -552 // a non-zero answer keeps the old one
};
