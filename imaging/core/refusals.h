// Stores the system's reason if a file can't be written. The errors of the library itself only say that it failed.
#pragma once

#include <optional>

#include "imaging/core/errors.h"
#include "platform/base/result.h"

bool isDone(const Result<void>& result); // returns whether it succeeded, and stores the reason if not
[[noreturn]] void throwRefused(KxlError error, const Error& reason);

#pragma GCC visibility push(default)
// Returns the last reason on this thread and forgets it. Empty if the cause was another one.
std::optional<Error> KxlTakeRefusal();
#pragma GCC visibility pop
