// "Static": labels, headings, lines and pictures.
#pragma once

#include "platform/base/types.h"

enum StaticMessage : UINT {
    STM_SETICON = 0x0170, // wParam: HICON; returns the previous one
    STM_GETICON = 0x0171,
    STM_SETIMAGE = 0x0172, // lParam: HBITMAP or HICON, depending on the style
    STM_GETIMAGE = 0x0173
};
enum StaticNotice : int { STN_CLICKED = 0, STN_DBLCLK = 1 }; // sent only with SS_NOTIFY
