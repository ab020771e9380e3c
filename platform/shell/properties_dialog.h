// A dialog with the properties of files and folders.
#pragma once

#include <vector>

#include "platform/shell/shell_folder.h"

void showProperties(HWND owner, const std::vector<ShellItem>& items);
