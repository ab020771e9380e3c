// Where a path leads through all its links. What doesn't exist yet stays as it is behind the part that does.
#pragma once

#include <string>

#pragma GCC visibility push(default)

std::string realPath(const std::string& path);

#pragma GCC visibility pop
