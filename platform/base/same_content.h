// Whether two files hold the same bytes. They may be films, so they are read in pieces.
#pragma once

#include <functional>
#include <string>

#pragma GCC visibility push(default)
// False as well when one of them can't be read, or when the caller doesn't go on.
bool haveSameContent(const std::string& one, const std::string& other, const std::function<bool()>& goesOn = nullptr);
#pragma GCC visibility pop
