// Menus and messages outside of the main loop.
#pragma once

#include "platform/base/types.h"

// Asks the window's commands how the items look. Call it before a menu is tracked.
void UpdateMenuCmdUI(HMENU menu, HWND commandWindow);
// Handles the messages of that range that wait now. 0, 0: all.
void PumpMessages(HWND window, UINT first, UINT last);
