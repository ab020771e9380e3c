// The bars beside a table that is edited: a button with a number for each row, with letters for each column.
#pragma once

#include <string>

#include "drawing_tools/tables/table_grid.h"

void drawTableBars(HDC dc, const EditedTable& table, const TableGrid& grid);
std::string columnLabel(int column); // A to W, AA to VW, AAA and so on
