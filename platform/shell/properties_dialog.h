// What the desktop knows of files and folders, in a dialog.
#pragma once

#include <vector>

#include "platform/shell/shell_folder.h"

void showProperties(HWND owner, const std::vector<ShellItem>& items);
