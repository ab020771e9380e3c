// Files and folders get new names, or the user hears why not.
#pragma once

#include <string>

#include "browser_core/folders.h"
#include "platform/base/types.h"

// The name with its ending. False: nothing was changed.
bool RenameItem(KpxContext core, HWND owner, KpxFolder folder, KpxItem item, const std::string& name);
bool RenameNewFolder(HWND owner, const std::string& path, const std::string& name); // that no browser shows
