/*
 * Draws nine cells in three rows and lets a click or an arrow key choose one. Cells are numbered
 * from 0 along the rows, so index % 3 is the column and index / 3 the row. centerOf() places them
 * for painting and for clicks alike, and isOffered() decides what both kinds of input may choose.
 * SetPosition() checks neither mask nor mode and does not notify the parent.
 */
#include "interface/position_picker.h"

#include <cstdlib>

#include "interface/lines_and_frames.h"
#include "interface/readable_color.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/theme.h"

namespace {
constexpr int cells = 9, center = 4, halfCell = 5, markBefore = 3, markBehind = 4;
}

const MessageMap& CPositionPicker::GetMessageMap() const {
    // A quick second press arrives as WM_LBUTTONDBLCLK and has to choose a cell as well.
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CPositionPicker::OnDrawItem),
        on<WM_LBUTTONDOWN>(&CPositionPicker::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CPositionPicker::OnLButtonDown),
        on<WM_KEYDOWN>(&CPositionPicker::OnKeyDown),
        on<WM_GETDLGCODE>(&CPositionPicker::OnGetDlgCode),
    };
    return map;
}

void CPositionPicker::SetPosition(int newCell) {
    cell = newCell;
    if (*this) InvalidateRect(*this);
}

void CPositionPicker::SetCellMask(unsigned newMask) {
    mask = newMask;
    if (*this) InvalidateRect(*this);
}

POINT CPositionPicker::centerOf(int index) const {
    RECT area;
    GetClientRect(*this, &area);
    // Leaves room for half a cell and its line. Unscaled, a width of 100 gives an edge of 7 and
    // columns at 7, 49 and 92.
    const int edge = px(halfCell + 1) + 1;
    const LONG columns[] = {edge, (area.right - 1) / 2, area.right - 1 - edge};
    const LONG rows[] = {edge, (area.bottom - 1) / 2, area.bottom - 1 - edge};
    return {columns[index % 3], rows[index / 3]};
}

bool CPositionPicker::isOffered(int index) const {
    // The shift binds before the &, and both before the &&. Odd numbers are the middles of the
    // edges: 1 top, 3 left, 5 right, 7 bottom.
    return mask & 1u << index && (mode == Mode::All || (mode == Mode::EdgeMiddles && index % 2 == 1));
}

void CPositionPicker::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const HDC dc = item.hDC;
    const LookState state = lookOf(item);
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    const COLORREF line = state.disabled  ? themeColor(Color::TextDisabled)
                          : state.focused ? GetSysColor(COLOR_HIGHLIGHT)
                                          : readableBlack(face);
    FillSolidRect(dc, item.rcItem, face);
    const POINT first = centerOf(0), last = centerOf(cells - 1);
    DrawRectOutline(dc, first.x, first.y, last.x + 1, last.y + 1, PS_SOLID, px(1), line);

    const COLORREF ground = GetSysColor(COLOR_WINDOW);
    const int half = px(halfCell);
    for (int i = 0; i < cells; ++i) {
        // A cell outside the mask is not drawn at all; one that only the mode rules out is drawn
        // as unavailable.
        if (!(mask & 1u << i)) continue;
        const POINT at = centerOf(i);
        const RECT box{at.x - half, at.y - half, at.x + half, at.y + half};
        FillSolidRect(dc, box, isOffered(i) ? ground : face);
        DrawRectOutline(dc, box.left, box.top, box.right, box.bottom, PS_SOLID, px(1),
                        isOffered(i) ? line : GetSysColor(COLOR_BTNSHADOW));
    }
    const POINT at = centerOf(cell);
    FillSolidRect(dc, {at.x - px(markBefore), at.y - px(markBefore), at.x + px(markBehind), at.y + px(markBehind)},
                  state.disabled ? line : GetSysColor(COLOR_HIGHLIGHT));
}

void CPositionPicker::OnLButtonDown(UINT, POINT point) {
    for (int i = 0; i < cells; ++i) {
        const POINT at = centerOf(i);
        const bool hit = std::abs(point.x - at.x) < px(halfCell) && std::abs(point.y - at.y) < px(halfCell);
        if (hit && isOffered(i)) SetPosition(i);
    }
    // The button's own handling follows, so the new cell is set before the parent hears of the
    // click.
    Default();
}

// An arrow key selects the next available cell in its direction. If only the middles of the edges can be chosen, it
// selects that of this edge.
Answer CPositionPicker::OnKeyDown(int key) {
    constexpr struct {
        int key, edge, column, row;
    } moves[] = {{VK_LEFT, 3, -1, 0}, {VK_RIGHT, 5, 1, 0}, {VK_UP, 1, 0, -1}, {VK_DOWN, 7, 0, 1}};
    for (const auto& move : moves) {
        if (key != move.key) continue;
        int next = move.edge;
        if (mode != Mode::EdgeMiddles) {
            int column = cell % 3, row = cell / 3;
            do {
                column += move.column;
                row += move.row;
                next = row * 3 + column;
                // Checked before isOffered() is asked: from cell 5, a step to the right gives
                // column 3 and number 6, which is the first cell of the next row.
                if (column < 0 || column > 2 || row < 0 || row > 2) return 0;
            } while (!isOffered(next));
        }
        if (next == cell || !isOffered(next)) return 0;
        SetPosition(next);
        // An arrow key does not click the button, so the parent is told here, after the change.
        SendMessage(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*this), BN_CLICKED), LPARAM(HWND(*this)));
        return 0;
    }
    return {};
}
