// Folders for files that others shall not see.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

// A new one in tempPath(), which only this user can look into. Who made it deletes it.
Result<std::string> createTempFolder(std::string_view prefix);
// All that are left, when the process has to end before anybody can delete his own.
void deleteTempFolders();

#pragma GCC visibility pop
