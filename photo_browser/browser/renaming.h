// Renames files and folders. If that fails, tells the user why.
#pragma once

#include <optional>
#include <string>

#include "browser_core/folders.h"
#include "photo_browser/base/app_context.h"
#include "platform/base/types.h"
#include "platform/shell/file_operation.h"

// text: the new name including the extension. Returns nothing if the item wasn't renamed.
std::optional<MovedFile> RenameItem(KpxContext core, HWND owner, KpxFolder folder, KpxItem item,
                                    const std::string& name);
// For files in other folders than the shown one. Also moves their companion files and updates the links to them.
bool RenameFile(CAppContext& context, HWND owner, const std::string& path, const std::string& text);
// For folders that no browser shows.
bool RenameNewFolder(HWND owner, const std::string& path, const std::string& name);
