// Shared by dialogs and property sheets while they run modally.
#pragma once

#include "platform/classes/wait_cursor.h"
#include "platform/classes/wnd.h"
#include "platform/windows/dialogs/dialog.h"

bool translateModal(MSG& message); // calls PreTranslateMessage() like the program's main loop, and handles exceptions
// Handles Tab, access keys and other dialog keys. An embedded dialog leaves them to the surrounding one, so that they
// work for the whole.
bool translateDialogKeys(HWND dialog, MSG& message);

// Shows the normal cursor during a modal dialog, even if the program is busy.
class WaitPause {
public:
    WaitPause() { setWaitCursors(0); }
    ~WaitPause() { setWaitCursors(waits); }
    WaitPause(const WaitPause&) = delete;
    WaitPause& operator=(const WaitPause&) = delete;

private:
    int waits = waitCursors();
};

template <typename Create, typename Run>
int runModal(CWnd& object, Create&& create, Run&& run) {
    WaitPause pause;
    if (!create()) return -1;
    HWND dialog = object; // taken before the call, which may destroy the object
    auto result = run(dialog, translateModal);
    DestroyWindow(dialog);
    return int(result);
}
