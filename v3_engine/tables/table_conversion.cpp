// Converts tables to those of the drawing library.
#include <numeric>

#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/text_layout.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/tables/table.h"

namespace {
using Alignment = CV3TableCell::Alignment;

// Sizes are relative to the average. The last one is chosen so that their sum is exact.
void setSizes(std::span<tagTABLEDATA::Line> lines, const std::vector<CV3TableLine>& from) {
    // For sizes 1000, 2000 and 3000 the average is 2000, which gives 0.5, 1 and, as the rest of 3,
    // 1.5. An empty list has the sum 0 and returns before the division and before back() is used.
    const auto count = double(from.size());
    const double whole =
        std::accumulate(from.begin(), from.end(), 0.0, [](double sum, const auto& line) { return sum + line.size; });
    if (whole <= 0) return; // all have the default size then
    const auto average = double(float(whole / count));
    double sum = 0;
    for (size_t i = 0; i + 1 < lines.size(); ++i) {
        lines[i].size = float(from[i].size / average);
        // Adds the rounded value that is stored, so that the last line makes up for the rounding
        // of the others.
        sum += double(lines[i].size);
    }
    lines.back().size = float(count - sum);
}

// Returns the other pen if there is no border.
int32_t sendBorder(V3Conversion& to, const CV3Border& border, int32_t other = -1) {
    CV3Pen pen;
    if (!border.color || border.style <= 0) return other;
    // Border styles are one higher than those of pens, because 0 stands for invisible: border
    // style 2 becomes pen style 1.
    pen.style = border.style - 1;
    pen.width = border.width;
    pen.color = *border.color;
    return to.SendPen(pen);
}

// Each edge is a line of its own, so square ends fill the corners. Dashes would grow by them.
int32_t sendOutline(V3Conversion& to, const CV3Pen& pen) {
    constexpr int32_t flat = 0, square = 1;
    return to.SendPen(pen, pen.style == 0 ? square : flat);
}

int32_t sendBackground(V3Conversion& to, const CV3TableCell& cell) {
    CV3Fill fill;
    if (!cell.background) return -1;
    fill.kind = CV3Fill::solid;
    fill.color = *cell.background;
    return to.SendFill(fill);
}

int32_t sendText(V3Conversion& to, const CV3TextStyle* style, const CV3TableCell& cell) {
    if (!style || cell.text.empty()) return -1;
    // The paragraph carries only the horizontal alignment; start needs no flag. The vertical one
    // goes into the flags of the cell in ConvertToTransport().
    CV3TextStyle aligned;
    aligned.lineSpacing = 100;
    if (cell.horizontal == Alignment::center) aligned.flags = CV3TextStyle::centered;
    if (cell.horizontal == Alignment::end) aligned.flags = CV3TextStyle::right;
    return to.SendText(style->ToLetters(cell.text), to.SendParagraph(aligned, to.SendFont(*style)));
}
} // namespace

// Sends the styles first, as the record refers to them by the numbers that the Send functions
// return, with -1 for none. The record is then allocated for the given number of rows and columns
// and filled in place. An empty grid isn't converted.
bool CV3Table::ConvertToTransport(V3Conversion& to) const {
    if (grid.IsEmpty()) return false;
    const auto columns = uint32_t(grid.columns.size()), rows = uint32_t(grid.rows.size());
    const bool showsAll = grid.showsLines; // else only the cells are visible
    const int32_t fill = showsAll ? to.SendFill(GetFill()) : -1;
    // Without a fill, the texts would have the shadow, too.
    const StyleReference styles[] = {{fill, fillRole},
                                     {to.SendTransparency(*this), transparencyRole},
                                     {fill == -1 ? -1 : to.SendShadow(GetShadow()), shadowRole}};
    // Border style 1 becomes pen style 0, so these are solid lines of width 0. The pens for inner
    // lines and outline are sent once here and shared by all cells that lack a border of their
    // own.
    const CV3Border hairline = {1, 0, std::make_shared<CV3Color>(CV3TableGrid::LineColor())};
    const int32_t outline = showsAll ? sendOutline(to, GetPen()) : -1, inner = showsAll ? sendBorder(to, hairline) : -1;
    RecordBlock record = makeObjectRecord(recordTable | recordInnerStyles, to.Place(GetCorners()),
                                          tableSizeOfTableData(rows, columns), styles);
    auto* data = static_cast<tagTABLEDATA*>(bodyOf(*record.header()));
    tagTABLEDATA::Cell* sent = tableAlloc_Init(data, rows, columns);
    // Rows and columns share one array, rows first: with 2 rows and 3 columns, items 0 and 1 are
    // rows and 2 to 4 are columns.
    const std::span lines(itemsAt<tagTABLEDATA::Line>(data, data->firstLine), size_t(rows) + columns);
    setSizes(lines.first(rows), grid.rows);
    setSizes(lines.subspan(rows), grid.columns);
    // These are the left and top edges of the table. Its right and bottom edges come from the
    // cells of the last column and row below.
    for (uint32_t row = 0; row < rows; ++row)
        lines[row].style = sendBorder(to, grid.rows[row].edge, outline);
    for (uint32_t column = 0; column < columns; ++column)
        lines[rows + column].style = sendBorder(to, grid.columns[column].edge, outline);

    // The target cells lie row by row, so the pointer advances with each column and the loops must
    // keep this nesting.
    for (uint32_t row = 0; row < rows; ++row)
        for (uint32_t column = 0; column < columns; ++column, ++sent) {
            using Cell = tagTABLEDATA::Cell;
            const CV3TableCell& cell = grid.GetCell(column, row);
            // Indexed by Alignment, so the order has to stay start, center, end.
            constexpr uint32_t places[] = {0, TextPlace::middle, TextPlace::bottom};
            sent->flags = places[size_t(cell.vertical)] | TextPlace::unbroken;
            sent->styles[Cell::fill] = sendBackground(to, cell);
            sent->styles[Cell::text] = sendText(to, grid.GetTextStyle(cell), cell);
            // A border of the cell wins. Otherwise the edge gets the grey line between cells, or
            // the outline where the table ends.
            sent->styles[Cell::rightPen] = sendBorder(to, cell.right, column + 1 < columns ? inner : outline);
            sent->styles[Cell::bottomPen] = sendBorder(to, cell.bottom, row + 1 < rows ? inner : outline);
        }
    return to.Put(std::move(record));
}
