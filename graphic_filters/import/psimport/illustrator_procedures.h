// Illustrator's own files name the procedures that they need, but don't bring them along as EPS files do.
#pragma once

#include <string>
#include <string_view>

std::string missingProcedures(std::string_view program); // to stand in front of it; mostly none
