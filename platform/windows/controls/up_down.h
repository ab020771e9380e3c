// "UpDown": two small arrows that change the number in a field, its buddy. They ask first (UDN_DELTAPOS), then write
// the buddy's text, which tells EN_UPDATE and EN_CHANGE at once. The control's own text is a unit that stands behind
// the number: "%", " kB".
#pragma once

#include "platform/windows/messages.h"

enum UpDownMessage : UINT {
    UDM_SETRANGE = 0x0465, // lParam: maximum in the low, minimum in the high word
    UDM_GETRANGE = 0x0466,
    UDM_SETPOS = 0x0467,   // also writes the buddy's text
    UDM_GETPOS = 0x0468,   // 16 bits; the high word is 1 when the text is no number or out of range
    UDM_SETBUDDY = 0x0469, // gives the old one
    UDM_GETBUDDY = 0x046A,
    UDM_SETRANGE32 = 0x046F, // wParam: minimum, lParam: maximum
    UDM_GETRANGE32 = 0x0470, // wParam, lParam: int*
    UDM_SETPOS32 = 0x0471,
    UDM_GETPOS32 = 0x0472 // lParam: bool* for a bad text, or null
};
enum UpDownNotice : int { UDN_DELTAPOS = -722 };
struct NMUPDOWN {
    NMHDR hdr;
    int iPos = 0, iDelta = 0; // the parent may change the step; a non-zero answer forbids it
};
constexpr uintptr_t upDownTimer = 1; // repeats while an arrow is held
