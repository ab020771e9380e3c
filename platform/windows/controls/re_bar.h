// "ReBar": bands in one or several lines, each containing one control. The user can resize bands and move them to other
// lines with their grippers. The bar sets its own height and notifies its parent.
#pragma once

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/messages.h"

enum BandStyle : UINT {
    RBBS_BREAK = 1, // begins a new line
    RBBS_CHILDEDGE = 4,
    RBBS_HIDDEN = 8,
    RBBS_GRIPPERALWAYS = 0x80,
    RBBS_NOGRIPPER = 0x100
};
enum BandMask : UINT {
    RBBIM_STYLE = 1,
    RBBIM_CHILD = 0x10,
    RBBIM_CHILDSIZE = 0x20,
    RBBIM_SIZE = 0x40,
    RBBIM_ID = 0x100,
    RBBIM_LPARAM = 0x400
};
struct REBARBANDINFO {
    UINT fMask = 0, fStyle = 0;
    HWND hwndChild = nullptr;
    int cxMinChild = 0, cyMinChild = 0;
    int cx = 0; // width of the whole band as set by the user; the last band of a line takes the remaining width
    UINT wID = 0;
    LPARAM lParam = 0;
};

enum ReBarMessage : UINT {  // wParam: index of a band
    RB_INSERTBAND = 0x0401, // -1: at the end; lParam: const REBARBANDINFO*
    RB_DELETEBAND = 0x0402,
    RB_SETBANDINFO = 0x0406,
    RB_GETRECT = 0x0409, // lParam: RECT*
    RB_GETBANDCOUNT = 0x040C,
    RB_GETROWCOUNT = 0x040D,
    RB_IDTOINDEX = 0x0410, // wParam: id; -1: none
    RB_GETBARHEIGHT = 0x041B,
    RB_GETBANDINFO = 0x041C,
    RB_SHOWBAND = 0x0423, // lParam: on or off
    RB_MOVEBAND = 0x0427  // lParam: the new index
};
enum ReBarNotice : int { RBN_HEIGHTCHANGE = -831 };
