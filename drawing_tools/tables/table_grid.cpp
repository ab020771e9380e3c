/*
 * Calculates where the lines of a table and its selection bars lie in a view, and finds what is
 * below a point. The constructor does all the conversion: it divides the edges of the table and
 * the bars in document coordinates and then transforms the points to pixels. The other methods
 * only combine these points, so a grid is valid for one state of the table and one mapper. Since
 * they work with corners and sides of lines instead of rectangles, rotated and mirrored tables
 * need no special cases.
 */
#include "drawing_tools/tables/table_grid.h"

#include "common/drawing/mapper.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/objects/table_geometry.h"
#include "platform/geometry/plane.h"

using Axis = EditedTable::Axis;
constexpr Axis ofRows = EditedTable::ofRows, ofColumns = EditedTable::ofColumns;

namespace {
bool isInside(const Quadrilateral& area, POINT point) { return IsInside4P(area[0], area[1], area[2], area[3], point); }
} // namespace

TableGrid::TableGrid(const EditedTable& table, IVnxMapper& mapper)
    : rows(table.rows())
    , columns(table.columns()) {
    const ObjectFrame& c = table.corners;
    GetMainPoint(bars.data(), &mapper, c.data());
    const auto downs = table.edges(ofRows), alongs = table.edges(ofColumns);
    // Stored row by row, with one more point per row than there are columns. 4 rows and 2 columns
    // give 5 * 3 = 15 points, and crossing(1, 2) is at index 1 * 3 + 2 = 5.
    crossings.reserve(downs.size() * alongs.size());
    for (const double down : downs)
        for (const double along : alongs)
            crossings.push_back(between(between(c[0], c[1], along), between(c[3], c[2], along), down));
    for (const double down : downs)
        outer[ofRows].push_back(between(bars[7], bars[4], down));
    for (const double along : alongs)
        outer[ofColumns].push_back(between(bars[6], bars[2], along));
    // Runs last, because the outer points above are calculated from `bars` while these are still
    // in document coordinates.
    const auto toView = [&](auto& points) {
        mapper.TransformPoints(points.data(), points.data(), uint32_t(points.size()));
    };
    toView(crossings);
    toView(outer[ofRows]);
    toView(outer[ofColumns]);
    toView(bars);
}

// The corners go around the cell, starting at its first row and column line. Index 2 is therefore
// the corner shared with the next row and column.
Quadrilateral TableGrid::cell(CellPlace at) const {
    const auto [row, column] = at;
    return {crossing(row, column), crossing(row, column + 1), crossing(row + 1, column + 1), crossing(row + 1, column)};
}

Quadrilateral TableGrid::head(Axis axis, int number) const {
    const auto i = size_t(number);
    if (axis == ofRows) return {outer[axis][i], crossing(number, 0), crossing(number + 1, 0), outer[axis][i + 1]};
    return {outer[axis][i], outer[axis][i + 1], crossing(0, number + 1), crossing(0, number)};
}

Quadrilateral TableGrid::corner() const { return {bars[3], bars[6], bars[0], bars[7]}; }
std::vector<POINT> TableGrid::outline() const { return {bars.begin(), bars.begin() + 6}; }
bool TableGrid::isVisible() const { return bars[0] != bars[1] && bars[0] != bars[5]; }

std::array<POINT, 2> TableGrid::edge(Axis axis, int number) const {
    if (axis == ofRows) return {crossing(number, 0), crossing(number, columns)};
    return {crossing(0, number), crossing(rows, number)};
}

// Compares with the direction from the first edge to the last, since the table can be rotated or mirrored.
int TableGrid::lineAt(Axis axis, POINT point) const {
    const auto [from, to] = edge(axis, 0);
    // The sign tells on which side of the first edge the table lies. A product >= 0 below means
    // that the point is on that side of a line, so it has passed it.
    const double forward = DetectSide(from, to, edge(axis, count(axis))[0]);
    int number = 0;
    for (int next = 1; next < count(axis); ++next) {
        const auto [a, b] = edge(axis, next);
        if (DetectSide(a, b, point) * forward >= 0) number = next;
    }
    return number;
}

TableGrid::Hit TableGrid::hitTest(POINT point) const {
    constexpr int reach = 4;
    if (isInside(corner(), point)) return {Area::everything, {}};
    for (const Axis axis : {ofRows, ofColumns}) {
        const bool isRow = axis == ofRows;
        const Quadrilateral bar = isRow ? Quadrilateral{bars[7], bars[0], bars[5], bars[4]}
                                        : Quadrilateral{bars[6], bars[2], bars[1], bars[0]};
        if (!isInside(bar, point)) continue;
        const auto hit = [&](Area area, int number) {
            return Hit{area, isRow ? CellPlace{number, 0} : CellPlace{0, number}};
        };
        // Borders take precedence over the buttons that they separate. A border has the number of
        // the row or column before it, so the very first edge can't be dragged.
        for (int number = 0; number < count(axis); ++number) {
            const POINT border[] = {outer[axis][size_t(number) + 1], edge(axis, number + 1)[0]};
            if (mrIsOnPolyLine(border, 2, point, reach)) return hit(isRow ? Area::rowEdge : Area::columnEdge, number);
        }
        return hit(isRow ? Area::row : Area::column, lineAt(axis, point));
    }
    // Being inside the cells must be checked first, because lineAt() also returns a row and column
    // for points outside.
    const Quadrilateral cells = {crossing(0, 0), crossing(0, columns), crossing(rows, columns), crossing(rows, 0)};
    if (!isInside(cells, point)) return {};
    return {Area::cell, {lineAt(ofRows, point), lineAt(ofColumns, point)}};
}

std::array<POINT, 2> TableGrid::edgeThrough(Axis axis, POINT point) const {
    const auto [from, to] = edge(axis, 0);
    // Together with `point`, this gives a parallel to the first edge. Its intersections with the
    // outer edge of the bar and the far side of the table are the ends of the line.
    const POINT other = moved(point, from, to);
    const auto meet = [&](POINT a, POINT b) {
        POINT at;
        IntersectLines(&point, &other, &a, &b, &at);
        return at;
    };
    if (axis == ofRows) return {meet(bars[3], bars[4]), meet(crossing(0, columns), crossing(rows, columns))};
    return {meet(bars[3], bars[2]), meet(crossing(rows, 0), crossing(rows, columns))};
}
