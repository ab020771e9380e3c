// The message loop of all modal states: dialogs, menus, message boxes and drags. It handles messages like the program's
// main loop, and does idle work when there are none.
#pragma once

#include <functional>

#include "platform/base/types.h"

struct MSG;

#pragma GCC visibility push(default)

struct ModalLoop {
    std::function<bool()> done; // checked before each message; also ends the loop if it became true in a nested loop
    // Returns true if it has handled the message; otherwise the message is translated and dispatched.
    std::function<bool(MSG&)> translate;
    HWND idleTarget = nullptr; // gets WM_ENTERIDLE each time the queue has become empty
    WPARAM idleReason = 0;     // one of the MSGF_ constants
    HWND idleSender = nullptr; // the dialog, menu, progress window or slide show that runs this loop; null if none
    bool isWork = false;       // waits for work that has disabled its owner

    // False if the program is quitting. The quit message stays in the queue for the outer loops.
    bool run();
};

// Whether a dialog, message box, menu, progress window or slide show is open anywhere in the program.
bool IsAnythingModal();

// The innermost running loop if it waits for work; otherwise null.
const ModalLoop* RunningWork();

#pragma GCC visibility pop
