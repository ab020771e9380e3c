// "TrackBar": a slider. The parent gets WM_HSCROLL (for vertical ones WM_VSCROLL) with the control in lParam:
// TB_THUMBTRACK while the thumb is dragged, and TB_ENDTRACK once at the end of each drag, click or key press.
#pragma once

#include "platform/base/types.h"

enum TrackBarMessage : UINT {
    TBM_GETPOS = 0x0400,
    TBM_GETRANGEMIN = 0x0401,
    TBM_GETRANGEMAX = 0x0402,
    TBM_SETPOS = 0x0405,   // wParam: redraw, lParam: position; doesn't notify the parent
    TBM_SETRANGE = 0x0406, // wParam: redraw, lParam: minimum and maximum, 16 bits each
    TBM_SETRANGEMIN = 0x0407,
    TBM_SETRANGEMAX = 0x0408,
    TBM_SETPAGESIZE = 0x0415,
    TBM_GETPAGESIZE = 0x0416,
    TBM_SETLINESIZE = 0x0417,
    TBM_GETLINESIZE = 0x0418,
    TBM_GETTHUMBRECT = 0x0419, // lParam: RECT*
    TBM_GETCHANNELRECT = 0x041A
};
enum TrackBarCode : int {
    TB_LINEUP = 0,
    TB_LINEDOWN = 1,
    TB_PAGEUP = 2,
    TB_PAGEDOWN = 3,
    TB_THUMBPOSITION = 4, // with the position in the high word, as a signed number
    TB_THUMBTRACK = 5,    // with the position in the high word, too
    TB_TOP = 6,
    TB_BOTTOM = 7,
    TB_ENDTRACK = 8
};
