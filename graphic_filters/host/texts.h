// Messages for the results of filters.
#pragma once

#include <string>

std::string textOfResult(int code); // code: a FilterResult
