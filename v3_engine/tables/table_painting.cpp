// Paints tables: first the backgrounds, then the lines, then the texts.
#include <algorithm>

#include "common/drawing/mapper.h"
#include "drawing/painting/device_tools.h"
#include "platform/base/numbers.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/tables/table.h"
#include "v3_engine/texts/run_painter.h"

namespace {
using Side = CV3TableGrid::Side;
using Alignment = CV3TableCell::Alignment;
constexpr LONG margin = 529; // document units around texts: two pixels of a screen

// Adds in double, so that a table far out can't overflow the coordinates before they are cut.
LONG moved(LONG at, double by) { return cut(double(at) + by); }

// Paints the cells of one grid, with corner as the upper left point of the table. It keeps
// references to the painter and the grid, so it must not outlive them.
class TablePainter {
public:
    TablePainter(CV3Painter& painter, const CV3TableGrid& grid, POINT corner, const CV3Measure& measure)
        : painter(painter)
        , grid(grid)
        , corner(corner)
        , mapper(measure, CV3Unit::Of(CV3Unit::points))
        , runs(painter, mapper, V3RunPainter::Tiny::letters) {}

    // Each pass covers the whole table before the next starts. Otherwise the background of a cell
    // would cover half of the borders that its neighbours have already drawn. The grey lines come
    // before the borders, which replace them where both exist.
    void draw() {
        eachCell([this](size_t column, size_t row, const RECT& cell) {
            const auto& background = grid.GetCell(column, row).background;
            if (background) fill(cell, *background);
        });
        if (grid.showsLines) drawGrid();
        eachCell([this](size_t column, size_t row, const RECT& cell) { drawBorders(column, row, cell); });
        eachCell([this](size_t column, size_t row, const RECT& cell) { drawText(grid.GetCell(column, row), cell); });
    }

private:
    template <typename Use>
    void eachCell(const Use& use) const {
        for (size_t row = 0; row < grid.rows.size(); ++row)
            for (size_t column = 0; column < grid.columns.size(); ++column) {
                // Cells of hidden rows or columns are left out of every pass.
                if (grid.rows[row].isHidden || grid.columns[column].isHidden) continue;
                const RECT cell = grid.GetCellRect(column, row);
                use(column, row,
                    RECT{moved(corner.x, cell.left), moved(corner.y, cell.top), moved(corner.x, cell.right),
                         moved(corner.y, cell.bottom)});
            }
    }

    void fill(const RECT& area, const CV3Color& color) const {
        // Repeats the first point to close the path.
        const POINT around[] = {{area.left, area.top},
                                {area.right, area.top},
                                {area.right, area.bottom},
                                {area.left, area.bottom},
                                {area.left, area.top}};
        const std::span<const POINT> line(around);
        CV3Fill solid;
        solid.kind = CV3Fill::solid;
        solid.color = color;
        painter.DrawShape({&line, 1}, solid, {});
    }

    void stroke(POINT from, POINT to, int32_t style, int32_t width, const CV3Color& color) const {
        const POINT ends[] = {from, to};
        const std::span<const POINT> line(ends);
        CV3Pen pen;
        pen.style = style;
        pen.width = width;
        pen.color = color;
        painter.DrawShape({&line, 1}, {}, pen);
    }
    void stroke(POINT from, POINT to, const CV3Border& border) const {
        // Border styles are one higher than pen styles. Style 0 or a missing colour draws nothing.
        if (border.color && border.style > 0) stroke(from, to, border.style - 1, border.width, *border.color);
    }

    void drawGrid() const {
        const CV3Color grey = CV3TableGrid::LineColor();
        const SIZE size = grid.GetSize();
        const LONG right = moved(corner.x, size.cx), bottom = moved(corner.y, size.cy);
        // Stops before the last column, as does the loop for rows: the outer edge belongs to the
        // outline that CV3Table::Draw() paints.
        for (size_t column = 0; column + 1 < grid.columns.size(); ++column) {
            const LONG x = moved(corner.x, grid.GetCellRect(column, 0).right);
            if (!grid.columns[column].isHidden) stroke({x, corner.y}, {x, bottom}, 0, 0, grey);
        }
        for (size_t row = 0; row + 1 < grid.rows.size(); ++row) {
            const LONG y = moved(corner.y, grid.GetCellRect(0, row).bottom);
            if (!grid.rows[row].isHidden) stroke({corner.x, y}, {right, y}, 0, 0, grey);
        }
    }

