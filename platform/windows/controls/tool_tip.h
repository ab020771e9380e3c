// "ToolTip": a small text beside the pointer when it rests on a tool: a window, or a rectangle in one. The owner relays
// mouse messages to it, or adds tools with TTF_SUBCLASS.
#pragma once

#include <string>

#include "platform/windows/messages.h"

enum ToolFlag : UINT { TTF_IDISHWND = 1, TTF_CENTERTIP = 2, TTF_SUBCLASS = 0x10, TTF_TRACK = 0x20 };
struct TOOLINFO {
    UINT uFlags = 0;
    HWND hwnd = nullptr;  // the window that holds the tool and hears the notices
    uintptr_t uId = 0;    // with TTF_IDISHWND: the tool's own window
    RECT rect;            // in client coordinates of hwnd, for other tools
    std::string lpszText; // empty: asked for with TTN_NEEDTEXT each time
};

enum ToolTipMessage : UINT {
    TTM_ACTIVATE = 0x0401,     // wParam: on or off
    TTM_SETDELAYTIME = 0x0403, // wParam: ToolDelay, lParam: milliseconds, -1: as usual
    TTM_ADDTOOL = 0x0404,      // lParam: const TOOLINFO*; so the next ones
    TTM_DELTOOL = 0x0405,
    TTM_NEWTOOLRECT = 0x0406,
    TTM_RELAYEVENT = 0x0407, // lParam: const MSG*
    TTM_UPDATETIPTEXT = 0x040C,
    TTM_GETTOOLCOUNT = 0x040D,
    TTM_TRACKACTIVATE = 0x0411, // wParam: on, lParam: const TOOLINFO* of a tool with TTF_TRACK
    TTM_TRACKPOSITION = 0x0412, // lParam: point on the screen, 16 bits each
    TTM_SETTIPBKCOLOR = 0x0413,
    TTM_SETTIPTEXTCOLOR = 0x0414,
    TTM_GETTIPBKCOLOR = 0x0416,
    TTM_GETTIPTEXTCOLOR = 0x0417,
    TTM_SETMAXTIPWIDTH = 0x0418, // longer lines break; -1: never
    TTM_SETMARGIN = 0x041A,      // lParam: const RECT*, added to the usual space around the text
    TTM_GETMARGIN = 0x041B,
    TTM_POP = 0x041C
};
enum ToolDelay : UINT { TTDT_AUTOMATIC = 0, TTDT_RESHOW = 1, TTDT_AUTOPOP = 2, TTDT_INITIAL = 3 };

enum ToolTipNotice : int {
    TTN_NEEDTEXT = -520, // lParam: NMTTDISPINFO*
    TTN_SHOW = -521,     // a non-zero answer: the owner has placed the window
    TTN_POP = -522
};
struct NMTTDISPINFO {
    NMHDR hdr; // idFrom: the tool's uId
    std::string lpszText;
};
