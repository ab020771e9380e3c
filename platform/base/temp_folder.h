// Private temporary folders.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

// Creates a new folder in tempPath() that only this user can access. The caller deletes it.
Result<std::string> createTempFolder(std::string_view prefix);
// Deletes all folders that are left. For program exits that skip the usual clean-up.
void deleteTempFolders();

#pragma GCC visibility pop
