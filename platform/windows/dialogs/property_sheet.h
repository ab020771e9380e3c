// Property sheets: pages behind tabs, with OK, Cancel and Apply; or, as a part of another dialog, without these
// buttons. A page gets its window when it is first shown. What concerns all pages is told only to those that have one.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/messages.h"

#pragma GCC visibility push(default)

struct PROPSHEETPAGE {
    DialogTemplate description; // its size counts from the start; its title is the tab's text
    HMODULE hInstance = nullptr;
    DLGPROC pfnDlgProc = nullptr;
    LPARAM lParam = 0;
    std::function<HWND(HWND sheet)> create; // in place of the above, for whoever makes the window by himself
};
enum SheetFlag : UINT {
    PSH_NOAPPLYNOW = 0x80,
    PSH_CHILD = 0x10000 // stands in another dialog; has no caption, and its buttons are hidden
};
struct PROPSHEETHEADER {
    UINT dwFlags = 0;
    HWND hwndParent = nullptr;
    std::string pszCaption;
    std::vector<PROPSHEETPAGE> pages;
    int nStartPage = 0;
};
HWND CreatePropertySheet(const PROPSHEETHEADER& header); // run it with RunPropertySheet(), or show a child
// IDOK or IDCANCEL. The window stays, hidden, as that of other dialogs.
intptr_t RunPropertySheet(HWND sheet, const std::function<bool(MSG&)>& beforeKeys = {});

// What a key does to pages behind tabs: 1 for Ctrl+Tab and Ctrl+Page Down, -1 for the way back, 0 for all others.
int PageStepOf(const MSG& message);

enum SheetControl : int { ID_APPLY_NOW = 12321, ID_SHEET_TABS = 12320 };
enum SheetMessage : UINT {  // to the sheet
    PSM_SETCURSEL = 0x0465, // wParam: index
    PSM_CHANGED = 0x0468,   // wParam: the page's window: Apply can be pressed
    PSM_UNCHANGED = 0x046D,
    PSM_APPLY = 0x046E,       // true: all pages have agreed
    PSM_PRESSBUTTON = 0x0471, // wParam: SheetButton
    PSM_GETTABCONTROL = 0x0474,
    PSM_GETCURRENTPAGEHWND = 0x0476,
    PSM_GETPAGEHWND = 0x04F0 // wParam: index; null: never shown yet
};
enum SheetButton : WPARAM { PSBTN_OK = 3, PSBTN_APPLYNOW = 4, PSBTN_CANCEL = 5 };

enum SheetNotice : int {   // to a page's window; answers go into DWL_MSGRESULT
    PSN_SETACTIVE = -200,  // -1: the page can't be shown now
    PSN_KILLACTIVE = -201, // non-zero: the page stays
    PSN_APPLY = -202,      // PSNRET_INVALID: something is wrong, and the page is shown
    PSN_RESET = -203,      // the sheet was cancelled
    PSN_QUERYCANCEL = -209 // non-zero: the sheet stays open
};
enum : int { PSNRET_NOERROR = 0, PSNRET_INVALID = 1 };

#pragma GCC visibility pop
