// Where the cells of a table lie, and the bars beside it by which rows and columns are taken. Corners: first row and
// column, first row and last column, last row and column, last row and first column.
#pragma once

#include "drawing/document/style.h"
#include "drawing/document/text_and_table_data.h"

class IVnxMapper;

enum TableArea : uint32_t { tableCells = 256, tableCorner = 512, tableRows = 1024, tableColumns = 2048 };
struct TableBorders { // widths
    int32_t left = 0, top = 0, right = 0, bottom = 0;
};

#pragma GCC visibility push(default)
extern "C" {
// The outer and inner corners of the two bars, whose width and height are 38 and 28 pixels; without a mapper 380 and
// 280 units.
void GetMainPoint(POINT* points, IVnxMapper* mapper, const POINT* corners);
int GetQuadrant(IVnxMapper* mapper, const POINT* corners); // how the table stands on the screen: 0 to 3
// The corners of a range of cells, rows or columns; 1, and nothing written, without a table.
int GetTableRect(IVnxMapper* mapper, const tagTABLEDATA* table, const POINT* corners, int firstRow, int firstColumn,
                 int lastRow, int lastColumn, uint32_t area, POINT* out);
// How far texts stay away from the borders, down and along.
void GetEditCorect(const tagTABLEDATA* table, const POINT* corners, double* down, double* along);
// The point on the line between two, 0 at the first and 1 at the second.
void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out);
void GetEditRECT(const POINT* cell, const TableBorders* borders, double down, double along, POINT* out);

// One use more or less of each style that the table names.
void tableAddRefStyles(IVnxStyleList* styles, const tagTABLEDATA* table);
void tableReleaseStyles(IVnxStyleList* styles, const tagTABLEDATA* table);
}
#pragma GCC visibility pop
