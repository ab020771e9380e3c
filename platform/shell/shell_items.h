// Finds out what a folder tells about one of its items.
#pragma once

#include "platform/objects/shell_link.h"
#include "platform/shell/shell_folder.h"

Result<ShellItem> makeShellItem(const std::string& folder, ItemId element); // folder: "" for the computer
ShellItem desktopItem();
