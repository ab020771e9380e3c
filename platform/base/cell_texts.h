// Rows of cells in the text form that spreadsheets exchange: separated by tabs, commas or semicolons and by line ends,
// and in quotation marks where a cell's text contains any of these.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

using CellTexts = std::vector<std::vector<std::string>>;
std::string joinCells(const CellTexts& rows, char separator);
CellTexts splitCells(std::string_view text, char separator); // rows may differ in length

#pragma GCC visibility pop
