// How alike two texts are, for finding a font whose name is nearly the wanted one.
#pragma once

#include <string_view>

double StringSimilarity(std::string_view a, std::string_view b); // 1 = the same, 0 = nothing in common
