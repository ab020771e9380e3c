// Names against patterns, without regard to case.
#pragma once

#include <string_view>

// * ? and sets such as [a-z] or [!a-z]. Characters are those of UTF-8.
bool matchesWildcard(std::string_view pattern, std::string_view name);
