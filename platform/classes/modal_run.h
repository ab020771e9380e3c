// What dialogs and property sheets share when they ask the user something.
#pragma once

#include "platform/classes/wait_cursor.h"
#include "platform/classes/wnd.h"
#include "platform/windows/dialogs/dialog.h"

bool translateModal(MSG& message); // as the program's main loop does; failures end here
// The keys of a dialog, unless it stands in another one: Tab and letters move through the whole.
bool translateDialogKeys(HWND dialog, MSG& message);

// The user can act while a dialog asks him, whatever the program was busy with.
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
    HWND dialog = object; // the object may go with it
    auto result = run(dialog, translateModal);
    DestroyWindow(dialog);
    return int(result);
}
