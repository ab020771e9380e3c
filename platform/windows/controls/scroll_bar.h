// "ScrollBar": a scroll bar as a separate control, with the look of those of windows. The parent gets WM_HSCROLL or
// WM_VSCROLL with the control in lParam, and SB_ENDSCROLL after each drag or click. SetScrollInfo() and similar
// functions access it with SB_CTL.
#pragma once

#include "platform/base/types.h"

enum ScrollBarMessage : UINT {
    SBM_SETSCROLLINFO = 0x00E9, // wParam: redraw, lParam: const SCROLLINFO*; returns the position
    SBM_GETSCROLLINFO = 0x00EA  // lParam: SCROLLINFO*
};
