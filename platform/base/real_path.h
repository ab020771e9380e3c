// Resolves all symbolic links of a path, also those with missing targets. The part that doesn't exist yet is kept as it
// is.
#pragma once

#include <string>

#pragma GCC visibility push(default)

std::string realPath(const std::string& path);

#pragma GCC visibility pop
