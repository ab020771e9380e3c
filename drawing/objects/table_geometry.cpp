/*
 * Computes where the parts of a table lie inside a frame of four corners, which may be rotated,
 * and counts the uses of its styles. Sizes of rows and columns become relative positions from 0 to
 * 1 by partBefore(), and these are interpolated between the corners. GetTableRect() builds on this
 * for cells and takes the points of the selection bars from GetMainPoint(). The text area of a
 * cell needs two steps: GetEditCorect() gives the margins for the whole table, then GetEditRECT()
 * applies them to one cell.
 */
#include "drawing/objects/table_geometry.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "common/drawing/mapper.h"
#include "drawing/geometry/hit_testing.h"
#include "platform/geometry/plane.h"

namespace {
using Line = tagTABLEDATA::Line;
std::span<const Line> rowsOf(const tagTABLEDATA& table) {
    return {itemsAt<const Line>(const_cast<tagTABLEDATA*>(&table), table.firstLine), table.rows};
}
// Columns follow the rows in the same array, so their first index is the number of rows.
std::span<const Line> columnsOf(const tagTABLEDATA& table) {
    return {rowsOf(table).data() + table.rows, table.columns};
}

// Returns the relative position of the line with this index.
double partBefore(std::span<const Line> lines, int number) {
    // Sizes are relative to an average of 1: columns of 0.75, 0.75 and 1.5 put the third one at
    // 1.5 / 3 = 0.5. Numbers outside of the table are clamped to its edges.
    double sum = 0;
    for (const Line& line : lines.first(size_t(std::clamp<int64_t>(number, 0, int64_t(lines.size())))))
        sum += line.size;
    return sum / double(lines.size());
}

// Needs at least one line, since the minimum of an empty range is undefined.
double smallest(std::span<const Line> lines) { return std::ranges::min(lines, {}, &Line::size).size; }

template <typename Change>
void changeUses(IVnxStyleList* styles, const tagTABLEDATA* table, Change change) {
    if (!styles || !table) return;
    // The ids are only read here, so the cast doesn't lead to a change of the table.
    forEachStyle(*const_cast<tagTABLEDATA*>(table), [&](int32_t id) {
        if (id != IVnxStyleList::noStyle) (styles->*change)(id);
        return true;
    });
}
} // namespace

void GetMainPoint(POINT* p, IVnxMapper* mapper, const POINT* c) {
    POINT bar = {380, 280};
    if (mapper) {
        const POINT pixels = {38, 28};
        mapper->TransformPoints(&pixels, &bar, 1, {IVnxMapper::toDocument | IVnxMapper::vectors});
    }
    // Bar sizes as parts of the table's sides. The lower limit of 1 avoids a division by zero for
    // a collapsed frame.
    const double high = bar.y / std::max(distance(c[0], c[3]), 1.0), wide = bar.x / std::max(distance(c[0], c[1]), 1.0);
    p[0] = c[0];
    p[1] = c[1];
    p[5] = c[3];
    // The direction runs from the opposite corner to this one, so the point lands outside of the
    // table, even if it is rotated.
    p[2] = moved(c[1], c[2], c[1], high);
    p[6] = moved(c[0], c[3], c[0], high);
    p[3] = moved(p[6], p[2], p[6], wide);
    p[4] = moved(c[3], c[2], c[3], wide);
    p[7] = moved(c[0], c[1], c[0], wide);
}

int GetQuadrant(IVnxMapper* mapper, const POINT* corners) {
    if (!mapper) return 0;
    POINT c[4];
    mapper->TransformPoints(corners, c, 4);
    const double left = DetectSide(c[3], c[2], c[0]), right = DetectSide(c[1], c[2], c[0]);
    return left >= 0 ? (right >= 0 ? 2 : 3) : (right >= 0 ? 0 : 1);
}

int GetTableRect(IVnxMapper* mapper, const tagTABLEDATA* table, const POINT* c, int firstRow, int firstColumn,
                 int lastRow, int lastColumn, uint32_t area, POINT* out) {
    if (!table) return 1;
    // The last row and column belong to the range, hence + 1.
    const double top = partBefore(rowsOf(*table), firstRow), bottom = partBefore(rowsOf(*table), lastRow + 1);
    const double left = partBefore(columnsOf(*table), firstColumn);
    const double right = partBefore(columnsOf(*table), lastColumn + 1);
    auto at = [&](double along, double down) {
        return between(between(c[0], c[1], along), between(c[3], c[2], along), down);
    };
    POINT p[8];
    // Plain cells don't need the bars, so the mapper has no influence on them.
    if (area != tableCells) GetMainPoint(p, mapper, c);
    auto write = [out](POINT a, POINT b, POINT d, POINT e) { std::ranges::copy(std::array{a, b, d, e}, out); };
    switch (area) {
    case tableCells: write(at(left, top), at(right, top), at(right, bottom), at(left, bottom)); break;
    case tableCorner: write(p[3], p[6], p[0], p[7]); break;
    case tableRows: write(between(p[7], p[4], top), at(1, top), at(1, bottom), between(p[7], p[4], bottom)); break;
    case tableColumns: write(between(p[6], p[2], left), between(p[6], p[2], right), at(right, 1), at(left, 1)); break;
    default: break;
    }
    return 0;
}

void GetEditCorect(const tagTABLEDATA* table, const POINT* c, double* down, double* along) {
    constexpr double part = 0.05;
    *down = table ? smallest(rowsOf(*table)) * distance(c[0], c[3]) * part / table->rows : 0;
    *along = table ? smallest(columnsOf(*table)) * distance(c[0], c[1]) * part / table->columns : 0;
}

void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out) {
    if (from && to && part && out) *out = between(*from, *to, *part);
}

void GetEditRECT(const POINT* cell, const TableBorders* borders, double down, double along, POINT* out) {
    // Half of a border lies inside of the cell. With a width of 90000, a left border of 200 and a
    // margin of 2000, the text begins at 100 + 2000 = 2100.
    const double width = std::max(distance(cell[0], cell[1]), 1.0), height = std::max(distance(cell[0], cell[3]), 1.0);
    // If the borders are wider than the cell, the result is empty, but never outside of the cell.
    const double left = std::min((borders->left / 2.0 + along) / width, 1.0);
    const double top = std::min((borders->top / 2.0 + down) / height, 1.0);
    const double right = std::max(1 - (borders->right / 2.0 + along) / width, left);
    const double bottom = std::max(1 - (borders->bottom / 2.0 + down) / height, top);
    auto at = [&](double x, double y) {
        return between(between(cell[0], cell[1], x), between(cell[3], cell[2], x), y);
    };
    // Complete before anything is copied, so `out` may be the same array as `cell`.
    const POINT frame[] = {at(left, top), at(right, top), at(right, bottom), at(left, bottom)};
    std::ranges::copy(frame, out);
}

void tableAddRefStyles(IVnxStyleList* styles, const tagTABLEDATA* table) {
    changeUses(styles, table, &IVnxStyleList::AddStyleRef);
}
void tableReleaseStyles(IVnxStyleList* styles, const tagTABLEDATA* table) {
    changeUses(styles, table, &IVnxStyleList::ReleaseStyleRef);
}
