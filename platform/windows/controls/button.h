// "Button": push buttons, check boxes and radio buttons. They notify the parent only of the user's changes, not of
// those made by code.
#pragma once

#include "platform/base/types.h"

enum ButtonMessage : UINT {
    BM_GETCHECK = 0x00F0,
    BM_SETCHECK = 0x00F1, // wParam: CheckState
    BM_GETSTATE = 0x00F2,
    BM_SETSTATE = 0x00F3, // wParam: whether it is drawn as pressed
    BM_SETSTYLE = 0x00F4,
    BM_CLICK = 0x00F5, // has the effect of a click by the user
    BM_GETIMAGE = 0x00F6,
    // lParam: HBITMAP with BS_BITMAP, HICON with BS_ICON; the caller keeps the ownership; returns the previous one.
    BM_SETIMAGE = 0x00F7
};
enum CheckState : int { BST_UNCHECKED = 0, BST_CHECKED = 1, BST_INDETERMINATE = 2, BST_PUSHED = 4, BST_FOCUS = 8 };
enum ButtonNotice : int { BN_CLICKED = 0, BN_DOUBLECLICKED = 5, BN_SETFOCUS = 6, BN_KILLFOCUS = 7 };
