/*
 * Finds the cell, header or edge at a point of a table, and the rectangles of these on the screen.
 * The constructor adds up the sizes of columns and rows to lists of edges in document units, and
 * the queries read these lists. Points come in document units, while rectangles are returned in
 * device pixels. The lists aren't updated, so a new object is needed after the table has changed.
 * There must be at least one column and one row.
 */
#include "v3_engine/editing/table_places.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/graphics/scale.h"

namespace {
// Returns one edge more than there are lines: sizes 20 and 30 from 100 give 100, 120 and 150.
// Adding as double avoids an overflow of LONG before the sum is cut.
std::vector<LONG> edgesOf(const std::vector<CV3TableLine>& lines, LONG start) {
    std::vector<LONG> edges{start};
    for (const CV3TableLine& line : lines)
        edges.push_back(cut(double(edges.back()) + line.size));
    return edges;
}

// The index of the column or row at this position. Positions outside of the table return the first or the last one.
size_t lineAt(const std::vector<LONG>& edges, LONG at) {
    const auto behind = std::upper_bound(edges.begin() + 1, edges.end() - 1, at);
    return size_t(behind - edges.begin()) - 1;
}

// The distance from an edge at which a press resizes the column or row. At least half of each header remains for
// selecting.
struct Reach {
    LONG usual, ofNarrow;
    LONG narrow;
    LONG operator()(const std::vector<LONG>& edges, size_t line) const {
        // A column of 20000 units has a reach of 5000, a quarter of it; from 20320 on it stays at
        // 5080.
        const LONG size = edges[line + 1] - edges[line];
        return std::min(size < narrow ? ofNarrow : usual, size / 4);
    }
};
constexpr Reach columnReach{5080, 2540, 2540}, rowReach{2540, 1270, 1270}; // document units

std::optional<size_t> edgeAt(const std::vector<LONG>& edges, LONG at, const Reach& reach) {
    const size_t line = lineAt(edges, at);
    if (at > edges[line + 1] - reach(edges, line)) return line;
    if (line > 0 && at < edges[line] + reach(edges, line)) return line - 1;
    return std::nullopt;
}
} // namespace

V3TablePlaces::V3TablePlaces(const CV3Table& table, const CV3Mapper& mapper)
    : mapper(mapper)
    , columns(edgesOf(table.GetGrid().columns, table.GetFrame().left))
    , rows(edgesOf(table.GetGrid().rows, table.GetFrame().top)) {}

SIZE V3TablePlaces::GetHeadSize() { return {px(45), px(25)}; }

V3TablePlaces::Hit V3TablePlaces::Find(POINT point) const {
    // Headers have a fixed size in pixels, so their size in the document depends on the zoom.
    const SIZE heads = mapper.DeviceToDocSize(GetHeadSize());
    const LONG left = columns.front(), top = rows.front();
    const auto [x, y] = point;
    // The last edges can also be dragged from outside of the table.
    const LONG right = columns.back() + columnReach(columns, columns.size() - 2);
    const LONG bottom = rows.back() + rowReach(rows, rows.size() - 2);
    if (x <= left - heads.cx || y <= top - heads.cy || x >= right || y >= bottom) return {};
    const V3CellPlace at = FindNearest(point);
    if (x < left && y < top) return {Area::everything, {}};
    if (y < top) {
        const auto edge = edgeAt(columns, x, columnReach);
        return edge ? Hit{Area::columnEdge, {*edge, 0}} : Hit{Area::column, {at.column, 0}};
    }
    if (x < left) {
        const auto edge = edgeAt(rows, y, rowReach);
        return edge ? Hit{Area::rowEdge, {0, *edge}} : Hit{Area::row, {0, at.row}};
    }
    // The strip behind the last edges counts only beside the headers; next to the cells it is
    // outside.
    return x < columns.back() && y < rows.back() ? Hit{Area::cell, at} : Hit{};
}

V3CellPlace V3TablePlaces::FindNearest(POINT point) const { return {lineAt(columns, point.x), lineAt(rows, point.y)}; }

RECT V3TablePlaces::GetCells(V3CellPlace first, V3CellPlace last) const {
    return {mapper.DocToDeviceX(columns[first.column]), mapper.DocToDeviceY(rows[first.row]),
            mapper.DocToDeviceX(columns[last.column + 1]), mapper.DocToDeviceY(rows[last.row + 1])};
}
// With one edge more than lines, the last line has the index size() - 2.
RECT V3TablePlaces::GetTable() const { return GetCells({}, {columns.size() - 2, rows.size() - 2}); }

RECT V3TablePlaces::GetCorner() const {
    const RECT table = GetTable();
    return {table.left - GetHeadSize().cx, table.top - GetHeadSize().cy, table.left, table.top};
}
RECT V3TablePlaces::GetColumnHead(size_t column) const {
    const RECT cell = GetCell({column, 0});
    return {cell.left, cell.top - GetHeadSize().cy, cell.right, cell.top};
}
RECT V3TablePlaces::GetRowHead(size_t row) const {
    const RECT cell = GetCell({0, row});
    return {cell.left - GetHeadSize().cx, cell.top, cell.left, cell.bottom};
}
