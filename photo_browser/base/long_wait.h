// Waits for work in the background. If it takes longer than a moment, a small window shows this and lets the user
// cancel.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

struct LongWait {
    std::string caption, status;
    std::function<bool()> isDone;
    std::function<int()> percent = nullptr; // no progress bar if it is empty or first returns -1
};

// Returns false if the user has cancelled.
bool WaitPatiently(HWND owner, const LongWait& wait);
