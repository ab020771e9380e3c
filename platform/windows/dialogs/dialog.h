// Dialogs from templates, modal and modeless, and message boxes.
//
// The dialog's procedure sees each message first and answers true for those it has handled; a result for the sender
// goes into DWL_MSGRESULT. WM_INITDIALOG answers true when the focus may go to the first control.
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
    DM_GETDEFID = 0x0400, // the id of the button that Enter presses, 0 for none
    DM_SETDEFID = 0x0401,
    WM_NEXTDLGCTL = 0x0028 // wParam: the next control, or with 0 in lParam: 1 = back, 0 = on
};

// Gives the value that EndDialog() was called with, -1 when there is no such template.
intptr_t DialogBoxParam(HMODULE module, UINT id, HWND owner, DLGPROC procedure, LPARAM parameter);
intptr_t DialogBoxIndirectParam(const DialogTemplate& description, HMODULE module, HWND owner, DLGPROC procedure,
                                LPARAM parameter); // module: for its pictures
// A page becomes a child of the window, other dialogs are owned by it. They are hidden until ShowWindow().
HWND CreateDialogParam(HMODULE module, UINT id, HWND parent, DLGPROC procedure, LPARAM parameter);
HWND CreateDialogIndirectParam(const DialogTemplate& description, HMODULE module, HWND parent, DLGPROC procedure,
                               LPARAM parameter);
// Marks the dialog: its loop ends when the running handler has returned, also through nested loops.
bool EndDialog(HWND dialog, intptr_t result);
// Shows a dialog that was created before and runs until EndDialog(); the owner is disabled meanwhile. The window stays,
// hidden. beforeKeys sees each message first; true = used up.
intptr_t RunModalDialog(HWND dialog, const std::function<bool(MSG&)>& beforeKeys = {});
// For loops with modeless dialogs: Tab, arrows, Enter, Escape and letters. True: used up.
bool IsDialogMessage(HWND dialog, MSG& message);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
bool SetDlgItemText(HWND dialog, int id, std::string_view text);
std::string GetDlgItemText(HWND dialog, int id);
bool SetDlgItemInt(HWND dialog, int id, int value);
int GetDlgItemInt(HWND dialog, int id, bool* good = nullptr); // 0 and not good when the text is no number
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
bool CheckDlgButton(HWND dialog, int id, int state);
int IsDlgButtonChecked(HWND dialog, int id);
// Of a dialog whose template has pages: the controls of the others are hidden. The first one is shown from the start.
bool ShowDialogPage(HWND dialog, int index);
bool CheckRadioButton(HWND dialog, int first, int last, int chosen); // all ids between first and last

// Dialog units follow the interface font: x * width / 4 and y * height / 8.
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
    MB_ICONINFORMATION = 0x40, // shows no sign
    MB_DEFBUTTON1 = 0,
    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200
};
// Escape gives the button that changes nothing: Cancel, else No, else the only one.
int MessageBox(HWND owner, std::string_view text, std::string_view caption, UINT flags = MB_OK);

// The same with buttons that say what they do.
enum class MessageSign { None, Question, Warning };
struct MessageButton {
    int id;
    std::string text;
};
int ShowMessage(HWND owner, std::string_view text, std::string_view caption, MessageSign sign,
                const std::vector<MessageButton>& buttons, int defaultId, int escapeId);

#pragma GCC visibility pop
