// "Edit": a field for one or several lines of text, with selection, undo, clipboard and a length limit. Positions are
// byte offsets in the UTF-8 text, always between characters. The parent is notified of every change, also of those made
// by code: EN_UPDATE before the field is painted, then EN_CHANGE.
#pragma once

#include "platform/base/types.h"

enum EditMessage : UINT {
    EM_GETSEL = 0x00B0, // wParam, lParam: int* for start and end, or null
    EM_SETSEL = 0x00B1, // start, end; 0 and -1 select all, start -1 nothing
    EM_SCROLL = 0x00B5,
    EM_LINESCROLL = 0x00B6, // lParam: number of lines
    EM_SCROLLCARET = 0x00B7,
    EM_GETMODIFY = 0x00B8,
    EM_SETMODIFY = 0x00B9,
    EM_GETLINECOUNT = 0x00BA,
    EM_LINEINDEX = 0x00BB,  // position where the line begins; -1: the line with the caret
    EM_LINELENGTH = 0x00C1, // of the line that contains this position
    EM_REPLACESEL = 0x00C2, // wParam: whether it can be undone; lParam: const char*
    EM_GETLINE = 0x00C4,    // lParam: std::string*
    EM_LIMITTEXT = 0x00C5,  // maximum number of characters that can be typed; 0: no limit
    EM_CANUNDO = 0x00C6,
    EM_UNDO = 0x00C7,
    EM_LINEFROMCHAR = 0x00C9,
    EM_SETPASSWORDCHAR = 0x00CC,
    EM_EMPTYUNDOBUFFER = 0x00CD,
    EM_GETFIRSTVISIBLELINE = 0x00CE,
    EM_SETREADONLY = 0x00CF,
    EM_SETMARGINS = 0x00D3, // lParam: left and right margin in pixels
    EM_GETMARGINS = 0x00D4,
    EM_GETLIMITTEXT = 0x00D5,
    EM_POSFROMCHAR = 0x00D6, // returns x and y
    EM_CHARFROMPOS = 0x00D7, // returns the position
    EM_SETERROR = 0x04F0,    // wParam: the content is invalid, so the field gets a red line
    // wParam: a window that gets the up and down keys; lParam: whether it lies inside of the field's frame.
    EM_SETPARTNER = 0x04F1
};
enum EditNotice : int {
    EN_SETFOCUS = 0x0100,
    EN_KILLFOCUS = 0x0200,
    EN_CHANGE = 0x0300,
    EN_UPDATE = 0x0400,
    EN_MAXTEXT = 0x0501, // typed text was rejected because of the limit
    EN_HSCROLL = 0x0601,
    EN_VSCROLL = 0x0602
};
