// The position of a table in a view, including the bars for selecting rows and columns, in pixels.
#pragma once

#include "drawing_tools/base/handles.h"
#include "drawing_tools/tables/edited_table.h"

class IVnxMapper;

class TableGrid {
public:
    TableGrid(const EditedTable& table, IVnxMapper& mapper);

    Quadrilateral cell(CellPlace at) const;
    // The button of a row or column. Its first point is at the outer edge; it is rotated like the cells.
    Quadrilateral head(EditedTable::Axis axis, int number) const;
    Quadrilateral corner() const; // the button that selects the whole table
    std::vector<POINT> outline() const;
    bool isVisible() const; // false if the width or height is 0

    enum class Area { none, cell, everything, row, column, rowEdge, columnEdge };
    struct Hit {
        Area area = Area::none;
        CellPlace at; // coordinates that don't apply to the area are 0
    };
    Hit hitTest(POINT point) const;
    int lineAt(EditedTable::Axis axis, POINT point) const; // the nearest row or column

    // The line that is drawn while a border is dragged: through this point, from the outer edge of the bar to the other
    // side of the table.
    std::array<POINT, 2> edgeThrough(EditedTable::Axis axis, POINT point) const;

private:
    POINT crossing(int row, int column) const { return crossings[size_t(row) * size_t(columns + 1) + size_t(column)]; }
    std::array<POINT, 2> edge(EditedTable::Axis axis, int number) const; // without the part in the bar
    int count(EditedTable::Axis axis) const { return axis == EditedTable::ofRows ? rows : columns; }

    const int rows, columns;
    std::vector<POINT> crossings; // intersections of the lines between the cells
    std::vector<POINT> outer[2];  // ends of the lines at the outer edges of the bars, by Axis
    std::array<POINT, 8> bars;    // as returned by GetMainPoint()
};
