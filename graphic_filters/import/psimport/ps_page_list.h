// Lists the pages of a PostScript file according to its comments, without running its program.
#pragma once

#include "graphic_filters/framework/filter_interface.h"

#pragma GCC visibility push(default)
// Returns the number of pages, at least 1. The first element of the list is a name for the whole file.
extern "C" int GetPageList(const FilterRequest& request, std::vector<std::string>& out);
#pragma GCC visibility pop
