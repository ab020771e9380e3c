// Compares the contents of two files. Reads them in pieces, since they may be films.
#pragma once

#include <functional>
#include <string>

#pragma GCC visibility push(default)
// Also returns false if a file can't be read, or if goesOn() returns false.
bool haveSameContent(const std::string& one, const std::string& other, const std::function<bool()>& goesOn = nullptr);
#pragma GCC visibility pop
