/*
 * Lets the user choose one of nine places in a rectangle, numbered by rows from 0 at the top left
 * to 8 at the bottom right. The mode decides which cells can be chosen, and the mask which are
 * drawn as boxes. Painting and clicking both take their positions from centerOf(), so they always
 * agree. A click changes the cell through SetPosition(), which has the control painted again.
 */
#include "photo_browser/widgets/position_picker.h"

#include <cstdlib>

#include "photo_browser/base/drawing.h"
#include "photo_browser/widgets/readable_color.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
constexpr int cells = 9, center = 4, halfCell = 5, markBefore = 3, markBehind = 4;
}

const MessageMap& CPositionPicker::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CPositionPicker::OnDrawItem),
        on<WM_LBUTTONDOWN>(&CPositionPicker::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CPositionPicker::OnLButtonDown),
    };
    return map;
}

// The cell must be from 0 to 8, as centerOf() uses it as an index. Unlike a click, this call also
// accepts a cell that isn't offered.
void CPositionPicker::SetPosition(int newCell) {
    cell = newCell;
    if (*this) InvalidateRect(*this);
}

void CPositionPicker::SetCellMask(unsigned newMask) {
    mask = newMask;
    if (*this) InvalidateRect(*this);
}

// In a client area of 101 x 61 pixels at 96 dpi, the edge is 7, the columns are 7, 50 and 93, and
// the rows 7, 30 and 53. Cell 5 is in column 2 of row 1, at (93, 30).
POINT CPositionPicker::centerOf(int index) const {
    RECT area;
    GetClientRect(*this, &area);
    const int edge = px(halfCell + 1) + 1;
    const LONG columns[] = {edge, (area.right - 1) / 2, area.right - 1 - edge};
    const LONG rows[] = {edge, (area.bottom - 1) / 2, area.bottom - 1 - edge};
    return {columns[index % 3], rows[index / 3]};
}

bool CPositionPicker::isOffered(int index) const {
    // The odd cells 1, 3, 5 and 7 are the middles of the top, left, right and bottom edges.
    return mode == Mode::All || (mode == Mode::EdgeMiddles && index % 2 == 1);
}

void CPositionPicker::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const HDC dc = item.hDC;
    const COLORREF face = GetSysColor(COLOR_BTNFACE), line = readableBlack(face);
    FillSolidRect(dc, item.rcItem, face);
    const POINT first = centerOf(0), last = centerOf(cells - 1);
    // Drawn before the boxes, which then cover the line where it passes through them.
    DrawRectOutline(dc, first.x, first.y, last.x + 1, last.y + 1, PS_SOLID, px(1), line);

    const COLORREF ground = GetSysColor(COLOR_WINDOW);
    const int half = px(halfCell);
    for (int i = 0; i < cells; ++i) {
        // Bit i stands for cell i: 0x1EF has all but bit 4 and leaves out the box in the center.
        if (!(mask & 1u << i)) continue;
        const POINT at = centerOf(i);
        const RECT box{at.x - half, at.y - half, at.x + half, at.y + half};
        FillSolidRect(dc, box, isOffered(i) ? ground : face);
        DrawRectOutline(dc, box.left, box.top, box.right, box.bottom, PS_SOLID, px(1),
                        isOffered(i) ? line : GetSysColor(COLOR_BTNSHADOW));
    }
    const POINT at = centerOf(cell);
    FillSolidRect(dc, {at.x - px(markBefore), at.y - px(markBefore), at.x + px(markBehind), at.y + px(markBehind)},
                  GetSysColor(COLOR_HIGHLIGHT));
}

void CPositionPicker::OnLButtonDown(UINT, POINT point) {
    for (int i = 0; i < cells; ++i) {
        const POINT at = centerOf(i);
        const bool hit = std::abs(point.x - at.x) < px(halfCell) && std::abs(point.y - at.y) < px(halfCell);
        // Only the center must also be in the mask to be chosen. At 96 dpi, a hit is at most 4
        // pixels from the middle of the cell in each direction.
        if (hit && isOffered(i) && (i != center || mask & 1u << center)) SetPosition(i);
    }
    Default();
}
