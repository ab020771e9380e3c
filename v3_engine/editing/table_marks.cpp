// Draws the marks of a table's editor: headers beside the table, and the selected cells.
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/saved_state.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/theme.h"
#include "v3_engine/editing/table_editor.h"

namespace {
// Headers have fixed colours, as the paper has, whatever the theme is.
void drawHead(HDC dc, const RECT& place, const std::string& label, bool isSelected) {
    // A column or row that takes up no pixels gets no header.
    if (place.empty()) return;
    // Restores pens, colours and above all the clipping at the end. Otherwise the next header
    // would be clipped to this one and not appear.
    const SavedState before(dc);
    FillRect(dc, place, GetStockBrush(StockBrush::LightGray));
    const RECT inner{place.left + 1, place.top + 1, place.right, place.bottom};
    SelectObject(dc, GetStockPen(StockPen::White));
    Polyline(dc, std::array{POINT{place.left, place.bottom - 1}, POINT{place.left, place.top},
                            POINT{place.right, place.top}});
    SelectObject(dc, GetStockPen(StockPen::Black));
    // GDI leaves out the last point of a line, so this one ends a pixel above the header in order
    // to reach its top.
    Polyline(dc, std::array{POINT{place.left, place.bottom - 1}, POINT{place.right - 1, place.bottom - 1},
                            POINT{place.right - 1, place.top - 1}});
    IntersectClipRect(dc, inner.left, inner.top, inner.right, inner.bottom);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, 0);
    RECT text = inner;
    DrawText(dc, label, &text, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
    // Inverting comes last so that it includes the label.
    if (isSelected) InvertRect(dc, inner);
}

// Selected neighbours in a row are inverted together.
void invertSelected(HDC dc, const V3TablePlaces& places, const V3TableSelection& selection,
                    std::optional<V3CellPlace> current) {
    const auto [columns, rows] = selection.GetSize();
    // The current cell is left out, so it stays light within a dark range. Without a current cell
    // the comparison is true for each place.
    const auto isDark = [&](size_t column, size_t row) {
        return selection.Has({column, row}) && V3CellPlace{column, row} != current;
    };
    for (size_t row = 0; row < rows; ++row)
        for (size_t column = 0; column < columns; ++column) {
            // Finds a run from first up to the cell before column. With A and B selected but not
            // C, column stops at 2 and cells 0 to 1 are inverted; the outer loop may then skip C,
            // which is known not to be dark.
            const size_t first = column;
            while (column < columns && isDark(column, row))
                ++column;
            if (column > first) InvertRect(dc, places.GetCells({first, row}, {column - 1, row}));
        }
}

void drawCurrent(HDC dc, const RECT& cell) {
    // Inverts two frames, one pixel inside and one outside of the edges, so they show on any
    // background. For a cell from 10 to 30 the lines are at 11 and 29, and at 9 and 31. The caller
    // must have selected the null brush, or the inside would be inverted too.
    const int mode = SetROP2(dc, R2_NOT);
    for (const int around : {-1, 1})
        Rectangle(dc, cell.left - around, cell.top - around, cell.right + around + 1, cell.bottom + around + 1);
    SetROP2(dc, mode);
}
} // namespace

void V3TableEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    const CV3Table* table = findTable();
    if (!table || !object->GetList() || !selection.HasCells()) return;
    const V3TablePlaces places(*table, mapper);
    // The loops count the columns and rows of the selection but look up the edges of the table, so
    // both must have the same size.
    const auto [columns, rows] = selection.GetSize();
    const SavedState before(dc);
    SelectObject(dc, GetStockBrush(StockBrush::Null));
    if (!table->GetGrid().showsLines) drawLines(dc, places);

    const CFont letters = CreateFontIndirect({.lfHeight = -px(13)});
    // Declared after the font, so that the font is deselected before it is deleted.
    const Selected font(dc, letters);
    drawHead(dc, places.GetCorner(), "", false);
    for (size_t column = 0; column < columns; ++column)
        drawHead(dc, places.GetColumnHead(column), CV3TableGrid::ColumnLabel(column), selection.HasColumn(column));
    for (size_t row = 0; row < rows; ++row)
        drawHead(dc, places.GetRowHead(row), std::to_string(row + 1), selection.HasRow(row));

    // Marks that invert come after the lines and headers, because they work on the pixels already
    // drawn.
    invertSelected(dc, places, selection, current);
    if (current) drawCurrent(dc, places.GetCell(*current));
    if (drag) drawEdge(dc, places, mapper);
}

// Draws lines between the cells of a table that shows none, so that they can be told apart.
void V3TableEditor::drawLines(HDC dc, const V3TablePlaces& places) const {
    const auto [columns, rows] = selection.GetSize();
    const CPen grey = CreatePen(PS_SOLID, 1, GetSysColor(COLOR_BTNSHADOW));
    const Selected pen(dc, grey);
    const RECT all = places.GetTable();
    // Only inner edges get a line: three columns have two.
    for (size_t column = 0; column + 1 < columns; ++column) {
        const LONG x = places.GetColumnHead(column).right;
        Polyline(dc, std::array{POINT{x, all.top}, POINT{x, all.bottom}});
    }
    for (size_t row = 0; row + 1 < rows; ++row) {
        const LONG y = places.GetRowHead(row).bottom;
        Polyline(dc, std::array{POINT{all.left, y}, POINT{all.right, y}});
    }
}

// Shows the new position of the edge that is being dragged.
void V3TableEditor::drawEdge(HDC dc, const V3TablePlaces& places, const CV3Mapper& mapper) const {
    const RECT all = places.GetTable(), corner = places.GetCorner();
    // The drag is kept in document units, so the line stays at its place in the document if the
    // view is scrolled or zoomed.
    const POINT at = mapper.DocToDevicePoint(drag->now);
    // Dotted pens must not be wider than one pixel, and a width of 0 always means one.
    const CPen dots = CreatePen(PS_DOT, 0, RGB(152, 152, 192));
    const Selected pen(dc, dots);
    const int mode = SetROP2(dc, R2_XORPEN);
    // The line starts at the top of the headers, so it crosses them as well as the table.
    if (drag->from.area == Area::columnEdge) Polyline(dc, std::array{POINT{at.x, corner.top}, POINT{at.x, all.bottom}});
    if (drag->from.area == Area::rowEdge) Polyline(dc, std::array{POINT{corner.left, at.y}, POINT{all.right, at.y}});
    SetROP2(dc, mode);
}
