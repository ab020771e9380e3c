// Compares names with patterns, case-insensitively.
#pragma once

#include <string_view>

// Patterns may contain *, ? and sets such as [a-z] or [!a-z]. Both texts are UTF-8.
bool matchesWildcard(std::string_view pattern, std::string_view name);
