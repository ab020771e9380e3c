// How a command looks where it is shown: in a menu, on a toolbar, on a button. Menus ask when they open, toolbars
// whenever the program has nothing else to do.
#pragma once

#include <string_view>

#include "platform/classes/command_target.h"

#pragma GCC visibility push(default)

// Each place that shows commands has a class of its own. Update handlers get one and say what holds now.
class CCmdUI {
public:
    explicit CCmdUI(UINT id)
        : id(id) {}
    virtual ~CCmdUI() = default;

    virtual void Enable(bool on = true) = 0;
    virtual void SetCheck(int check = 1) = 0; // 2: partly
    virtual void SetRadio(bool on = true) { SetCheck(on); }
    virtual void SetText(std::string_view text) = 0;

    // Asks the target's update handlers. A command that nobody handles is disabled, if wished.
    void DoUpdate(CCmdTarget& target, bool disableWithoutHandler = true);

    const UINT id;
};

// Also in sub-menus. Call it before a menu is tracked whose owner is no frame.
void UpdateMenu(HMENU menu, CCmdTarget& target);
// The buttons among a window's children. Check boxes and radio buttons stay usable without a handler.
void UpdateDialogControls(HWND parent, CCmdTarget& target, bool disableWithoutHandler = true);

#pragma GCC visibility pop
