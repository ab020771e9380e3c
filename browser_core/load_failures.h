// Why a file that was loaded has no picture, or not all of its pages.
#pragma once

#include <string>

#pragma GCC visibility push(default)
// For the user, from any thread. Empty: nobody knows more.
std::string KpxGetLoadFailure(const std::string& path);
#pragma GCC visibility pop
