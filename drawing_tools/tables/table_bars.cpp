/*
 * Paints the buttons from the quadrilaterals of a TableGrid, so they follow a rotated table.
 * drawTableBars() sets up the device context once, draws the corner and then for each row and
 * column a button, its label and a black line. drawButton() relies on the null pen selected there,
 * and drawLabel() on the transparent background and the text colour. SavedState brings back the
 * caller's settings at the end.
 */
#include "drawing_tools/tables/table_bars.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/saved_state.h"
#include "platform/graphics/text.h"
#include "platform/windows/theme.h"

using Axis = EditedTable::Axis;

namespace {

POINT towards(POINT from, POINT to, double pixels) {
    // At most half of the side, so that the edges of a narrow button don't cross: 2 pixels are .2
    // of a side of 10, but a side of 3 is cut at .5. The lower limit of 1 avoids a division by
    // zero if both points coincide.
    const double part = std::min(pixels / std::max(distance(from, to), 1.0), .5);
    return {int32_t(std::lround(from.x + part * (to.x - from.x))),
            int32_t(std::lround(from.y + part * (to.y - from.y)))};
}

// The first and the last side are light, the others dark.
void drawButton(HDC dc, const Quadrilateral& q) {
    constexpr double edge = 2;
    Quadrilateral inner;
    for (size_t i = 0; i < 4; ++i) {
        const POINT along = towards(q[i], q[(i + 1) % 4], edge), back = towards(q[i], q[(i + 3) % 4], edge);
        // Adds the offsets along both sides that meet here. A right-angled corner at {0, 0} gets
        // its inner corner at {2, 2}.
        inner[i] = {along.x + back.x - q[i].x, along.y + back.y - q[i].y};
    }
    const auto fill = [&](HBRUSH brush, std::span<const POINT> area) {
        const Selected filled(dc, brush);
        Polygon(dc, area);
    };
    const CBrush shadow = CreateSolidBrush(GetSysColor(COLOR_BTNSHADOW));
    const CBrush highlight = CreateSolidBrush(GetSysColor(COLOR_BTNHIGHLIGHT));
    const POINT light[] = {q[3], q[0], q[1], inner[1], inner[0], inner[3]};
    // The order matters: the dark area covers the whole button, the light one two of its sides,
    // and the inner one the middle.
    fill(shadow, q);
    fill(highlight, light);
    fill(GetStockBrush(StockBrush::LightGray), inner); // doesn't depend on the skin, like the colour of the page
}

// Centred, as large as possible, and never upside down.
void drawLabel(HDC dc, const Quadrilateral& q, const std::string& label, double size) {
    constexpr double part = .7;
    constexpr int smallest = 4;
    const double width = distance(q[0], q[1]), height = distance(q[0], q[3]);
    LOGFONT font{.lfFaceName = "Arial"};
    SIZE extent;
    const auto measure = [&](double em) {
        font.lfHeight = -int32_t(em);
        const CFont made = CreateFontIndirect(font);
        const Selected letters(dc, made);
        GetTextExtentPoint(dc, label, &extent);
    };
    size = std::min(size, height * part);
    if (size < smallest) return;
    measure(size);
    // The text is measured again at the reduced size, because the extent is needed for centring
    // below. A text of 100 pixels in a width of 70 is scaled by .49.
    if (extent.cx > width * part) measure(size *= width * part / extent.cx);
    if (size < smallest) return;

    double angle = std::atan2(double(q[1].y) - q[0].y, double(q[1].x) - q[0].x);
    constexpr double quarter = std::numbers::pi / 2;
    // Directions beyond a quarter turn are reversed by half a turn. Exactly -90 degrees becomes
    // 90, so vertical labels all read the same way.
    if (angle > quarter || angle <= -quarter) angle += angle > 0 ? -2 * quarter : 2 * quarter;
    // GDI counts tenths of a degree anticlockwise, while the angle grows clockwise as y points
    // down.
    font.lfEscapement = font.lfOrientation = int32_t(std::lround(-angle * 1800 / std::numbers::pi));
    const CFont turned = CreateFontIndirect(font);
    const Selected letters(dc, turned);
    const double x = (double(q[0].x) + q[2].x) / 2, y = (double(q[0].y) + q[2].y) / 2;
    const double left = extent.cx / 2.0, up = extent.cy / 2.0;
    // TextOut starts at the upper left corner of the text, so this goes back from the centre by
    // half the width along the text and half the height across it.
    TextOut(dc, int32_t(std::lround(x - left * std::cos(angle) + up * std::sin(angle))),
            int32_t(std::lround(y - left * std::sin(angle) - up * std::cos(angle))), label);
}
} // namespace

std::string columnLabel(int column) {
    constexpr int letters = 23, pairs = letters * letters;
    const auto letter = [](int number) { return char('A' + number % letters); };
    if (column < letters) return {letter(column)};
    // The first letter has no zero, hence the - 1: 23 gives 0 and 0, which is AA, and 528 gives 21
    // and 22, which is VW.
    if (column < pairs) return {letter(column / letters - 1), letter(column)};
    const int rest = column - pairs;
    return {letter(rest / pairs), letter(rest / letters), letter(rest)};
}

void drawTableBars(HDC dc, const EditedTable& table, const TableGrid& grid) {
    constexpr double part = .7;
    const SavedState before(dc);
    SelectObject(dc, GetStockPen(StockPen::Null));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, 0);
    drawButton(dc, grid.corner());
    const double columnFont = distance(grid.corner()[0], grid.corner()[3]) * part;
    // The average height limits the numbers of the rows, so a single tall row doesn't get a larger
    // one.
    const double usualRow = distance(grid.head(EditedTable::ofRows, 0)[1], grid.outline()[5]) / table.rows();
    for (const Axis axis : {EditedTable::ofRows, EditedTable::ofColumns})
        for (int number = 0; number < table.count(axis); ++number) {
            const Quadrilateral head = grid.head(axis, number);
            drawButton(dc, head);
            const bool isRow = axis == EditedTable::ofRows;
            if (table.lines[axis][size_t(number)].size > 0)
                drawLabel(dc, head, isRow ? std::to_string(number + 1) : columnLabel(number),
                          isRow ? std::min(columnFont, usualRow * part) : columnFont);
            // Selected only until the end of this pass. The next button needs the null pen again,
            // or its areas would get outlines.
            const Selected pen(dc, GetStockPen(StockPen::Black));
            const POINT border[] = {head[0], head[isRow ? 1 : 3]};
            Polyline(dc, border);
        }
}
