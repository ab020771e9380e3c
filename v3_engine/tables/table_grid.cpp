/*
 * Does the arithmetic of a table's lines and the bookkeeping of its cells and borders. The cells
 * lie row by row in one vector, so their positions depend on the number of columns, and cells and
 * lines have to be inserted or removed together. Each border is stored once: in the cell to its
 * left or above it, or in the edge of a row or column at the left and top of the table. BorderOf()
 * finds that place, and the code for removing lines relies on it.
 */
#include "v3_engine/tables/table_grid.h"

#include <algorithm>
#include <span>

#include "platform/base/numbers.h"

namespace {
constexpr int32_t narrowestColumn = 2540, lowestRow = 1270; // document units

// Adds in double, so that many large sizes can't overflow before the result is cut.
int32_t sumOf(std::span<const CV3TableLine> lines) {
    double sum = 0;
    for (const CV3TableLine& line : lines)
        sum += line.size;
    return cut(sum);
}
} // namespace

// Neither count may be 0, as the size is divided by them. Remainders are dropped: a width of 10000
// gives three columns of 3333.
CV3TableGrid::CV3TableGrid(size_t columnCount, size_t rowCount, SIZE size)
    : columns(columnCount)
    , rows(rowCount)
    , cells(columnCount * rowCount) {
    for (CV3TableLine& column : columns)
        column.size = size.cx / int32_t(columnCount);
    for (CV3TableLine& row : rows)
        row.size = size.cy / int32_t(rowCount);
}

SIZE CV3TableGrid::GetSize() const { return {sumOf(columns), sumOf(rows)}; }

RECT CV3TableGrid::GetCellRect(size_t column, size_t row) const {
    const std::span all(columns), below(rows);
    // Both edges are sums from the start of the table, so neighbouring cells meet exactly. With
    // widths 3000, 4000 and 5000, column 1 reaches from 3000 to 7000.
    return {sumOf(all.first(column)), sumOf(below.first(row)), sumOf(all.first(column + 1)),
            sumOf(below.first(row + 1))};
}

const CV3TextStyle* CV3TableGrid::GetTextStyle(const CV3TableCell& cell) const {
    const CV3TextStyleEntry* entry = cell.style.GetHandle() ? cell.style.GetEntry() : style.GetEntry();
    return entry ? entry->value.get() : nullptr;
}

CV3Border& CV3TableGrid::BorderOf(size_t column, size_t row, Side side) {
    switch (side) {
    // The left border of column 2 is the right border of column 1, so a change through either cell
    // shows in both.
    case Side::left: return column > 0 ? GetCell(column - 1, row).right : rows[row].edge;
    case Side::top: return row > 0 ? GetCell(column, row - 1).bottom : columns[column].edge;
    case Side::right: return GetCell(column, row).right;
    case Side::bottom: break;
    }
    return GetCell(column, row).bottom;
}

void CV3TableGrid::SetInnerBorders(const std::function<bool(size_t, size_t)>& isChosen, const CV3Border& border) {
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column < columns.size(); ++column) {
            if (!isChosen(column, row)) continue;
            // Looking only to the right and down meets each pair of neighbours once, and leaves
            // the outer borders alone.
            if (column + 1 < columns.size() && isChosen(column + 1, row)) GetCell(column, row).right = border;
            if (row + 1 < rows.size() && isChosen(column, row + 1)) GetCell(column, row).bottom = border;
        }
}

// Needs at least one column and row, because the last index is computed by subtracting 1.
RECT CV3TableGrid::GetOuterBorders() const {
    RECT widest{0, 0, 0, 0};
    const auto widen = [](LONG& side, const CV3Border& border) { side = std::max<LONG>(side, border.width); };
    for (size_t column = 0; column < columns.size(); ++column) {
        widen(widest.top, columns[column].edge);
        widen(widest.bottom, GetCell(column, rows.size() - 1).bottom);
    }
    for (size_t row = 0; row < rows.size(); ++row) {
        widen(widest.left, rows[row].edge);
        widen(widest.right, GetCell(columns.size() - 1, row).right);
    }
    return widest;
}

