// Saves pictures to new files. Existing files are never replaced, not even if they were created a moment before.
#pragma once

#include <functional>
#include <string>

#include "platform/base/result.h"

std::string NumberedName(const std::string& prefix, int number, int digits); // for example "Scan007"
// save() writes to a temporary file, which is renamed when it is complete. Returns the error EEXIST if the file already
// exists.
Result<void> SaveNewFile(const std::string& path, const std::function<bool(const char* path)>& save);
