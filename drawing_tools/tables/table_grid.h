// Where a table lies in a view, and the bars beside it by which rows and columns are taken. All in pixels of the view.
#pragma once

#include "drawing_tools/base/handles.h"
#include "drawing_tools/tables/edited_table.h"

class IVnxMapper;

class TableGrid {
public:
    TableGrid(const EditedTable& table, IVnxMapper& mapper);

    Quadrilateral cell(CellPlace at) const;
    // Heads of rows and columns begin with the outer edge's first point, and turn as cells do.
    Quadrilateral head(EditedTable::Axis axis, int number) const;
    Quadrilateral corner() const; // selects everything
    std::vector<POINT> outline() const;
    bool isVisible() const; // it has a width and a height

    enum class Area { none, cell, everything, row, column, rowEdge, columnEdge };
    struct Hit {
        Area area = Area::none;
        CellPlace at; // what can't be told is 0
    };
    Hit hitTest(POINT point) const;
    int lineAt(EditedTable::Axis axis, POINT point) const; // the nearest one

    // A border of rows or columns that goes through a point, from the outer edge of its bar to the table's other side.
    std::array<POINT, 2> edgeThrough(EditedTable::Axis axis, POINT point) const;

private:
    POINT crossing(int row, int column) const { return crossings[size_t(row) * size_t(columns + 1) + size_t(column)]; }
    std::array<POINT, 2> edge(EditedTable::Axis axis, int number) const; // inside of the table
    int count(EditedTable::Axis axis) const { return axis == EditedTable::ofRows ? rows : columns; }

    const int rows, columns;
    std::vector<POINT> crossings; // of the lines between cells
    std::vector<POINT> outer[2];  // of the bars, by their axis
    std::array<POINT, 8> bars;    // as GetMainPoint gives them
};
