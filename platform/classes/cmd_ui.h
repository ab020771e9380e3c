// The appearance of commands in menus, on toolbars and on buttons. Menus are updated when they open, toolbars in idle
// time.
#pragma once

#include <string_view>

#include "platform/classes/command_target.h"

#pragma GCC visibility push(default)

// The base class for each kind of element that displays a command. Update handlers get such an object and set the
// command's current state.
class CCmdUI {
public:
    explicit CCmdUI(UINT id)
        : id(id) {}
    virtual ~CCmdUI() = default;

    virtual void Enable(bool on = true) = 0;
    virtual void SetCheck(int check = 1) = 0; // check 2: undetermined
    virtual void SetRadio(bool on = true) { SetCheck(on); }
    virtual void SetText(std::string_view text) = 0;

    // Calls the target's update handler. If there is no handler for the command, it is disabled on request.
    void DoUpdate(CCmdTarget& target, bool disableWithoutHandler = true);

    const UINT id;
};

// Includes sub-menus. To be called before tracking a menu whose owner isn't a frame.
void UpdateMenu(HMENU menu, CCmdTarget& target);
// Updates the buttons among a window's children. Check boxes and radio buttons stay enabled even without a handler.
void UpdateDialogControls(HWND parent, CCmdTarget& target, bool disableWithoutHandler = true);

#pragma GCC visibility pop
