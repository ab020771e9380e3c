// What the user reads about a filter's results.
#pragma once

#include <string>

std::string textOfResult(int code); // of FilterResult
