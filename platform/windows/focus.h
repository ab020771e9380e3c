// Which window is active, has the focus, holds the pointer. Changes nest: a handler may hand the focus on at once, and
// the newest change wins.
#pragma once

#include "platform/windows/window_object.h"

class Focus {
public:
    static Focus& instance();

    HWND focused() const { return focusWindow; }
    HWND active() const { return activeWindow; }
    HWND captured() const { return captureWindow; }
    bool inFront() const { return programActive; }

    HWND setFocus(HWND window); // the one that lost it
    enum class By { Program, Click, Desktop };
    bool activate(HWND topLevel, By cause = By::Program);
    bool bringToFront(HWND topLevel); // also when another program is there
    HWND capture(HWND window);        // null lets go; gives the old one

    void hostActivated(HWND topLevel, bool active);
    void leave(Window& window); // it is hidden, disabled or destroyed
    void forget(HWND window);

    // Where input for a window goes that a dialog has disabled.
    static HWND lastEnabledPopup(HWND topLevel);

private:
    void changeFocus(HWND window);
    void setProgramActive(bool active);

    HWND focusWindow = nullptr, activeWindow = nullptr, captureWindow = nullptr;
    bool programActive = false;
    bool otherInFront = false; // code may change the focus then, but it takes no other program's place
};
