// "ComboBox": a field with a list that drops down (CBS_DROPDOWNLIST), one that also accepts typed text (CBS_DROPDOWN),
// or one whose list is always open (CBS_SIMPLE). The edit field is the child with id 1001. The parent isn't notified of
// changes made by code. When the user has chosen an item, it gets CBN_SELENDOK, CBN_CLOSEUP and CBN_SELCHANGE in this
// order, so that the list is closed before the parent acts on the choice.
#pragma once

#include "platform/base/types.h"

constexpr int comboEditId = 1001, comboListId = 1000;

enum ComboBoxMessage : UINT {
    CB_GETEDITSEL = 0x0140, // wParam, lParam: int* for start and end
    CB_LIMITTEXT = 0x0141,
    CB_SETEDITSEL = 0x0142, // lParam: start and end, 16 bits each
    CB_ADDSTRING = 0x0143,  // texts are const char*
    CB_DELETESTRING = 0x0144,
    CB_GETCOUNT = 0x0146,
    CB_GETCURSEL = 0x0147,
    CB_GETLBTEXT = 0x0148, // lParam: std::string*
    CB_GETLBTEXTLEN = 0x0149,
    CB_INSERTSTRING = 0x014A,
    CB_RESETCONTENT = 0x014B,
    CB_FINDSTRING = 0x014C,
    CB_SELECTSTRING = 0x014D,
    CB_SETCURSEL = 0x014E,
    CB_SHOWDROPDOWN = 0x014F,
    CB_GETITEMDATA = 0x0150,
    CB_SETITEMDATA = 0x0151,
    CB_GETDROPPEDCONTROLRECT = 0x0152, // lParam: RECT* in screen coordinates, around the field and its open list
    CB_SETITEMHEIGHT = 0x0153,         // wParam -1: height of the field
    CB_GETITEMHEIGHT = 0x0154,
    CB_GETDROPPEDSTATE = 0x0157,
    CB_FINDSTRINGEXACT = 0x0158,
    CB_GETTOPINDEX = 0x015B,
    CB_SETTOPINDEX = 0x015C,
    CB_GETDROPPEDWIDTH = 0x015F,
    CB_SETDROPPEDWIDTH = 0x0160
};
constexpr int CB_ERR = -1;
enum ComboBoxNotice : int {
    CBN_SELCHANGE = 1,
    CBN_DBLCLK = 2,
    CBN_SETFOCUS = 3,
    CBN_KILLFOCUS = 4,
    CBN_EDITCHANGE = 5, // only for changes by the user
    CBN_EDITUPDATE = 6,
    CBN_DROPDOWN = 7,
    CBN_CLOSEUP = 8,
    CBN_SELENDOK = 9,
    CBN_SELENDCANCEL = 10
};
