// Makes texts alike that a search must not tell apart, although other comparisons do.
#pragma once

#include <string>
#include <string_view>

#pragma GCC visibility push(default)

// Joins letters with the accents behind them, which some systems write apart, and makes I and i of the Turkish forms of
// these letters. Upper and lower case stay.
std::string searchedText(std::string_view text);

#pragma GCC visibility pop
