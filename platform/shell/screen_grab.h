// Assigns the Print Screen key to a window. Each press copies the screen to the clipboard, or only the active window if
// Alt is held. Then GetPrintScreenMessage() is sent to the window. Main thread only.
#pragma once

#include <functional>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

UINT GetPrintScreenMessage();

enum class GrabbedPointer { Hidden, Drawn };
// Returns false if the key isn't available on this desktop, or another window has it.
bool InstallKBHook(HWND window, GrabbedPointer pointer);
bool UnInstallKBHook(HWND window); // returns the key to the desktop; false: the window didn't have it

#pragma GCC visibility pop

// The interface of the plug-in that accesses the display.
struct GrabbedScreen {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // 32 bits, blue first, rows from the top
};
class ScreenGrabber {
public:
    virtual ~ScreenGrabber() = default;
    // `pressed` is called on the plug-in's own thread.
    virtual Result<void> takeKey(GrabbedPointer pointer, std::function<void(GrabbedScreen)> pressed) = 0;
    virtual void giveKeyBack() = 0; // `pressed` isn't called any more after this returns
};
// Exported by the plug-in under the name "screenGrabber". The object lives as long as the process.
using GetScreenGrabber = ScreenGrabber*();
