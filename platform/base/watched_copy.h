// Copying large files with a way to cancel.
#pragma once

#include <functional>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

// Like copyFile(), but calls `goesOn` now and then. If that returns false, the copy fails with ECANCELED and the target
// stays as it was.
Result<void> copyFileWhile(const std::function<bool()>& goesOn, const std::string& from, const std::string& to,
                           Existing existing = Existing::keep);

#pragma GCC visibility pop
