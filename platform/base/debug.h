// Debugging output for developers.
#pragma once

#include <string_view>

#pragma GCC visibility push(default)

// Writes to the standard error if the environment variable SUITE_DEBUG is set. Never pass passwords.
void OutputDebugString(std::string_view text);

#pragma GCC visibility pop
