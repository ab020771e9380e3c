// Collects the properties of an item in a folder.
#pragma once

#include "platform/objects/shell_link.h"
#include "platform/shell/shell_folder.h"

Result<ShellItem> makeShellItem(const std::string& folder, ItemId element); // folder: "" = the computer
ShellItem desktopItem();
