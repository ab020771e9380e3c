// Draws the bars beside a table that is being edited: buttons with numbers for the rows and letters for the columns.
#pragma once

#include <string>

#include "drawing_tools/tables/table_grid.h"

void drawTableBars(HDC dc, const EditedTable& table, const TableGrid& grid);
std::string columnLabel(int column); // A to W, then AA to VW, then AAA and so on
