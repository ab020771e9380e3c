// Where a table's cells lie while it is edited, and the heads of its columns and rows beside them.
#pragma once

#include "v3_engine/editing/table_selection.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/tables/table.h"

class V3TablePlaces {
public:
    V3TablePlaces(const CV3Table& table, const CV3Mapper& mapper);
    static SIZE GetHeadSize(); // pixels: how wide those of rows are, and how high those of columns

    enum class Area { nothing, everything, column, row, cell, columnEdge, rowEdge };
    struct Hit {
        Area area = Area::nothing;
        V3CellPlace at; // an edge is that behind it. What can't be told is 0
    };
    Hit Find(POINT point) const;
    V3CellPlace FindNearest(POINT point) const; // the point may lie beside the table

    // In pixels. Neighbours share their edges.
    RECT GetCells(V3CellPlace first, V3CellPlace last) const;
    RECT GetCell(V3CellPlace at) const { return GetCells(at, at); }
    RECT GetColumnHead(size_t column) const;
    RECT GetRowHead(size_t row) const;
    RECT GetCorner() const;
    RECT GetTable() const; // without the heads

private:
    const CV3Mapper& mapper;
    std::vector<LONG> columns, rows; // where they begin, and the end of the last; document units
};
