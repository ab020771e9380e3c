/*
 * Draws squares, lines, frames and carets with GDI, directly into the given device context. Pens
 * and brushes stay selected for the scope of a Selected, while raster modes, fill modes and text
 * colours are saved and put back explicitly. The inverting functions keep no record of what they
 * drew, so erasing a mark takes a second call with the same values.
 */
#include "v3_engine/editing/marks.h"

void drawMark(HDC dc, POINT at, V3Mark mark) {
    const int reach = int(mark);
    // Rectangle() leaves out the right and bottom edges, hence the + 1: a node at 50 with reach 3
    // covers 47 to 53.
    Rectangle(dc, at.x - reach, at.y - reach, at.x + reach + 1, at.y + reach + 1);
}

void drawCross(HDC dc, POINT at) {
    constexpr int reach = 5;
    MoveToEx(dc, at.x - reach, at.y);
    // LineTo() doesn't draw its last pixel, so the + 1 makes both arms equally long.
    LineTo(dc, at.x + reach + 1, at.y);
    MoveToEx(dc, at.x, at.y - reach);
    LineTo(dc, at.x, at.y + reach + 1);
}

void drawNodeMark(HDC dc, POINT at, V3NodeMark mark) {
    if (mark == V3NodeMark::end || mark == V3NodeMark::filledEnd) {
        const CPen red = CreatePen(PS_SOLID, 0, RGB(255, 0, 0));
        const Selected pen(dc, red);
        const Selected brush(dc, GetStockBrush(StockBrush::Null));
        drawMark(dc, at, V3Mark::node);
        if (mark == V3NodeMark::end) return;
    }
    // Without a pen, Rectangle() doesn't fill the last row and column.
    const int before = mark == V3NodeMark::filledEnd ? 2 : 3, after = mark == V3NodeMark::filledFirst ? 5 : 4;
    const Selected pen(dc, GetStockPen(StockPen::Null));
    const Selected brush(dc, GetStockBrush(StockBrush::Black));
    // Around 50, `filled` covers 47 to 52, `filledFirst` 47 to 53, and `filledEnd` 48 to 52, which
    // is just the inside of the red square.
    Rectangle(dc, at.x - before, at.y - before, at.x + after, at.y + after);
}

void drawHandleLine(HDC dc, POINT node, POINT handle, HPEN pen, V3HandleStart start) {
    {
        // The scope ends the use of the given pen before the squares are drawn in black.
        const Selected line(dc, pen);
        MoveToEx(dc, node.x, node.y);
        LineTo(dc, handle.x, handle.y);
    }
    const Selected black(dc, GetStockPen(StockPen::Black));
    if (start == V3HandleStart::filled) drawNodeMark(dc, node, V3NodeMark::filledFirst);
    if (start == V3HandleStart::open) drawMark(dc, node, V3Mark::node);
    drawMark(dc, handle, V3Mark::curveHandle);
}

// The members are initialised in the order of their declaration, so `pen` exists before it is
// selected, and it is destroyed after it was deselected. With R2_NOTXORPEN the blue pen gives blue
// on white and yellow on black, and a second drawing restores the pixels.
V3DottedLines::V3DottedLines(HDC dc)
    : pen(CreatePen(PS_DOT, 0, RGB(0, 0, 255)))
    , dc(dc)
    , mode(SetROP2(dc, R2_NOTXORPEN))
    , selected(dc, pen)
    , empty(dc, GetStockBrush(StockBrush::Null)) {}

void drawShape(HDC dc, const NodePath& shape) { Polyline(dc, flattened(shape.nodes)); }

void drawSelectionHandles(HDC dc, const RECT& box) {
    const Selected pen(dc, GetStockPen(StockPen::Black));
    const Selected brush(dc, GetStockBrush(StockBrush::LightGray));
    const int mode = SetROP2(dc, R2_NOTXORPEN);
    const LONG middleX = box.left + box.width() / 2, middleY = box.top + box.height() / 2;
    for (const POINT at : {POINT{box.left, box.top}, POINT{box.right, box.top}, POINT{box.right, box.bottom},
                           POINT{box.left, box.bottom}, POINT{middleX, box.top}, POINT{middleX, box.bottom},
                           POINT{box.left, middleY}, POINT{box.right, middleY}})
        drawMark(dc, at, V3Mark::node);
    SetROP2(dc, mode);
}

void drawHatchedFrame(HDC dc, const RECT& inner, int width) {
    constexpr uint16_t rows[] = {0x11, 0x22, 0x44, 0x88, 0x11, 0x22, 0x44, 0x88}; // each row is padded to two bytes
    constexpr DWORD invertWherePatternIsBlack = 0x00A50065;
    const CBitmap pattern = CreateBitmap(8, 8, 1, rows);
    const CBrush hatch = CreatePatternBrush(pattern);
    const Selected brush(dc, hatch);
    // A monochrome pattern takes its colours from the device context: 0 bits become white and
    // leave the page alone, 1 bits become black and invert it.
    const COLORREF ink = SetTextColor(dc, RGB(255, 255, 255)), paper = SetBkColor(dc, RGB(0, 0, 0));
    const int across = inner.width() + 2 * width, down = inner.height();
    // The top and bottom strips include the corners and the side strips don't, so no pixel is
    // inverted twice. With `inner` from 50 to 90 and a width of 5, the frame covers 45 to 94.
    PatBlt(dc, inner.left - width, inner.top - width, across, width, invertWherePatternIsBlack);
    PatBlt(dc, inner.left - width, inner.top, width, down, invertWherePatternIsBlack);
    PatBlt(dc, inner.right, inner.top, width, down, invertWherePatternIsBlack);
    PatBlt(dc, inner.left - width, inner.bottom, across, width, invertWherePatternIsBlack);
    SetTextColor(dc, ink);
    SetBkColor(dc, paper);
}

void drawCaret(HDC dc, const CV3Mapper& mapper, POINT head, POINT foot) {
    constexpr int width = 2;
    const CPen pen = CreatePen(PS_SOLID, width, 0);
    const Selected selected(dc, pen);
    // R2_NOT ignores the colour of the pen and inverts what is there.
    const int mode = SetROP2(dc, R2_NOT);
    const POINT from = mapper.DocToDevicePoint(head), to = mapper.DocToDevicePoint(foot);
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
    SetROP2(dc, mode);
}

void invertCells(HDC dc, std::span<const POINT> corners) {
    constexpr size_t cornersEach = 4;
    const Selected pen(dc, GetStockPen(StockPen::Null));
    const Selected brush(dc, GetStockBrush(StockBrush::Black));
    // With WINDING, an area inside two cells of the same direction is still filled, whereas
    // alternate filling would leave it out.
    const int mode = SetROP2(dc, R2_NOT), fillMode = SetPolyFillMode(dc, WINDING);
    PolyPolygon(dc, corners, std::vector<int>(corners.size() / cornersEach, cornersEach));
    SetPolyFillMode(dc, fillMode);
    SetROP2(dc, mode);
}
