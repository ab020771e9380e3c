// Why the system refused to write a file: the library's own errors only say that it did.
#pragma once

#include <optional>

#include "imaging/core/errors.h"
#include "platform/base/result.h"

bool isDone(const Result<void>& result); // keeps the reason when it isn't
[[noreturn]] void throwRefused(KxlError error, const Error& reason);

#pragma GCC visibility push(default)
// The last one on this thread, told once. Empty when something else went wrong.
std::optional<Error> KxlTakeRefusal();
#pragma GCC visibility pop