    // Horizontal borders are extended by half the width of the vertical ones, so that the corners are filled.
    void drawBorders(size_t column, size_t row, const RECT& cell) const {
        // A bottom border touches the vertical borders of its own row and of the row below. If the
        // own one has no width, the one below counts: 0 here and 200 below give 100. The last row
        // has none below, and asking for it would read past the cells.
        const auto half = [&](Side side) {
            const CV3Border& own = grid.BorderOf(column, row, side);
            const bool isLast = row + 1 == grid.rows.size();
            const int32_t width = own.width != 0 || isLast ? own.width : grid.BorderOf(column, row + 1, side).width;
            return width / 2;
        };
        const LONG from = moved(cell.left, -half(Side::left)), to = moved(cell.right, half(Side::right));
        // Left and top borders are drawn only at the edge of the table. Further in, they are the
        // right and bottom borders of the neighbours, and would be painted twice.
        if (column == 0) stroke({cell.left, cell.top}, {cell.left, cell.bottom}, grid.BorderOf(0, row, Side::left));
        if (row == 0) stroke({from, cell.top}, {to, cell.top}, grid.BorderOf(column, 0, Side::top));
        stroke({cell.right, cell.top}, {cell.right, cell.bottom}, grid.BorderOf(column, row, Side::right));
        stroke({from, cell.bottom}, {to, cell.bottom}, grid.BorderOf(column, row, Side::bottom));
    }

    void drawText(const CV3TableCell& cell, const RECT& area) {
        const CV3TextStyle* const style = grid.GetTextStyle(cell);
        if (!style || cell.text.empty()) return;
        const CV3CharMeasure measure(*style, mapper);
        // The starts begin with 0 and get one entry more than there are letters, so the last one
        // is the width of the whole text.
        V3TextRun run{0, cell.text, {0}};
        for (const char letter : cell.text)
            run.starts.push_back(run.starts.back() + measure.GetAdvance(uint8_t(letter)));
        const double width = run.starts.back(), height = measure.height;
        // Both are negative if the text is larger than its cell; it then sticks out and is
        // clipped.
        const double room = double(area.right) - area.left - width, under = double(area.bottom) - area.top - height;
        double x = area.left + margin, y = area.top + margin;
        if (cell.horizontal == Alignment::center) x = area.left + room / 2;
        if (cell.horizontal == Alignment::end) x = area.left + room - margin;
        // Text is centred only if the space left is at least its own height. With a height of 800,
        // a cell of 1600 leaves 800 and the text starts 400 down. A cell of 1500 leaves 700, so
        // the text is placed at the bottom instead, 700 - 529 = 171 down.
        if (cell.vertical == Alignment::center && under >= height)
            y = area.top + under / 2;
        else if (cell.vertical != Alignment::start)
            y = area.top + under - margin;
        // Only now do the starts become positions on the page; the width above needed them to
        // count from 0.
        for (double& start : run.starts)
            start += x;
        run.baseline = y + height + measure.descent;
        // Has to stay in scope until the text is drawn, and must not reach the next cell, whose
        // area differs.
        const Clip clip(painter, area);
        runs.Draw(run, *style);
    }

    // Clips long texts at the edges of their cell.
    class Clip {
    public:
        // The old clip is taken before the area narrows it, and dc is declared before old because
        // old is made from it.
        Clip(CV3Painter& painter, const RECT& area)
            : dc(dcOf(painter))
            , old(dc) {
            Holder<IVnxMapper> mapper;
            painter.context.GetMapper(mapper.out());
            RECT pixels;
            // The area is in document units, while the device context needs its own coordinates.
            // Intersecting can only narrow the clip, so one set by the caller still holds.
            mapper->TransformRects(&area, &pixels, 1);
            IntersectClipRect(dc, pixels.left, pixels.top, pixels.right, pixels.bottom);
        }

    private:
        static HDC dcOf(CV3Painter& painter) {
            HDC dc = nullptr;
            painter.context.GetDC(&dc);
            return dc;
        }
        const HDC dc;
        const KeptClip old;
    };

    CV3Painter& painter;
    const CV3TableGrid& grid;
    const POINT corner;
    // Declared before runs, whose constructor takes it: members are initialised in the order of
    // their declaration.
    const CV3Mapper mapper;
    V3RunPainter runs;
};
} // namespace

bool CV3Table::Draw(CV3Painter& painter) const {
    const RECT frame = GetFrame();
    const std::span<const POINT> path = GetPath();
    // An empty table shows its frame even if lines are switched off, as it has no cells to paint.
    // Fill, outline and shadow come first, so that backgrounds, borders and texts lie on top of
    // them.
    if (grid.showsLines || grid.IsEmpty())
        painter.DrawWithShadow(GetShadow(), GetShapeBounds(), GetFill(), GetPen(),
                               [&](const CV3Fill& fill, const CV3Pen& pen, POINT offset) {
                                   painter.DrawShape({&path, 1}, fill, pen, offset);
                               });
    if (!grid.IsEmpty()) TablePainter(painter, grid, {frame.left, frame.top}, GetDocument()->GetMeasure()).draw();
    return true;
}

V3Hit CV3Table::HitTest(const V3Pointer& pointer) const {
    // Neither the fill nor the cells matter here, so a table without a fill is found as well.
    return isAround(GetOwnBounds(), {pointer.point}) ? V3Hit::inside : V3Hit::nothing;
}
