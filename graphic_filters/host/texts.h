// What the user reads about a filter's results.
#pragma once

#include <string>

#include "platform/base/types.h"

std::string hostText(UINT id);
std::string textOfResult(int code); // of FilterResult
