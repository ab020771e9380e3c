// "StatusBar": a line of texts at the lower edge of a window. It repositions itself whenever it gets WM_SIZE.
#pragma once

#include "platform/base/types.h"

enum StatusBarMessage : UINT {
    SB_SETTEXT = 0x0401, // wParam: index of the part, combined with SBT_NOBORDERS; lParam: const char*
    SB_GETTEXT = 0x0402, // lParam: std::string*
    SB_GETTEXTLENGTH = 0x0403,
    // wParam: number of parts, lParam: const int*, their right edges; -1: the right edge of the bar.
    SB_SETPARTS = 0x0404,
    SB_GETPARTS = 0x0406,
    SB_SETMINHEIGHT = 0x0408,
    SB_GETRECT = 0x040A, // lParam: RECT*
    SB_SETICON = 0x040F  // lParam: HICON; the caller keeps the ownership
};
constexpr UINT SBT_NOBORDERS = 0x100;
