// "ReBar": bands in lines, each with one control, which the user may size, move and break onto other lines by their
// grippers. The bar takes the height it needs and tells its parent.
#pragma once

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/messages.h"

enum BandStyle : UINT {
    RBBS_BREAK = 1, // begins a line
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
    int cx = 0; // of the whole band, as the user wants it: the last one of a line takes what is left
    UINT wID = 0;
    LPARAM lParam = 0;
};

enum ReBarMessage : UINT {  // wParam: a band's place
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
    RB_MOVEBAND = 0x0427  // lParam: the new place
};
enum ReBarNotice : int { RBN_HEIGHTCHANGE = -831 };
