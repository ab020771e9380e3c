// "UpDown": two small arrows that change the number in a neighbouring edit field, the "buddy". Each change is first
// announced with UDN_DELTAPOS and then written to the buddy, which sends EN_UPDATE and EN_CHANGE. The control's own
// text is a unit that is displayed behind the number: "%", " kB".
#pragma once

#include "platform/windows/messages.h"

enum UpDownMessage : UINT {
    UDM_SETRANGE = 0x0465, // lParam: maximum in the low, minimum in the high word
    UDM_GETRANGE = 0x0466,
    UDM_SETPOS = 0x0467,   // also changes the buddy's text
    UDM_GETPOS = 0x0468,   // returns 16 bits; the high word is 1 if the text isn't a number within the range
    UDM_SETBUDDY = 0x0469, // returns the previous one
    UDM_GETBUDDY = 0x046A,
    UDM_SETRANGE32 = 0x046F, // wParam: minimum, lParam: maximum
    UDM_GETRANGE32 = 0x0470, // wParam, lParam: int*
    UDM_SETPOS32 = 0x0471,
    UDM_GETPOS32 = 0x0472 // lParam: bool* that becomes true if the text is invalid, or null
};
enum UpDownNotice : int { UDN_DELTAPOS = -722 };
struct NMUPDOWN {
    NMHDR hdr;
    int iPos = 0, iDelta = 0; // the parent may change iDelta; if the answer isn't 0, the number isn't changed
};
constexpr uintptr_t upDownTimer = 1; // repeats the step while an arrow is pressed
