// Whether this user may write a file, or create files in a folder.
#pragma once

#include <string>

#pragma GCC visibility push(default)

bool mayWrite(const std::string& path);

#pragma GCC visibility pop
