// "Progress": shows the progress of a long task.
#pragma once

#include "platform/base/types.h"

enum ProgressMessage : UINT {
    PBM_SETRANGE = 0x0401, // lParam: minimum in the low, maximum in the high word
    PBM_SETPOS = 0x0402,   // returns the previous position, like the next two
    PBM_DELTAPOS = 0x0403,
    PBM_SETSTEP = 0x0404,
    PBM_STEPIT = 0x0405,
    PBM_SETRANGE32 = 0x0406, // wParam: minimum, lParam: maximum
    PBM_GETRANGE = 0x0407,   // wParam: whether to return the minimum or the maximum
    PBM_GETPOS = 0x0408
};
