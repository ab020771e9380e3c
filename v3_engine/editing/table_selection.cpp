/*
 * Works out which cells are selected from two sources: one flag for each cell that was kept, and a
 * single range that SelectRange() can still replace. KeepRange() turns the range into flags. Has()
 * unites both, and the queries for columns, rows and lists are built on it. Cells aren't checked
 * against the size.
 */
#include "v3_engine/editing/table_selection.h"

#include <algorithm>

void V3TableSelection::SelectRange(V3CellPlace from, V3CellPlace to) {
    // Any two opposite corners do: {3, 1} and {1, 2} give the range {1, 1} to {3, 2}.
    const auto [left, right] = std::minmax(from.column, to.column);
    const auto [top, bottom] = std::minmax(from.row, to.row);
    range = {{left, top}, {right, bottom}};
}

void V3TableSelection::KeepRange() {
    if (!range) return;
    for (size_t row = range->first.row; row <= range->last.row; ++row)
        for (size_t column = range->first.column; column <= range->last.column; ++column)
            Keep({column, row});
    range.reset();
}

// In a table of 4 columns, cell {1, 2} has flag 2 * 4 + 1 = 9.
void V3TableSelection::Keep(V3CellPlace cell) { kept[cell.row * size.column + cell.column] = true; }

void V3TableSelection::Clear() {
    kept.assign(kept.size(), false);
    range.reset();
}

bool V3TableSelection::Has(V3CellPlace cell) const {
    return kept[cell.row * size.column + cell.column] ||
           (range && cell.column >= range->first.column && cell.column <= range->last.column &&
            cell.row >= range->first.row && cell.row <= range->last.row);
}

bool V3TableSelection::HasColumn(size_t column) const {
    for (size_t row = 0; row < size.row; ++row)
        if (!Has({column, row})) return false;
    return true;
}
bool V3TableSelection::HasRow(size_t row) const {
    for (size_t column = 0; column < size.column; ++column)
        if (!Has({column, row})) return false;
    return true;
}

std::vector<V3CellPlace> V3TableSelection::GetCells() const {
    std::vector<V3CellPlace> cells;
    for (size_t row = 0; row < size.row; ++row)
        for (size_t column = 0; column < size.column; ++column)
            if (Has({column, row})) cells.push_back({column, row});
    return cells;
}
