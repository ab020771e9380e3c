// The position of a table's cells, and of the bars beside it for selecting rows and columns. Order of corners: first
// row and column, first row and last column, last row and column, last row and first column.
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
// The outer and inner corners of the two bars. They are 38 pixels wide and 28 pixels high or, without a mapper, 380 and
// 280 units.
void GetMainPoint(POINT* points, IVnxMapper* mapper, const POINT* corners);
int GetQuadrant(IVnxMapper* mapper, const POINT* corners); // orientation of the table on the screen: 0 to 3
// Returns the corners of a range of cells, rows or columns. The result is 1, and `out` isn't written, if the table is
// null.
int GetTableRect(IVnxMapper* mapper, const tagTABLEDATA* table, const POINT* corners, int firstRow, int firstColumn,
                 int lastRow, int lastColumn, uint32_t area, POINT* out);
// Returns the distances between a text and the borders of its cell, down and along.
void GetEditCorect(const tagTABLEDATA* table, const POINT* corners, double* down, double* along);
// Returns the point between two others; *part is 0 at the first and 1 at the second.
void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out);
void GetEditRECT(const POINT* cell, const TableBorders* borders, double down, double along, POINT* out);

// Add or release one use of each style that the table refers to.
void tableAddRefStyles(IVnxStyleList* styles, const tagTABLEDATA* table);
void tableReleaseStyles(IVnxStyleList* styles, const tagTABLEDATA* table);
}
#pragma GCC visibility pop
