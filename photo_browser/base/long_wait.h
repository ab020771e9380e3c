// Waiting for work in the background. What takes longer than a moment gets a small window that tells it, and the user
// may give up.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

struct LongWait {
    std::string caption, status;
    std::function<bool()> isDone;
    std::function<int()> percent = nullptr; // none, or -1 at first: nobody knows
};

// False: the user doesn't want it any more.
bool WaitPatiently(HWND owner, const LongWait& wait);
