// The pages of a PostScript file by its comments, without running it.
#pragma once

#include "graphic_filters/framework/filter_interface.h"

#pragma GCC visibility push(default)
// Gives their number, and at least 1. The list begins with a name for the whole file.
extern "C" int GetPageList(const FilterRequest& request, std::vector<std::string>& out);
#pragma GCC visibility pop
