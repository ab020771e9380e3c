// "ListBox": a list of texts, drawn by itself or by its parent. With LBS_CHECKBOXES, each item has a check box. The
// parent isn't notified of selections made by code. Texts are passed as const char*.
#pragma once

#include "platform/base/types.h"

enum ListBoxMessage : UINT {
    LB_ADDSTRING = 0x0180,
    LB_INSERTSTRING = 0x0181, // wParam: index, -1: at the end; ignores LBS_SORT
    LB_DELETESTRING = 0x0182,
    LB_RESETCONTENT = 0x0184,
    LB_SETSEL = 0x0185, // wParam: on or off, lParam: index, -1: all
    LB_SETCURSEL = 0x0186,
    LB_GETSEL = 0x0187,
    LB_GETCURSEL = 0x0188,
    LB_GETTEXT = 0x0189, // lParam: std::string*; returns the length
    LB_GETTEXTLEN = 0x018A,
    LB_GETCOUNT = 0x018B,
    LB_SELECTSTRING = 0x018C,
    LB_GETTOPINDEX = 0x018E,
    // wParam: the item behind which to start; compares the beginning of the text and ignores case.
    LB_FINDSTRING = 0x018F,
    LB_GETSELCOUNT = 0x0190,
    LB_GETSELITEMS = 0x0191, // wParam: size of the array, lParam: int*
    LB_SETTOPINDEX = 0x0197,
    LB_GETITEMRECT = 0x0198,
    LB_GETITEMDATA = 0x0199,
    LB_SETITEMDATA = 0x019A,
    LB_SETCARETINDEX = 0x019E,
    LB_GETCARETINDEX = 0x019F,
    LB_SETITEMHEIGHT = 0x01A0,
    LB_GETITEMHEIGHT = 0x01A1,
    LB_FINDSTRINGEXACT = 0x01A2,
    LB_ITEMFROMPOINT = 0x01A9, // returns the nearest item; the high word is 1 if the point lies outside
    LB_GETCHECK = 0x04F0,
    LB_SETCHECK = 0x04F1, // wParam: index, lParam: CheckState
    // For the open list of a combo box: captures the pointer, and the item under it becomes the current one.
    LB_SETHOTTRACK = 0x04F2
};
constexpr int LB_ERR = -1;
enum ListBoxNotice : int {
    LBN_SELCHANGE = 1, // only with LBS_NOTIFY, like the next ones
    LBN_DBLCLK = 2,
    LBN_SELCANCEL = 3,
    LBN_SETFOCUS = 4,
    LBN_KILLFOCUS = 5,
    CLBN_CHKCHANGE = 40, // the user has changed a check box
    LBN_PICKED = 100     // an item in the open list of a combo box was clicked
};
