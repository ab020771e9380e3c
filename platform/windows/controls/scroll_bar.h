// "ScrollBar": the same bar as on windows, as a control of its own. The parent gets WM_HSCROLL or WM_VSCROLL with the
// control in lParam; SB_ENDSCROLL follows each drag or click. SetScrollInfo() and its like reach it with SB_CTL.
#pragma once

#include "platform/base/types.h"

enum ScrollBarMessage : UINT {
    SBM_SETSCROLLINFO = 0x00E9, // wParam: redraw, lParam: const SCROLLINFO*; gives the position
    SBM_GETSCROLLINFO = 0x00EA  // lParam: SCROLLINFO*
};
