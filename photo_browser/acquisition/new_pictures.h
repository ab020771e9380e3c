// Pictures that get files of their own. A name that is taken is never written over, whoever took it a moment before.
#pragma once

#include <functional>
#include <string>

#include "platform/base/result.h"

std::string NumberedName(const std::string& prefix, int number, int digits); // "Scan007"
// It gets its name when it is complete, so save() is given another one. EEXIST: there is such a file.
Result<void> SaveNewFile(const std::string& path, const std::function<bool(const char* path)>& save);
