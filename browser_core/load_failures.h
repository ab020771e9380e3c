// Why a drawing couldn't be loaded, or only some of its pages.
#pragma once

#include <string>

#pragma GCC visibility push(default)
// A message for the user; empty if there is none. Can be called on any thread.
std::string KpxGetLoadFailure(const std::string& path);
#pragma GCC visibility pop
