// Waits for work in the background. If it takes longer than a moment, a small window shows this and lets the user
// cancel.
#pragma once

#include <functional>
#include <stop_token>
#include <string>

#include "platform/base/types.h"

struct LongWait {
    std::string caption, status;
    std::function<bool()> isDone;
    std::function<int()> percent = nullptr; // no progress bar if it is empty or first returns -1
};

// Returns false if the user has cancelled.
bool WaitPatiently(HWND owner, const LongWait& wait);

// Does the work on another thread and waits for it in the same way; isDone isn't needed. Returns false if the user has
// cancelled or the work has thrown an exception. A cancelled thread is asked to stop, but not joined, because it may
// hang on a disk that doesn't answer: `work` must own all that it uses, and check the token before each file. Without
// an owner window, the calling thread does the work.
bool WorkPatiently(HWND owner, LongWait wait, std::function<void(const std::stop_token&)> work);
