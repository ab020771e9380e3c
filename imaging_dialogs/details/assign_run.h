// Changes many files, with a window that shows the progress and a button to cancel. Each file is either completely
// changed or not at all.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

enum class RunEnd { Done, Cancelled, GivenUp }; // GivenUp: cancelled after a file couldn't be written

// `step` is called on several threads. After the first failure, the user can decide whether to continue; further ones
// are reported together at the end.
RunEnd RunOnFiles(HWND owner, const std::vector<std::string>& files,
                  const std::function<Result<void>(const std::string& file)>& step);
