/*
 * Turns a table record into plain vectors and back, and changes the vectors. Only the corners are
 * in document units; the size of a line is a factor of the average size on its axis. sizes()
 * converts factors to units. insert() and remove() compute the new units first, then rebuild the
 * lines and the cells, which are stored row by row, and leave it to resize() to move the corners
 * and write new factors.
 */
#include "drawing_tools/tables/edited_table.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "drawing/objects/text_layout.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {

// The differences are computed as double, since those of two distant int coordinates could
// overflow.
POINT stretched(POINT from, POINT to, double factor) {
    return {from.x + roundHalfAway((double(to.x) - from.x) * factor),
            from.y + roundHalfAway((double(to.y) - from.y) * factor)};
}
} // namespace

std::optional<EditedTable> EditedTable::read(tagVNXTRANSPORTHEADER& record) {
    EditedTable table;
    if (!readFrame(record, table.corners)) return {};
    auto* const data = tableValidatePtr(bodyOf(record), record.size - uint32_t(sizeof(ObjectRecordHead)));
    // Later code divides by both counts, so a table without rows or columns is refused here.
    if (!data || data->rows == 0 || data->columns == 0) return {};
    const Line* const first = itemsAt<Line>(data, data->firstLine);
    // One array holds the lines of all rows, then those of all columns. record() writes them in
    // the same order.
    table.lines[ofRows].assign(first, first + data->rows);
    table.lines[ofColumns].assign(first + data->rows, first + data->rows + data->columns);
    const Cell* const cell = itemsAt<Cell>(data, data->firstCell);
    table.cells.assign(cell, cell + size_t(data->rows) * data->columns);
    return table;
}

RecordBlock EditedTable::record() const {
    const auto rowCount = uint32_t(rows()), columnCount = uint32_t(columns());
    RecordBlock record =
        makeObjectRecord(recordTable, corners, tableSizeOfTableData(rowCount, columnCount), StyleReferences());
    record.header()->type |= recordInnerStyles;
    auto* const data = static_cast<tagTABLEDATA*>(bodyOf(*record.header()));
    // This has to come before firstLine is read below, as the block is new and gets its layout
    // here. The cells go to the returned address.
    std::ranges::copy(cells, tableAlloc_Init(data, rowCount, columnCount));
    auto* const line = itemsAt<Line>(data, data->firstLine);
    std::ranges::copy(lines[ofColumns], std::ranges::copy(lines[ofRows], line).out);
    return record;
}

// Sizes are compared exactly, without a tolerance. CTableTool::change() relies on this comparison
// to skip writing a table that is still the same.
bool EditedTable::operator==(const EditedTable& other) const {
    const auto isSameCell = [](const Cell& a, const Cell& b) {
        return a.flags == b.flags && std::ranges::equal(a.styles, b.styles);
    };
    const auto isSameLine = [](const Line& a, const Line& b) { return a.style == b.style && a.size == b.size; };
    return corners == other.corners && std::ranges::equal(cells, other.cells, isSameCell) &&
           std::ranges::equal(lines[ofRows], other.lines[ofRows], isSameLine) &&
           std::ranges::equal(lines[ofColumns], other.lines[ofColumns], isSameLine);
}

int32_t& EditedTable::border(CellPlace place, Border side) {
    const auto [row, column] = place;
    switch (side) {
    case Border::left:
        return column > 0 ? at({row, column - 1}).styles[Cell::rightPen] : lines[ofRows][size_t(row)].style;
    case Border::top:
        return row > 0 ? at({row - 1, column}).styles[Cell::bottomPen] : lines[ofColumns][size_t(column)].style;
    case Border::right: return at(place).styles[Cell::rightPen];
    default: return at(place).styles[Cell::bottomPen];
    }
}

// Both places are included, and the first must not be below or to the right of the last. Corners
// and size factors are still those of the whole table.
EditedTable EditedTable::part(CellPlace first, CellPlace last) const {
    EditedTable copy;
    copy.corners = corners;
    for (int row = first.row; row <= last.row; ++row) {
        // The left border of the part may be stored in a cell outside it. border() finds it, and
        // the line of the new row keeps it, where column 0 looks for it.
        copy.lines[ofRows].push_back({0, border({row, first.column}, Border::left), lines[ofRows][size_t(row)].size});
        for (int column = first.column; column <= last.column; ++column)
            copy.cells.push_back(at({row, column}));
    }
    for (int column = first.column; column <= last.column; ++column)
        copy.lines[ofColumns].push_back(
            {1, border({first.row, column}, Border::top), lines[ofColumns][size_t(column)].size});
    return copy;
}

