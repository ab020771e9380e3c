// Explains system errors to the user.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)
std::string FailureReason(const Error& error); // "the disk is full"; the caller adds the file's name and the full stop
std::string NameAndReason(const std::string& file, const Error& error); // "a.jpg: the disk is full"
// A message about many files: the heading, a line for each of the first files, and the number of the others.
std::string FailureList(std::string heading, const std::vector<std::string>& lines);
#pragma GCC visibility pop
