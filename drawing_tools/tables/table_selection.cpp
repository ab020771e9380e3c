/*
 * Keeps a mark for each cell, row and column, and a current cell where the gesture starts.
 * select() and add() start a gesture and leave the marking to extendTo(), which recalculates the
 * block from `current` to `end` each time. Marks of earlier gestures survive this, those of the
 * latest one don't.
 */
#include "drawing_tools/tables/table_selection.h"

#include <algorithm>

// Leaves `current`, `end` and `kind` alone, so the keyboard can go on from the same cell.
void TableSelection::clear() {
    whole = false;
    for (auto& each : marks)
        std::ranges::fill(each, none);
}

void TableSelection::select(Kind what, CellPlace at) {
    clear();
    current = at;
    extendTo(what, at);
}

void TableSelection::add(Kind what, CellPlace at) {
    // Protects the existing marks from extendTo(), which removes only the latest ones.
    for (auto& each : marks)
        std::ranges::replace(each, latest, earlier);
    whole = false;
    current = at;
    extendTo(what, at);
}

TableSelection::Block TableSelection::block() const {
    const int lastRow = int(marks[rows].size()) - 1, lastColumn = int(marks[columns].size()) - 1;
    if (whole) return {{0, 0}, {lastRow, lastColumn}};
    // The gesture can run in any direction: from (3, 1) to (1, 2), the block is (1, 1) to (3, 2).
    Block all = {{std::min(current.row, end.row), std::min(current.column, end.column)},
                 {std::max(current.row, end.row), std::max(current.column, end.column)}};
    if (kind == rows) all.first.column = 0, all.last.column = lastColumn;
    if (kind == columns) all.first.row = 0, all.last.row = lastRow;
    return all;
}

void TableSelection::extendTo(Kind what, CellPlace at) {
    if (whole) clear();
    kind = what;
    end = at;
    const auto [first, last] = block();
    const auto mark = [](Mark& each, bool isInside) {
        if (each != earlier) each = isInside ? latest : none;
    };
    for (int row = 0; row < int(marks[rows].size()); ++row) {
        const bool isInside = row >= first.row && row <= last.row;
        // The cells of a selected row are marked in any case, but its button only if rows were
        // selected.
        mark(marks[rows][size_t(row)], isInside && what == rows);
        for (int column = 0; column < int(marks[columns].size()); ++column)
            mark(marks[cells][index({row, column})], isInside && column >= first.column && column <= last.column);
    }
    for (int column = 0; column < int(marks[columns].size()); ++column)
        mark(marks[columns][size_t(column)], what == columns && column >= first.column && column <= last.column);
}

void TableSelection::selectAll() {
    for (auto& each : marks)
        std::ranges::fill(each, earlier);
    whole = true;
}

bool TableSelection::isOneBlock() const {
    const auto isAny = [this](Mark mark) {
        return std::ranges::any_of(marks, [=](const auto& each) { return std::ranges::count(each, mark) > 0; });
    };
    // An empty selection has no latest marks and is not a block. After selectAll() all marks are
    // earlier ones, hence the separate test.
    return whole || (isAny(latest) && !isAny(earlier));
}
