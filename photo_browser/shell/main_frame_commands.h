// The main frame's keys, which hold in all its panes, and its commands that stand in no menu.
#pragma once

#include "photo_browser/base/shortcut_table.h"

enum FrameCommand : UINT { RefreshFolders = 20200, NextTreeMode = 5004, ToggleViewerMode = 5005, PrintFolder = 57607 };

std::vector<Shortcut> FrameShortcuts();
