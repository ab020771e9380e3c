// The browser's commands that are no plain calls: their keys, and what lists of them mean.
#pragma once

#include "photo_browser/base/shortcut_table.h"

constexpr UINT InitialOpen = 25031;          // a browser to itself, once its window is there
constexpr UINT EndSearchOrSelectNone = 5007; // Escape

std::vector<Shortcut> BrowserShortcuts();

int ListModeOf(UINT command);
int SortKeyOf(UINT command); // KpxSortKey; 0: another command
int NextSortKeyAfter(int order);
