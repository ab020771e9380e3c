// For files that may take long to copy.
#pragma once

#include <functional>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

// As copyFile(). Asked now and then; false ends it with ECANCELED, and the target stays as it was.
Result<void> copyFileWhile(const std::function<bool()>& goesOn, const std::string& from, const std::string& to,
                           Existing existing = Existing::keep);

#pragma GCC visibility pop
