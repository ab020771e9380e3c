// Finds out what a folder tells about one of its items.
#pragma once

#include "platform/shell/shell_folder.h"
#include "platform/shell/shell_link.h"

Result<ShellItem> makeShellItem(const std::string& folder, ItemId element); // folder: "" for the computer
ShellItem desktopItem();