void CV3TableGrid::InsertColumn(size_t at, int32_t width) {
    // Goes from the last row to the first, so that no insertion shifts a position still to come.
    // With 3 columns and 2 rows, a column at 1 is inserted at 4, then at 1. The count of columns
    // must stay the old one until the loop is done.
    for (size_t row = rows.size(); row-- > 0;)
        cells.emplace(cells.begin() + ptrdiff_t(row * columns.size() + at));
    columns.insert(columns.begin() + ptrdiff_t(at), {width});
}
void CV3TableGrid::InsertRow(size_t at, int32_t height) {
    cells.insert(cells.begin() + ptrdiff_t(at * columns.size()), columns.size(), {});
    rows.insert(rows.begin() + ptrdiff_t(at), {height});
}

void CV3TableGrid::clearBorders(size_t column, size_t row) {
    // Writes through BorderOf(), since the left and top borders belong to the neighbours and would
    // outlive the removed cells.
    for (const Side side : {Side::left, Side::top, Side::right, Side::bottom})
        BorderOf(column, row, side) = {};
}

bool CV3TableGrid::RemoveColumn(size_t at) {
    // Keeps at least one column, as Grow() divides by their number.
    if (columns.size() < 2) return false;
    // All borders are cleared before any cell goes, because BorderOf() needs the complete grid to
    // find neighbours.
    for (size_t row = rows.size(); row-- > 0;)
        clearBorders(at, row);
    for (size_t row = rows.size(); row-- > 0;)
        cells.erase(cells.begin() + ptrdiff_t(row * columns.size() + at));
    columns.erase(columns.begin() + ptrdiff_t(at));
    return true;
}
bool CV3TableGrid::RemoveRow(size_t at) {
    if (rows.size() < 2) return false;
    for (size_t column = 0; column < columns.size(); ++column)
        clearBorders(column, at);
    const auto first = cells.begin() + ptrdiff_t(at * columns.size());
    cells.erase(first, first + ptrdiff_t(columns.size()));
    rows.erase(rows.begin() + ptrdiff_t(at));
    return true;
}

void CV3TableGrid::SetColumnWidth(size_t column, int32_t width) {
    // A width of 2540 hides the column and leaves its size alone; 2541 shows it again with that
    // size.
    columns[column].isHidden = width <= narrowestColumn;
    if (width > narrowestColumn) columns[column].size = width;
}
void CV3TableGrid::SetRowHeight(size_t row, int32_t height) { rows[row].size = std::max(height, lowestRow); }

void CV3TableGrid::Grow(SIZE by) {
    // Whole units only: 1000 more for three columns adds 333 to each, and the last unit is lost.
    // The caller reads the real size afterwards.
    const int32_t wider = by.cx / int32_t(columns.size()), higher = by.cy / int32_t(rows.size());
    // Skipped for a change of 0, since SetColumnWidth() would still decide anew whether the column
    // is hidden.
    for (size_t column = 0; column < columns.size() && wider != 0; ++column)
        SetColumnWidth(column, cut(double(columns[column].size) + wider));
    for (size_t row = 0; row < rows.size() && higher != 0; ++row)
        SetRowHeight(row, cut(double(rows[row].size) + higher));
}

void CV3TableGrid::MoveStyles(const std::shared_ptr<CV3TextStyles>& to) {
    CV3TextStyleMove move(to);
    move(style);
    for (CV3TableCell& cell : cells)
        move(cell.style);
}

std::string CV3TableGrid::ColumnLabel(size_t number) {
    constexpr size_t letters = 23;
    std::string label;
    // There is no digit for zero, hence the subtraction of 1 before each step. Number 22 gives W;
    // number 23 becomes 24, which yields A, then 23 / 23 = 1, which yields another A.
    for (++number; number > 0; number = (number - 1) / letters)
        label.insert(label.begin(), char('A' + (number - 1) % letters));
    return label;
}
