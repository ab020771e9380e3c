// The Print Screen key as a tool of the program. While a window has it, each press puts the screen on the clipboard,
// with Alt the active window alone, and then sends the window the message. Main thread only.
#pragma once

#include <functional>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

UINT GetPrintScreenMessage();

enum class GrabbedPointer { Hidden, Drawn };
// False: the desktop keeps its screen and keys to itself.
bool InstallKBHook(HWND window, GrabbedPointer pointer);
bool UnInstallKBHook(HWND window); // the desktop has its key again; false: this window didn't have it

#pragma GCC visibility pop

// The border to the plug-in that knows the display.
struct GrabbedScreen {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // 32 bits, blue first, rows from the top
};
class ScreenGrabber {
public:
    virtual ~ScreenGrabber() = default;
    // The function is called on a thread of its own.
    virtual Result<void> takeKey(GrabbedPointer pointer, std::function<void(GrabbedScreen)> pressed) = 0;
    virtual void giveKeyBack() = 0; // no call comes afterwards
};
// What the plug-in exports, under the name "screenGrabber". It lives as long as the process.
using GetScreenGrabber = ScreenGrabber*();
