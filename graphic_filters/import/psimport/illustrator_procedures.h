// Illustrator's own files use procedures that they don't contain, unlike EPS files.
#pragma once

#include <string>
#include <string_view>

std::string missingProcedures(std::string_view program); // to be inserted in front of the program; usually empty
