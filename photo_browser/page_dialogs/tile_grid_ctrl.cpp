/*
 * Draws the page once into a bitmap and lays the grid of sheets over it at each paint, with a
 * hatched pattern on the sheets that are switched off. SetUp has to come first, because it stores
 * the grid and works out the scale and corner from which placeOf derives each sheet's rectangle;
 * painting and hit testing both use these rectangles. Clicks and keys only change the flags or the
 * current sheet and invalidate the window, and the next paint shows the result.
 */
#include "photo_browser/page_dialogs/tile_grid_ctrl.h"

#include <algorithm>

#include "common/drawing/colors.h"
#include "common/drawing/document.h"
#include "platform/base/numbers.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"

namespace {
// The same in all skins.
constexpr COLORREF aroundColor = RGB(43, 43, 43), diagonalColor = RGB(62, 62, 62), sheetColor = RGB(0, 0, 255);

// Makes a square with one diagonal from the lower left to the upper right corner. Repeated side by
// side, the diagonals join into unbroken lines.
CBrush makePattern(HDC like) {
    const int size = px(8);
    const CMemoryDC dc(like, {size, size});
    FillSolidRect(dc, {0, 0, size, size}, aroundColor);
    for (int i = 0; i < size; ++i)
        SetPixel(dc, i, size - 1 - i, diagonalColor);
    return CBrush(CreatePatternBrush(dc.bitmap));
}
} // namespace

const MessageMap& CTileGridCtrl::GetMessageMap() const {
    // A double click goes to the same handler as a click. Otherwise the second of two quick clicks
    // on a sheet could be lost.
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&CTileGridCtrl::OnPaint),
        on<WM_LBUTTONDOWN>(&CTileGridCtrl::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CTileGridCtrl::OnLButtonDown),
        on<WM_KEYDOWN>(&CTileGridCtrl::OnKeyDown),
        on<WM_SETFOCUS>(&CTileGridCtrl::OnFocus),
        on<WM_KILLFOCUS>(&CTileGridCtrl::OnFocus),
        on<WM_GETDLGCODE>(&CTileGridCtrl::OnGetDlgCode),
    };
    return map;
}

// newChosen needs one flag for each cell of the grid, columns times rows, because the arrow keys
// can reach every cell and choose uses the cell's number as an index.
void CTileGridCtrl::SetUp(IVnxDocument& document, int page, const SheetGrid& newGrid, std::vector<char> newChosen) {
    grid = newGrid;
    chosen = std::move(newChosen);
    RECT sheet;
    document.GetPageRect(&sheet);
    layOut(sheet);

    const CClientDC screen(*this);
    const RECT client = GetClientRect(*this);
    CMemoryDC dc(screen, {client.width(), client.height()});
    pattern = makePattern(screen);
    FillSolidRect(dc, client, aroundColor);
    // The page starts at the corner of the first sheet and has the same scale as the grid, so the
    // sheets cover the parts that they will print.
    const RECT place = {cutHalf(left), cutHalf(top), cutHalf(left + sheet.width() * scale),
                        cutHalf(top + sheet.height() * scale)};
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    document.DrawPage(dc, place,
                      {.page = page,
                       .source = sheet,
                       .device = {.quality = DrawDevice::smooth},
                       .background = &white,
                       .onlyPrintable = true});
    ground = std::move(dc.bitmap);
    InvalidateRect(*this);
}

// Fits all sheets into the window, with a margin.
void CTileGridCtrl::layOut(const RECT& page) {
    constexpr double room = 1.0 / 15;
    const double margin = std::max(page.width(), page.height()) * room;
    const double width = double(grid.columns) * grid.sheet.cx, height = double(grid.rows) * grid.sheet.cy;
    const RECT client = GetClientRect(*this);
    // The smaller ratio makes both directions fit. Example: for a page of 1500 x 900 the margin is
    // 100. Two columns of 800 and one row of 1000 in a window of 900 x 900 give min(900 / 1800,
    // 900 / 1200) = 0.5, so left is 50 and top is 200.
    scale = std::min(client.width() / (width + 2 * margin), client.height() / (height + 2 * margin));
    left = (client.width() - width * scale) / 2;
    top = (client.height() - height * scale) / 2;
}

// Cells are numbered row by row: with 3 columns, index 4 is column 1 in row 1. Each edge is
// rounded from its unrounded position, so neighbours share an edge and rounding errors don't add
// up.
RECT CTileGridCtrl::placeOf(int index) const {
    const int column = index % grid.columns, row = index / grid.columns;
    const double width = grid.sheet.cx * scale, height = grid.sheet.cy * scale;
    return {cutHalf(left + column * width), cutHalf(top + row * height), cutHalf(left + (column + 1) * width),
            cutHalf(top + (row + 1) * height)};
}

