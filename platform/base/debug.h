// Notes for developers, and texts with numbered places for values.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

// To the standard error when SUITE_DEBUG is set, else nowhere. Never pass passwords.
void OutputDebugString(std::string_view text);

// "%1 of %2": the places may stand in any order; "%%" is a percent sign, a place without a value stays as it is.
std::string formatMessage(std::string_view text, const std::vector<std::string>& values);

#pragma GCC visibility pop
