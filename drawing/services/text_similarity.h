// Similarity of two texts, to find the font with the most similar name.
#pragma once

#include <string_view>

double StringSimilarity(std::string_view a, std::string_view b); // 1: equal, 0: nothing in common
