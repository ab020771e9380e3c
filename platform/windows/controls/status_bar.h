// "StatusBar": a line of texts at the lower edge of a window. It moves there by itself whenever it gets WM_SIZE.
#pragma once

#include "platform/base/types.h"

enum StatusBarMessage : UINT {
    SB_SETTEXT = 0x0401, // wParam: part, with SBT_NOBORDERS; lParam: const char*
    SB_GETTEXT = 0x0402, // lParam: std::string*
    SB_GETTEXTLENGTH = 0x0403,
    SB_SETPARTS = 0x0404, // wParam: how many, lParam: const int* right edges, -1: to the end
    SB_GETPARTS = 0x0406,
    SB_SETMINHEIGHT = 0x0408,
    SB_GETRECT = 0x040A, // lParam: RECT*
    SB_SETICON = 0x040F  // lParam: HICON; stays the caller's
};
constexpr UINT SBT_NOBORDERS = 0x100;
