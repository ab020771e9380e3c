// "Edit": one line or many, with selection, undo, clipboard and limits. Positions count bytes of the UTF-8 text and
// stand between characters. Each change is told at once, also when code made it: EN_UPDATE before the field is drawn,
// then EN_CHANGE.
#pragma once

#include "platform/base/types.h"

enum EditMessage : UINT {
    EM_GETSEL = 0x00B0, // wParam, lParam: int* for start and end, or null
    EM_SETSEL = 0x00B1, // start, end; 0 and -1: all; start -1: nothing
    EM_SCROLL = 0x00B5,
    EM_LINESCROLL = 0x00B6, // lParam: lines
    EM_SCROLLCARET = 0x00B7,
    EM_GETMODIFY = 0x00B8,
    EM_SETMODIFY = 0x00B9,
    EM_GETLINECOUNT = 0x00BA,
    EM_LINEINDEX = 0x00BB,  // start of a line; -1: of the caret's
    EM_LINELENGTH = 0x00C1, // of the line at a position
    EM_REPLACESEL = 0x00C2, // wParam: may be undone; lParam: const char*
    EM_GETLINE = 0x00C4,    // lParam: std::string*
    EM_LIMITTEXT = 0x00C5,  // characters that can be typed; 0: no limit
    EM_CANUNDO = 0x00C6,
    EM_UNDO = 0x00C7,
    EM_LINEFROMCHAR = 0x00C9,
    EM_SETPASSWORDCHAR = 0x00CC,
    EM_EMPTYUNDOBUFFER = 0x00CD,
    EM_GETFIRSTVISIBLELINE = 0x00CE,
    EM_SETREADONLY = 0x00CF,
    EM_SETMARGINS = 0x00D3, // lParam: left and right pixels
    EM_GETMARGINS = 0x00D4,
    EM_GETLIMITTEXT = 0x00D5,
    EM_POSFROMCHAR = 0x00D6, // gives x and y
    EM_CHARFROMPOS = 0x00D7, // gives the position
    EM_SETERROR = 0x04F0,    // wParam: the content is refused, so the field has a red line
    EM_SETPARTNER = 0x04F1   // wParam: a window that gets the up and down keys; lParam: it stands in the same frame
};
enum EditNotice : int {
    EN_SETFOCUS = 0x0100,
    EN_KILLFOCUS = 0x0200,
    EN_CHANGE = 0x0300,
    EN_UPDATE = 0x0400,
    EN_MAXTEXT = 0x0501, // something was typed that the limit doesn't let in
    EN_HSCROLL = 0x0601,
    EN_VSCROLL = 0x0602
};
