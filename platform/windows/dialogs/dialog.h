// Modal and modeless dialogs from templates, and message boxes.
//
// The dialog procedure gets each message first and returns true if it has handled it. A result for the sender is stored
// in DWL_MSGRESULT. For WM_INITDIALOG, returning true sets the focus to the first control.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/dialogs/control_order.h"
#include "platform/windows/dialogs/dialog_template.h"
#include "platform/windows/window.h"

struct MSG;

#pragma GCC visibility push(default)

using DLGPROC = intptr_t (*)(HWND, UINT, WPARAM, LPARAM);

enum DialogCommand : int {
    IDOK = 1,
    IDCANCEL = 2,
    IDABORT = 3,
    IDRETRY = 4,
    IDIGNORE = 5,
    IDYES = 6,
    IDNO = 7,
    IDCLOSE = 8,
    IDHELP = 9
};
enum DialogMessage : UINT {
    DM_GETDEFID = 0x0400, // returns the id of the default button, 0 for none
    DM_SETDEFID = 0x0401,
    WM_NEXTDLGCTL = 0x0028 // wParam: the next control; if lParam is 0: whether to go back (1) or forward (0)
};

// Returns the value that was passed to EndDialog(), or -1 if there is no such template.
intptr_t DialogBoxParam(HMODULE module, UINT id, HWND owner, DLGPROC procedure, LPARAM parameter);
intptr_t DialogBoxIndirectParam(const DialogTemplate& description, HMODULE module, HWND owner, DLGPROC procedure,
                                LPARAM parameter); // module: contains the pictures of the dialog
// If the template is a page, the dialog becomes a child of `parent`, otherwise `parent` is its owner. It is hidden
// until ShowWindow() is called.
HWND CreateDialogParam(HMODULE module, UINT id, HWND parent, DLGPROC procedure, LPARAM parameter);
HWND CreateDialogIndirectParam(const DialogTemplate& description, HMODULE module, HWND parent, DLGPROC procedure,
                               LPARAM parameter);
// Ends the dialog's message loop as soon as the current handler has returned, even if nested loops are running.
bool EndDialog(HWND dialog, intptr_t result);
// Shows a dialog that was created before and returns after EndDialog(). Its owner is disabled meanwhile. The window is
// hidden, not destroyed. beforeKeys gets each message first and returns true if it has handled it.
intptr_t RunModalDialog(HWND dialog, const std::function<bool(MSG&)>& beforeKeys = {});
HWND GetModalDialog(); // the one whose loop runs, the innermost if there are several; null: none
// Returns whether the user has gone on in another window of this program: the active window is neither `before` nor the
// owner's top-level window, nor a dialog of these. False while another program is in front.
bool IsUserElsewhere(HWND before, HWND owner);
// For message loops with modeless dialogs: handles Tab, arrows, Enter, Escape and access keys. True: the message was
// handled.
bool IsDialogMessage(HWND dialog, MSG& message);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
bool SetDlgItemText(HWND dialog, int id, std::string_view text);
std::string GetDlgItemText(HWND dialog, int id);
bool SetDlgItemInt(HWND dialog, int id, int value);
// If the text isn't a number, returns 0 and sets `good` to false.
int GetDlgItemInt(HWND dialog, int id, bool* good = nullptr);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
bool CheckDlgButton(HWND dialog, int id, int state);
int IsDlgButtonChecked(HWND dialog, int id);
// For dialogs whose template contains pages: shows one page and hides the controls of the others. Initially the first
// one is shown.
bool ShowDialogPage(HWND dialog, int index);
// Checks one radio button and unchecks all others with ids between first and last.
bool CheckRadioButton(HWND dialog, int first, int last, int chosen);

// The width of 4 and the height of 8 dialog units, for the interface font.
SIZE GetDialogBaseUnits();
bool MapDialogRect(HWND dialog, RECT* rect);

// ---- messages to the user ---------------------------------------------------------------------------------------

enum MessageBoxFlag : UINT {
    MB_OK = 0,
    MB_OKCANCEL = 1,
    MB_ABORTRETRYIGNORE = 2,
    MB_YESNOCANCEL = 3,
    MB_YESNO = 4,
    MB_RETRYCANCEL = 5,
    MB_ICONERROR = 0x10,
    MB_ICONQUESTION = 0x20,
    MB_ICONEXCLAMATION = 0x30,
    MB_ICONWARNING = 0x30,
    MB_ICONINFORMATION = 0x40, // displayed without an icon
    MB_DEFBUTTON1 = 0,
    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200
};
// Escape returns the button that changes nothing: Cancel, else No, else the only one.
int MessageBox(HWND owner, std::string_view text, std::string_view caption, UINT flags = MB_OK);

// The same with custom texts for the buttons.
enum class MessageSign { None, Question, Warning };
struct MessageButton {
    int id;
    std::string text;
};
int ShowMessage(HWND owner, std::string_view text, std::string_view caption, MessageSign sign,
                const std::vector<MessageButton>& buttons, int defaultId, int escapeId);

#pragma GCC visibility pop
