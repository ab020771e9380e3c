// The browser's keyboard shortcuts, and ids of commands that aren't in a menu. The commands are implemented in the
// *_commands.cpp files.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT InitialOpen = 25031; // posted by the browser to itself; opens the first folder when the window exists
constexpr UINT LeaveMissingFolder = 25033;   // also posted to itself; leaves the folder if it doesn't exist any more
constexpr UINT EndSearchOrSelectNone = 5007; // the Escape key
constexpr UINT FirstFavorite = 1224, LastFavorite = 1323;

std::vector<Shortcut> BrowserShortcuts();
