// Why the system refused something, in the user's words: "the disk is full". Names and full stop are the caller's.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)
std::string FailureReason(const Error& error);
#pragma GCC visibility pop
