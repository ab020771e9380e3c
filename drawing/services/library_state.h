// Global state of the running drawing library.
#pragma once

#include <atomic>
#include <string>

#include "platform/base/thread.h"
#include "platform/base/types.h"

struct LibraryState {
    HMODULE texts = nullptr;
    std::string textsExtension;
    std::atomic<ThreadId> mainThread = 0;
    std::atomic<HWND> mainFrame = nullptr; // main window of the host
    static constexpr int normalQuality = 6;
    std::atomic<int> redrawQuality = normalQuality;
};
LibraryState& libraryState();
