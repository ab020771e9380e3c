// Notes for developers.
#pragma once

#include <string_view>

#pragma GCC visibility push(default)

// To the standard error when SUITE_DEBUG is set, else nowhere. Never pass passwords.
void OutputDebugString(std::string_view text);

#pragma GCC visibility pop
