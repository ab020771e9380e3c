// Work on many files at once, with a window that counts them and lets the user stop. Files are finished or untouched,
// never half done.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

enum class RunEnd { Done, Cancelled, GivenUp }; // the last: after a file that couldn't be written

// Steps run on several threads. The first failure asks whether to go on, the others are told together at the end.
RunEnd RunOnFiles(HWND owner, const std::vector<std::string>& files,
                  const std::function<Result<void>(const std::string& file)>& step);
