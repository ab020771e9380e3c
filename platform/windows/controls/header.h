// "Header": the captions of columns. The user can drag their dividers, click them and, with HDS_DRAGDROP, move them. A
// window procedure that subclasses the control may draw and handle colours, texts and order itself.
#pragma once

#include <string>

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/messages.h"

enum HeaderMask : UINT {
    HDI_WIDTH = 1,
    HDI_TEXT = 2,
    HDI_FORMAT = 4,
    HDI_LPARAM = 8,
    HDI_BITMAP = 0x10,
    HDI_IMAGE = 0x20,
    HDI_ORDER = 0x80
};
enum HeaderFormat : int {
    HDF_LEFT = 0,
    HDF_RIGHT = 1,
    HDF_CENTER = 2,
    HDF_JUSTIFYMASK = 3,
    HDF_IMAGE = 0x800,
    HDF_BITMAP_ON_RIGHT = 0x1000,
    HDF_BITMAP = 0x2000,
    HDF_STRING = 0x4000,
    HDF_OWNERDRAW = 0x8000 // the parent gets WM_DRAWITEM with ODT_HEADER
};
struct HDITEM {
    UINT mask = 0;
    int cxy = 0;
    std::string pszText;
    HBITMAP hbm = nullptr; // the caller keeps the ownership
    int fmt = HDF_LEFT | HDF_STRING;
    LPARAM lParam = 0;
    int iImage = -1;
    int iOrder = 0; // position from the left
};

enum HeaderHit : UINT {
    HHT_NOWHERE = 1,
    HHT_ONHEADER = 2,
    HHT_ONDIVIDER = 4, // iItem is the column to the left of the divider
    HHT_ABOVE = 0x100,
    HHT_BELOW = 0x200,
    HHT_TORIGHT = 0x400,
    HHT_TOLEFT = 0x800
};
struct HDHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    int iItem = -1;
};

enum HeaderMessage : UINT {
    HDM_GETITEMCOUNT = 0x1200,
    HDM_INSERTITEM = 0x1201, // wParam: index, lParam: const HDITEM*; returns the index or -1
    HDM_DELETEITEM = 0x1202,
    HDM_GETITEM = 0x1203,     // lParam: HDITEM*, whose mask names the requested fields
    HDM_SETITEM = 0x1204,     // lParam: const HDITEM*
    HDM_HITTEST = 0x1206,     // lParam: HDHITTESTINFO*; returns the index or -1
    HDM_GETITEMRECT = 0x1207, // lParam: RECT*
    HDM_SETIMAGELIST = 0x1208,
    HDM_GETIMAGELIST = 0x1209,
    HDM_ORDERTOINDEX = 0x120F,
    HDM_GETORDERARRAY = 0x1211, // wParam: count, lParam: int*, which receives the columns from left to right
    HDM_SETORDERARRAY = 0x1212,
    // wParam true: lParam is a point; false: a position in the order, -1: none. Returns the position.
    HDM_SETHOTDIVIDER = 0x1213
};

enum HeaderNotice : int { // each comes with an NMHEADER
    HDN_ITEMCHANGED = -301,
    HDN_ITEMCLICK = -302,
    HDN_DIVIDERDBLCLICK = -305,
    HDN_BEGINTRACK = -306, // if the answer isn't 0, the width can't be changed
    HDN_ENDTRACK = -307,
    HDN_BEGINDRAG = -310, // if the answer isn't 0, the column can't be moved
    HDN_ENDDRAG = -311    // if the answer isn't 0, the column isn't moved
};
struct NMHEADER {
    NMHDR hdr;
    int iItem = -1;
    int iButton = 0;
    HDITEM* pitem = nullptr;
};
