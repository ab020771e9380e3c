// The keyboard shortcuts of the main frame, which work in all its panes, and ids of its commands that aren't in a menu.
#pragma once

#include "photo_browser/base/shortcut_table.h"

enum FrameCommand : UINT { RefreshFolders = 20200, NextTreeMode = 5004, ToggleViewerMode = 5005, PrintFolder = 57607 };

std::vector<Shortcut> FrameShortcuts();
