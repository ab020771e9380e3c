// Styles of the basic controls: the low 16 bits of a window's style. The resource compiler reads the numbers from here.
#pragma once

#include "platform/base/types.h"

// The low five bits hold one type as a number, not as flags, so mask with SS_TYPEMASK and compare.
// SS_ICON (0x3), for example, contains the bits of both SS_CENTER and SS_RIGHT.
enum StaticStyle : DWORD {
    SS_LEFT = 0x0,
    SS_CENTER = 0x1,
    SS_RIGHT = 0x2,
    SS_ICON = 0x3,
    SS_SIMPLE = 0xB,
    SS_LEFTNOWORDWRAP = 0xC,
    SS_OWNERDRAW = 0xD,
    SS_BITMAP = 0xE,
    SS_ETCHEDHORZ = 0x10,
    SS_ETCHEDVERT = 0x11,
    SS_ETCHEDFRAME = 0x12,
    SS_TYPEMASK = 0x1F,
    SS_NOPREFIX = 0x80,
    SS_NOTIFY = 0x100,
    SS_CENTERIMAGE = 0x200,
    SS_HEADING = 0x400, // semi-bold
    SS_QUIET = 0x800,   // in the colour of side remarks
    SS_ENDELLIPSIS = 0x4000,
    SS_PATHELLIPSIS = 0x8000
};

enum EditStyle : DWORD {
    // Zero, so it can't be tested with "&"; it applies if neither ES_CENTER nor ES_RIGHT is set.
    ES_LEFT = 0x0,
    ES_CENTER = 0x1,
    ES_RIGHT = 0x2,
    ES_MULTILINE = 0x4,
    ES_UPPERCASE = 0x8,
    ES_LOWERCASE = 0x10,
    ES_PASSWORD = 0x20,
    ES_AUTOVSCROLL = 0x40,
    ES_AUTOHSCROLL = 0x80,
    ES_NOHIDESEL = 0x100,
    ES_READONLY = 0x800,
    ES_WANTRETURN = 0x1000,
    ES_NUMBER = 0x2000
};

// The low four bits are a number here, too: BS_AUTORADIOBUTTON with BS_PUSHLIKE is 0x1009, and
// masking with BS_TYPEMASK gives 0x9 again.
enum ButtonStyle : DWORD {
    BS_PUSHBUTTON = 0x0,
    BS_DEFPUSHBUTTON = 0x1,
    BS_CHECKBOX = 0x2,
    BS_AUTOCHECKBOX = 0x3,
    BS_RADIOBUTTON = 0x4,
    BS_3STATE = 0x5,
    BS_AUTO3STATE = 0x6,
    BS_GROUPBOX = 0x7,
    BS_AUTORADIOBUTTON = 0x9,
    BS_OWNERDRAW = 0xB,
    BS_TYPEMASK = 0xF,
    BS_ICON = 0x40,
    BS_BITMAP = 0x80,
    BS_LEFT = 0x100,
    BS_RIGHT = 0x200,
    // Equals BS_LEFT and BS_RIGHT together, so compare both bits before testing for either one.
    BS_CENTER = 0x300,
    BS_PUSHLIKE = 0x1000,
    BS_MULTILINE = 0x2000,
    BS_NOTIFY = 0x4000
};

// The low two bits form the type. CBS_DROPDOWNLIST includes the bit of CBS_DROPDOWN, so testing
// that bit alone finds both kinds.
enum ComboStyle : DWORD {
    CBS_SIMPLE = 0x1,
    CBS_DROPDOWN = 0x2,
    CBS_DROPDOWNLIST = 0x3,
    CBS_OWNERDRAWFIXED = 0x10,
    CBS_OWNERDRAWVARIABLE = 0x20,
    CBS_AUTOHSCROLL = 0x40,
    CBS_SORT = 0x100,
    CBS_HASSTRINGS = 0x200,
    CBS_NOINTEGRALHEIGHT = 0x400
};

// Bits have a meaning only together with the window's class: 0x2 sorts a list box, but makes a
// combo box drop down.
enum ListBoxStyle : DWORD {
    LBS_NOTIFY = 0x1,
    LBS_SORT = 0x2,
    LBS_NOREDRAW = 0x4,
    LBS_MULTIPLESEL = 0x8,
    LBS_OWNERDRAWFIXED = 0x10,
    LBS_OWNERDRAWVARIABLE = 0x20,
    LBS_HASSTRINGS = 0x40,
    LBS_NOINTEGRALHEIGHT = 0x100,
    LBS_WANTKEYBOARDINPUT = 0x400,
    LBS_EXTENDEDSEL = 0x800,
    LBS_NOSEL = 0x4000,
    LBS_CHECKBOXES = 0x8000 // a check list: each item has a box
};

enum ScrollBarStyle : DWORD { SBS_HORZ = 0x0, SBS_VERT = 0x1 };

enum TrackBarStyle : DWORD {
    TBS_HORZ = 0x0,
    TBS_AUTOTICKS = 0x1,
    TBS_VERT = 0x2,
    TBS_BOTH = 0x8,
    TBS_NOTICKS = 0x10,
    TBS_NOTHUMB = 0x80
};

// Vertical is the default here and UDS_HORZ is the flag, the reverse of scroll bars and track
// bars.
enum UpDownStyle : DWORD {
    UDS_WRAP = 0x1,
    UDS_SETBUDDYINT = 0x2,
    UDS_ALIGNRIGHT = 0x4,
    UDS_ALIGNLEFT = 0x8,
    UDS_AUTOBUDDY = 0x10,
    UDS_ARROWKEYS = 0x20,
    UDS_HORZ = 0x40,
    UDS_NOTHOUSANDS = 0x80
};

enum ProgressStyle : DWORD { PBS_SMOOTH = 0x1, PBS_VERTICAL = 0x4 };

enum ToolTipStyle : DWORD { TTS_ALWAYSTIP = 0x1, TTS_NOPREFIX = 0x2 };

enum StatusBarStyle : DWORD { SBARS_SIZEGRIP = 0x100 };

enum TabStyle : DWORD { TCS_FIXEDWIDTH = 0x400, TCS_FOCUSNEVER = 0x8000 };

// What a dialog may do with the keys; answers of WM_GETDLGCODE.
enum DialogCode : UINT {
    // These are flags that an answer can combine, for example 0x81 for arrows and characters.
    DLGC_WANTARROWS = 0x1,
    DLGC_WANTTAB = 0x2,
    DLGC_WANTALLKEYS = 0x4,
    DLGC_HASSETSEL = 0x8,
    // A push button answers with this or the next one, depending on whether it is currently the
    // default button.
    DLGC_DEFPUSHBUTTON = 0x10,
    DLGC_UNDEFPUSHBUTTON = 0x20,
    DLGC_RADIOBUTTON = 0x40,
    DLGC_WANTCHARS = 0x80,
    DLGC_STATIC = 0x100,
    DLGC_BUTTON = 0x2000
};
