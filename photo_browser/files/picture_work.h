// Runs a step for each of many pictures. If it takes longer, shows a progress window with a button to cancel. Errors
// are reported at the end.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/types.h"

// Returns false if the user has cancelled.
bool WorkOnPictures(HWND owner, UINT titleId, const std::vector<std::string>& files,
                    const std::function<bool(const std::string& file)>& step);
