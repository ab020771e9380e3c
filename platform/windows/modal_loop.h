// The message loop of all modal states: dialogs, menus, message boxes and drags. It handles messages like the program's
// main loop, and does idle work when there are none.
#pragma once

#include <functional>

#include "platform/base/types.h"

struct MSG;

#pragma GCC visibility push(default)

struct ModalLoop {
    std::function<bool()> done;          // asked before each message; also ends a state inside nested loops
    std::function<bool(MSG&)> translate; // true: the message is used up. Else it is translated and dispatched
    HWND idleTarget = nullptr;           // gets WM_ENTERIDLE each time the queue has run dry
    WPARAM idleReason = 0;               // MSGF_
    HWND idleSender = nullptr;           // the dialog, menu, progress window or slide show that it runs for, if any

    // False if the program is quitting. The quit message stays in the queue for the outer loops.
    bool run();
};

// Whether a dialog, message box, menu, progress window or slide show is open anywhere in the program.
bool IsAnythingModal();

#pragma GCC visibility pop
