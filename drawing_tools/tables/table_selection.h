// The selected cells, rows and columns of a table. Those that the current gesture has selected are distinguished from
// earlier ones, so that the selection can grow and shrink while the mouse moves.
#pragma once

#include <vector>

#include "drawing_tools/tables/edited_table.h"

class TableSelection {
public:
    enum Kind { cells, rows, columns };

    TableSelection() = default;
    TableSelection(int rowCount, int columnCount)
        : marks{std::vector<Mark>(size_t(rowCount) * size_t(columnCount)), std::vector<Mark>(size_t(rowCount)),
                std::vector<Mark>(size_t(columnCount))} {}

    void clear();
    void select(Kind what, CellPlace at); // deselects everything else
    void add(Kind what, CellPlace at);
    void extendTo(Kind what, CellPlace at); // from the current cell to `at`
    void selectAll();

    bool isRowSelected(int row) const { return marks[rows][size_t(row)]; }
    bool isColumnSelected(int column) const { return marks[columns][size_t(column)]; }
    bool isSelected(CellPlace at) const { return marks[cells][index(at)]; }
    bool isWhole() const { return whole; }
    bool isOneBlock() const; // only then it can be copied
    struct Block {
        CellPlace first, last;
    };
    Block block() const; // the block selected by the latest gesture

    CellPlace current, end; // first and last cell of the gesture
    Kind kind = cells;      // what the gesture selects

private:
    enum Mark : uint8_t { none, latest, earlier };
    size_t index(CellPlace at) const { return size_t(at.row) * marks[columns].size() + size_t(at.column); }

    std::vector<Mark> marks[3]; // by Kind
    bool whole = false;
};
