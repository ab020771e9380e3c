// "ToolTip": a text that appears when the pointer rests on a tool: a window, or a rectangle in one. The tool's window
// either relays its mouse messages to the tooltip, or adds the tool with TTF_SUBCLASS.
#pragma once

#include <string>

#include "platform/windows/messages.h"

enum ToolFlag : UINT { TTF_IDISHWND = 1, TTF_CENTERTIP = 2, TTF_SUBCLASS = 0x10, TTF_TRACK = 0x20 };
struct TOOLINFO {
    UINT uFlags = 0;
    HWND hwnd = nullptr;  // the window that contains the tool and gets the notifications
    uintptr_t uId = 0;    // with TTF_IDISHWND: the handle of the tool's own window
    RECT rect;            // for other tools: in client coordinates of hwnd
    std::string lpszText; // empty: requested with TTN_NEEDTEXT each time
};

enum ToolTipMessage : UINT {
    TTM_ACTIVATE = 0x0401,     // wParam: on or off
    TTM_SETDELAYTIME = 0x0403, // wParam: ToolDelay, lParam: milliseconds, -1: the default
    TTM_ADDTOOL = 0x0404,      // lParam: const TOOLINFO*; the same for the next messages
    TTM_DELTOOL = 0x0405,
    TTM_NEWTOOLRECT = 0x0406,
    TTM_RELAYEVENT = 0x0407, // lParam: const MSG*
    TTM_UPDATETIPTEXT = 0x040C,
    TTM_GETTOOLCOUNT = 0x040D,
    TTM_TRACKACTIVATE = 0x0411, // wParam: whether to show it, lParam: const TOOLINFO* of a tool with TTF_TRACK
    TTM_TRACKPOSITION = 0x0412, // lParam: point in screen coordinates, 16 bits each
    TTM_SETTIPBKCOLOR = 0x0413,
    TTM_SETTIPTEXTCOLOR = 0x0414,
    TTM_GETTIPBKCOLOR = 0x0416,
    TTM_GETTIPTEXTCOLOR = 0x0417,
    TTM_SETMAXTIPWIDTH = 0x0418, // the width at which lines are wrapped; -1: never
    TTM_SETMARGIN = 0x041A,      // lParam: const RECT*, added to the default margins
    TTM_GETMARGIN = 0x041B,
    TTM_POP = 0x041C
};
enum ToolDelay : UINT { TTDT_AUTOMATIC = 0, TTDT_RESHOW = 1, TTDT_AUTOPOP = 2, TTDT_INITIAL = 3 };

enum ToolTipNotice : int {
    TTN_NEEDTEXT = -520, // lParam: NMTTDISPINFO*
    TTN_SHOW = -521,     // if the answer isn't 0, the owner has positioned the window
    TTN_POP = -522
};
struct NMTTDISPINFO {
    NMHDR hdr; // idFrom: uId of the tool
    std::string lpszText;
};
