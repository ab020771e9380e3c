// The active window, the focus and the captured pointer. Changes may be nested: a message handler may set the focus
// elsewhere at once, and the latest change wins.
#pragma once

#include "platform/windows/window_object.h"

class Focus {
public:
    static Focus& instance();

    HWND focused() const { return focusWindow; }
    HWND active() const { return activeWindow; }
    HWND captured() const { return captureWindow; }
    bool inFront() const { return programActive; }

    HWND setFocus(HWND window); // returns the window that had the focus
    enum class By { Program, Click, Desktop };
    bool activate(HWND topLevel, By cause = By::Program);
    bool bringToFront(HWND topLevel); // also if another program is in front
    HWND capture(HWND window);        // null releases the capture; returns the previous window

    void hostActivated(HWND topLevel, bool active);
    void leave(Window& window); // called when the window is hidden, disabled or destroyed
    void forget(HWND window);

    // The window that gets the input instead of one that is disabled by a dialog.
    static HWND lastEnabledPopup(HWND topLevel);

private:
    void changeFocus(HWND window);
    void setProgramActive(bool active);

    HWND focusWindow = nullptr, activeWindow = nullptr, captureWindow = nullptr;
    bool programActive = false;
    // Another program is in front: code may still change the focus, but must not bring our window forward.
    bool otherInFront = false;
};
