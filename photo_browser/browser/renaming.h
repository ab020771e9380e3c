// Files and folders get new names, or the user hears why not.
#pragma once

#include <optional>
#include <string>

#include "browser_core/folders.h"
#include "platform/base/types.h"
#include "platform/shell/file_operation.h"

// The name with its ending. Nothing: it wasn't changed.
std::optional<MovedFile> RenameItem(KpxContext core, HWND owner, KpxFolder folder, KpxItem item,
                                    const std::string& name);
bool RenameNewFolder(HWND owner, const std::string& path, const std::string& name); // that no browser shows
