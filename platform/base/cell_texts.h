// Rows of cells as spreadsheets exchange them: parted by tabs, commas or semicolons and by line ends, and in quotation
// marks where a cell's text has any of these.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

using CellTexts = std::vector<std::vector<std::string>>;
std::string joinCells(const CellTexts& rows, char separator);
CellTexts splitCells(std::string_view text, char separator); // rows may differ in length

#pragma GCC visibility pop
