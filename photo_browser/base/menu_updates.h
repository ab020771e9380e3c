// Updates menus that are shown outside of the main loop.
#pragma once

#include "platform/base/types.h"

// Asks the window's commands for the state of the menu's items. To be called before the menu is tracked.
void UpdateMenuCmdUI(HMENU menu, HWND commandWindow);
bool IsCommandEnabled(HWND commandWindow, UINT id); // false also if the window has no such command
