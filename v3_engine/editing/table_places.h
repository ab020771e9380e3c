// The positions of a table's cells while it is edited, and of the headers of its columns and rows.
#pragma once

#include "v3_engine/editing/table_selection.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/tables/table.h"

class V3TablePlaces {
public:
    V3TablePlaces(const CV3Table& table, const CV3Mapper& mapper);
    static SIZE GetHeadSize(); // in pixels: the width of row headers, and the height of column headers

    enum class Area { nothing, everything, column, row, cell, columnEdge, rowEdge };
    struct Hit {
        Area area = Area::nothing;
        V3CellPlace at; // for an edge: the column or row before it; fields that don't apply are 0
    };
    Hit Find(POINT point) const;
    V3CellPlace FindNearest(POINT point) const; // the point may be outside of the table

    // In pixels. Neighbours have common edges.
    RECT GetCells(V3CellPlace first, V3CellPlace last) const;
    RECT GetCell(V3CellPlace at) const { return GetCells(at, at); }
    RECT GetColumnHead(size_t column) const;
    RECT GetRowHead(size_t row) const;
    RECT GetCorner() const;
    RECT GetTable() const; // without the headers

private:
    const CV3Mapper& mapper;
    std::vector<LONG> columns, rows; // document units: the start of each column or row, and the end of the last one
};
