// The browser's keys, and its commands that stand in no menu. What commands do is in the files of their families.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT InitialOpen = 25031;          // a browser to itself, once its window is there
constexpr UINT LeaveMissingFolder = 25033;   // the same, when the folder that it shows may have gone
constexpr UINT FolderRead = 25034;           // the same, when the items of a far folder are there
constexpr UINT EndSearchOrSelectNone = 5007; // Escape
constexpr UINT FirstFavorite = 1224, LastFavorite = 1323;

std::vector<Shortcut> BrowserShortcuts();
