// "ToolBar": a row of buttons with pictures. Separators can have any width, to reserve space for other controls.
#pragma once

#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/custom_draw.h"

enum ToolButtonState : BYTE {
    TBSTATE_CHECKED = 1,
    TBSTATE_PRESSED = 2,
    TBSTATE_ENABLED = 4,
    TBSTATE_HIDDEN = 8,
    TBSTATE_INDETERMINATE = 0x10,
    TBSTATE_WRAP = 0x20 // the next button begins a new line
};
enum ToolButtonStyle : BYTE {
    TBSTYLE_BUTTON = 0,
    TBSTYLE_SEP = 1, // iBitmap is its width; it is drawn as a line if that is at most 8 pixels
    TBSTYLE_CHECK = 2,
    TBSTYLE_GROUP = 4,
    TBSTYLE_CHECKGROUP = 6, // checking it unchecks its neighbours of the same kind
    TBSTYLE_DROPDOWN = 8    // has an additional arrow button
};
struct TBBUTTON {
    int iBitmap = 0;
    int idCommand = 0;
    BYTE fsState = TBSTATE_ENABLED, fsStyle = TBSTYLE_BUTTON;
    uintptr_t dwData = 0;
};

enum ToolButtonMask : DWORD {
    TBIF_IMAGE = 1,
    TBIF_STATE = 4,
    TBIF_STYLE = 8,
    TBIF_LPARAM = 0x10,
    TBIF_COMMAND = 0x20,
    TBIF_SIZE = 0x40,
    TBIF_BYINDEX = 0x80000000 // wParam is an index instead of a command
};
struct TBBUTTONINFO {
    DWORD dwMask = 0;
    int idCommand = 0, iImage = 0;
    BYTE fsState = 0, fsStyle = 0;
    int cx = 0; // 0: the default
    uintptr_t lParam = 0;
};

enum ToolBarMessage : UINT {  // wParam: a command, or the button's index where a remark says "index"
    TB_ENABLEBUTTON = 0x0401, // lParam: whether to set the state; the same for the next messages
    TB_CHECKBUTTON = 0x0402,
    TB_PRESSBUTTON = 0x0403,
    TB_HIDEBUTTON = 0x0404,
    TB_INDETERMINATE = 0x0405,
    TB_ISBUTTONENABLED = 0x0409,
    TB_ISBUTTONCHECKED = 0x040A,
    TB_ISBUTTONPRESSED = 0x040B,
    TB_ISBUTTONHIDDEN = 0x040C,
    TB_ISBUTTONINDETERMINATE = 0x040D,
    TB_SETSTATE = 0x0411,
    TB_GETSTATE = 0x0412,     // returns -1 if there is no such button
    TB_ADDBUTTONS = 0x0414,   // wParam: number of buttons, lParam: const TBBUTTON*
    TB_INSERTBUTTON = 0x0415, // index
    TB_DELETEBUTTON = 0x0416, // index
    TB_GETBUTTON = 0x0417,    // index, TBBUTTON*
    TB_BUTTONCOUNT = 0x0418,
    TB_COMMANDTOINDEX = 0x0419,
    TB_GETITEMRECT = 0x041D,   // index, RECT*; returns false for hidden buttons
    TB_SETBUTTONSIZE = 0x041F, // lParam: width and height, 16 bits each
    TB_AUTOSIZE = 0x0421,
    TB_GETTOOLTIPS = 0x0423,
    TB_GETRECT = 0x0433,      // command, RECT*
    TB_SETIMAGELIST = 0x0430, // lParam: HIMAGELIST; the caller keeps the ownership
    TB_GETIMAGELIST = 0x0431,
    TB_SETDISABLEDIMAGELIST = 0x0436, // by default, the images are shown without colours
    TB_GETDISABLEDIMAGELIST = 0x0437,
    TB_GETBUTTONSIZE = 0x043A,
    TB_GETBUTTONINFO = 0x043F, // TBBUTTONINFO*; returns the index
    TB_SETBUTTONINFO = 0x0440,
    TB_HITTEST = 0x0445,    // lParam: const POINT*; returns -1 if there is no button
    TB_GETMAXSIZE = 0x0453, // lParam: SIZE*, which receives the size of all buttons together
    TB_SETHOTITEM = 0x0448, // index
    TB_GETHOTITEM = 0x0447
};
// Sent in addition to WM_COMMAND for each click, and TTN_NEEDTEXT with the command in idFrom.
enum ToolBarNotice : int {
    TBN_DROPDOWN = -710 // NMTOOLBAR: the arrow of a button was pressed
};
struct NMTOOLBAR {
    NMHDR hdr;
    int iItem = 0; // command
    RECT rcButton;
};
