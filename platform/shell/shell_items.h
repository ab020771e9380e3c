// Collects the properties of an item in a folder.
#pragma once

#include "platform/objects/shell_link.h"
#include "platform/shell/server_list.h"
#include "platform/shell/shell_folder.h"

// folder: "" = the computer. listed: may know the item.
Result<ShellItem> makeShellItem(const std::string& folder, ItemId element, const ServerList& listed = {});
Result<ShellItem> shellItem(const ItemIdList& place, const ServerList& listed);
ShellItem desktopItem();
