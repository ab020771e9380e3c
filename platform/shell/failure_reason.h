// Why the system refused something, in the user's words.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)
std::string FailureReason(const Error& error); // "the disk is full": names and full stop are the caller's
std::string NameAndReason(const std::string& file, const Error& error); // "a.jpg: the disk is full"
// A message about many files: a line for each below the heading, and at last how many more there are.
std::string FailureList(std::string heading, const std::vector<std::string>& lines);
#pragma GCC visibility pop