std::vector<int32_t> EditedTable::styles() const {
    std::vector<int32_t> all;
    for (const auto& axis : lines)
        for (const Line& line : axis)
            if (line.style != -1) all.push_back(line.style);
    for (const Cell& cell : cells)
        std::ranges::copy_if(cell.styles, std::back_inserter(all), [](int32_t id) { return id != -1; });
    return all;
}

// ---- sizes ----------------------------------------------------------------------------------------------------------

std::vector<double> EditedTable::edges(Axis axis) const {
    // One entry more than there are lines. Rows of 10, 20 and 30 have the factors .5, 1 and 1.5,
    // which gives 0, 1/6, 1/2 and 1.
    std::vector<double> all = {0};
    double sum = 0;
    for (const Line& line : lines[axis])
        all.push_back((sum += line.size) / count(axis));
    return all;
}

std::vector<double> EditedTable::sizes(Axis axis) const {
    const double usual = distance(corners[0], corners[axis == ofRows ? 3 : 1]) / count(axis);
    std::vector<double> all;
    for (const Line& line : lines[axis])
        all.push_back(line.size * usual);
    return all;
}

bool EditedTable::resize(Axis axis, const std::vector<double>& sizes) {
    constexpr double smallest = 1, largest = 1e9;
    POINT& next = corners[axis == ofRows ? 3 : 1];
    const double sum = std::accumulate(sizes.begin(), sizes.end(), 0.0), before = distance(corners[0], next);
    // Written as a negated condition so that a NaN in the sizes is refused too: each comparison
    // with it is false. Single sizes may be 0 as long as the sum is large enough.
    if (!(sum >= smallest && sum <= largest && before > 0)) return false;
    next = stretched(corners[0], next, sum / before);
    const POINT opposite = corners[axis == ofRows ? 1 : 3];
    // The corner opposite the first moves by the same factor as its neighbour, so a parallelogram
    // remains one.
    corners[2] = stretched(opposite, corners[2], sum / before);
    for (size_t i = 0; i < sizes.size(); ++i)
        lines[axis][i].size = float(sizes[i] * double(sizes.size()) / sum);
    return true;
}

// ---- more and fewer -------------------------------------------------------------------------------------------------

bool EditedTable::insert(Axis axis, int before, int added, int32_t pen) {
    constexpr int most = 4096;
    if (added <= 0 || added > most) return false;
    std::vector<double> all = sizes(axis);
    // The average must be taken before the lines are inserted, because count() includes the new
    // ones afterwards.
    const double usual = std::accumulate(all.begin(), all.end(), 0.0) / count(axis);
    all.insert(all.begin() + before, size_t(added), usual);
    // The size of 1 is only provisional; resize() replaces it at the end.
    lines[axis].insert(lines[axis].begin() + before, size_t(added), Line{axis == ofColumns, pen, 1});

    std::vector<Cell> next;
    next.reserve(lines[ofRows].size() * lines[ofColumns].size());
    auto old = cells.begin();
    for (int row = 0; row < rows(); ++row)
        for (int column = 0; column < columns(); ++column) {
            // rows() and columns() already include the new lines, while `old` advances only at
            // existing cells. With one column inserted before 1 in a table of two, columns 0 and 2
            // take the old cells.
            const int place = axis == ofRows ? row : column;
            const bool isNew = place >= before && place < before + added;
            next.push_back(isNew ? Cell{TextPlace::middle, {-1, -1, pen, pen}} : *old++);
        }
    cells = std::move(next);
    return resize(axis, all);
}

bool EditedTable::remove(Axis axis, const std::vector<bool>& which) {
    const auto removed = std::ranges::count(which, true);
    if (removed == 0 || removed == count(axis)) return false;
    std::vector<double> kept = sizes(axis);
    const auto isKept = [&](int row, int column) { return !which[size_t(axis == ofRows ? row : column)]; };
    std::vector<Cell> next;
    // The cells are collected while the lines are still complete, since at() computes its index
    // from the number of columns.
    for (int row = 0; row < rows(); ++row)
        for (int column = 0; column < columns(); ++column)
            if (isKept(row, column)) next.push_back(at({row, column}));
    size_t place = 0;
    // `place` counts along with the visited elements and has to start from 0 again for the lines.
    std::erase_if(kept, [&](double) { return which[place++]; });
    place = 0;
    std::erase_if(lines[axis], [&](const Line&) { return which[place++]; });
    cells = std::move(next);
    return resize(axis, kept);
}
