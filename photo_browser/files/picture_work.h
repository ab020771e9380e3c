// One step for each of many pictures. After a moment a window shows how far it is and lets the user stop; what failed
// is told at the end.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/base/types.h"

// False: the user stopped it.
bool WorkOnPictures(HWND owner, UINT titleId, const std::vector<std::string>& files,
                    const std::function<bool(const std::string& file)>& step);
