// Renames files and folders. If that fails, tells the user why.
#pragma once

#include <optional>
#include <string>

#include "browser_core/folders.h"
#include "platform/base/types.h"
#include "platform/shell/file_operation.h"

// text: the new name including the extension. Returns nothing if the item wasn't renamed.
std::optional<MovedFile> RenameItem(KpxContext core, HWND owner, KpxFolder folder, KpxItem item,
                                    const std::string& name);
// For folders that no browser shows.
bool RenameNewFolder(HWND owner, const std::string& path, const std::string& name);