// ---- choosing -------------------------------------------------------------------------------------------------------

void CTileGridCtrl::ChooseAll(bool on) {
    std::ranges::fill(chosen, on);
    InvalidateRect(*this);
    if (onChanged) onChanged();
}

// Also makes the sheet the current one, so that the arrow keys go on from a clicked sheet.
void CTileGridCtrl::choose(int index) {
    current = index;
    chosen[size_t(index)] = !chosen[size_t(index)];
    InvalidateRect(*this);
    if (onChanged) onChanged();
}

void CTileGridCtrl::OnLButtonDown(UINT, POINT point) {
    SetFocus(*this);
    // A click beside the sheets takes the focus but changes no flag.
    for (int i = 0; i < int(chosen.size()); ++i)
        if (const RECT place = placeOf(i); place.contains(point)) return choose(i);
}

Answer CTileGridCtrl::OnKeyDown(int key) {
    const int column = current % grid.columns, row = current / grid.columns;
    switch (key) {
    case VK_SPACE: choose(current); return 0;
    // The comparison counts as 0 or 1, so the focus stops at the edge and doesn't wrap. With 3
    // columns, the left key does nothing at index 3, the start of the second row.
    case VK_LEFT: current -= column > 0; break;
    case VK_RIGHT: current += column + 1 < grid.columns; break;
    case VK_UP: current -= row > 0 ? grid.columns : 0; break;
    case VK_DOWN: current += row + 1 < grid.rows ? grid.columns : 0; break;
    default: return {};
    }
    InvalidateRect(*this);
    return 0;
}

// Handles both gaining and losing the focus, since draw asks for the focus itself to decide about
// the frame.
void CTileGridCtrl::OnFocus() {
    Default();
    InvalidateRect(*this);
}

// ---- painting -------------------------------------------------------------------------------------------------------

void CTileGridCtrl::OnPaint() {
    // Everything is drawn off screen and copied in one go, so the layers don't flicker.
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    const CMemoryDC canvas(dc, {client.width(), client.height()});
    draw(canvas);
    BitBlt(dc, 0, 0, client.width(), client.height(), canvas, 0, 0, SRCCOPY);
}

void CTileGridCtrl::draw(HDC dc) const {
    const RECT client = GetClientRect(*this);
    // Without flags there is no last sheet to measure, and before SetUp there is no bitmap either.
    if (chosen.empty()) return void(FillSolidRect(dc, client, aroundColor));
    {
        // A bitmap can be selected into only one device context at a time, so ground is held just
        // for this block.
        const CMemoryDC page(dc);
        const SavedState state(page);
        SelectObject(page, ground);
        BitBlt(dc, 0, 0, client.width(), client.height(), page, 0, 0, SRCCOPY);
    }
    const RECT first = placeOf(0), last = placeOf(int(chosen.size()) - 1);
    // The bands above, below, left and right of the grid. They don't overlap, and together they
    // cover all that lies outside the sheets.
    const RECT around[] = {{0, 0, client.right, first.top},
                           {0, last.bottom, client.right, client.bottom},
                           {0, first.top, first.left, last.bottom},
                           {last.right, first.top, client.right, last.bottom}};
    const SavedState state(dc);
    SelectObject(dc, pattern);
    for (const RECT& band : around)
        PatBlt(dc, band.left, band.top, band.width(), band.height(), PATCOPY);

    SelectObject(dc, GetStockPen(StockPen::Null));
    // The mode combines the colours with AND: white paper takes the colours of the pattern, and
    // black stays black.
    SetROP2(dc, R2_MASKPEN); // lets the page show through
    // With the null pen, Rectangle fills one pixel less at the right and bottom. The + 1 makes up
    // for that.
    for (int i = 0; i < int(chosen.size()); ++i)
        if (const RECT place = placeOf(i); !chosen[size_t(i)])
            Rectangle(dc, place.left, place.top, place.right + 1, place.bottom + 1);

    // Back to plain drawing, or the page would tint the grid lines.
    SetROP2(dc, R2_COPYPEN);
    const CPen line(CreatePen(PS_SOLID, 1, sheetColor));
    SelectObject(dc, line);
    SelectObject(dc, GetStockBrush(StockBrush::Null));
    // Here the + 1 puts the right and bottom lines on the first pixels of the next sheet, where
    // that sheet draws its own, so inner lines stay one pixel wide.
    for (int i = 0; i < int(chosen.size()); ++i) {
        const RECT place = placeOf(i);
        Rectangle(dc, place.left, place.top, place.right + 1, place.bottom + 1);
    }
    if (GetFocus() != HWND(*this)) return;
    const RECT place = placeOf(current);
    DrawFocusRect(dc, {place.left + px(3), place.top + px(3), place.right - px(2), place.bottom - px(2)});
}
