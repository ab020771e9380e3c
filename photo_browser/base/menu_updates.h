// Menus outside of the main loop.
#pragma once

#include "platform/base/types.h"

// Asks the window's commands how the items look. Call it before a menu is tracked.
void UpdateMenuCmdUI(HMENU menu, HWND commandWindow);
bool IsCommandEnabled(HWND commandWindow, UINT id); // false also when nobody handles it
