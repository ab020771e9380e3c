// Property sheets: pages with tabs and the buttons OK, Cancel and Apply, or without these buttons as a part of another
// dialog. The window of a page is created when the page is shown for the first time. Notifications to all pages are
// sent only to those that have a window.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/messages.h"

#pragma GCC visibility push(default)

struct PROPSHEETPAGE {
    DialogTemplate description; // its size is considered from the start; its title is the text of the tab
    HMODULE hInstance = nullptr;
    DLGPROC pfnDlgProc = nullptr;
    LPARAM lParam = 0;
    std::function<HWND(HWND sheet)> create; // used instead of the description if the caller creates the window itself
};
enum SheetFlag : UINT {
    PSH_NOAPPLYNOW = 0x80,
    PSH_CHILD = 0x10000 // embedded in another dialog: without a caption and with hidden buttons
};
struct PROPSHEETHEADER {
    UINT dwFlags = 0;
    HWND hwndParent = nullptr;
    std::string pszCaption;
    std::vector<PROPSHEETPAGE> pages;
    int nStartPage = 0;
};
HWND CreatePropertySheet(const PROPSHEETHEADER& header); // to be run with RunPropertySheet(), or shown as a child
// Returns IDOK or IDCANCEL. Like with other dialogs, the window is hidden, not destroyed.
intptr_t RunPropertySheet(HWND sheet, const std::function<bool(MSG&)>& beforeKeys = {});

// The keys that switch pages: 1 for Ctrl+Tab and Ctrl+Page Down, -1 for the opposite direction, 0 for all others.
int PageStepOf(const MSG& message);

enum SheetControl : int { ID_APPLY_NOW = 12321, ID_SHEET_TABS = 12320 };
enum SheetMessage : UINT {  // messages to the sheet
    PSM_SETCURSEL = 0x0465, // wParam: index
    PSM_CHANGED = 0x0468,   // wParam: the window of a page that has changed; enables Apply
    PSM_UNCHANGED = 0x046D,
    PSM_APPLY = 0x046E,       // returns true if all pages have accepted
    PSM_PRESSBUTTON = 0x0471, // wParam: SheetButton
    PSM_GETTABCONTROL = 0x0474,
    PSM_GETCURRENTPAGEHWND = 0x0476,
    PSM_GETPAGEHWND = 0x04F0 // wParam: index; returns null if the page hasn't been shown yet
};
enum SheetButton : WPARAM { PSBTN_OK = 3, PSBTN_APPLYNOW = 4, PSBTN_CANCEL = 5 };

enum SheetNotice : int {   // notifications to a page's window, which stores its answer in DWL_MSGRESULT
    PSN_SETACTIVE = -200,  // -1: the page can't be shown now
    PSN_KILLACTIVE = -201, // not 0: the page can't be left
    PSN_APPLY = -202,      // PSNRET_INVALID: the page contains an error and is shown
    PSN_RESET = -203,      // the sheet was cancelled
    PSN_QUERYCANCEL = -209 // not 0: the sheet can't be closed
};
enum : int { PSNRET_NOERROR = 0, PSNRET_INVALID = 1 };

#pragma GCC visibility pop
