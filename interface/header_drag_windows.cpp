/*
 * Shows two kinds of popup windows above a header during a drag: a picture of the moving column
 * and a pair of arrows at the place where it would land. Both are created hidden by the same
 * helper, and the first follow or moveTo shows them. Positions come in as x in the header's
 * coordinates and are turned into screen coordinates with the header's current place, so the
 * header must outlive these windows.
 */
#include "interface/header_drag_windows.h"

#include <algorithm>

#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int markWidth = 12, aboveHeader = 10;

// Creates a window that never gets the pointer or the focus.
bool createAbove(CWnd& window, HWND header, const RECT& place) {
    static const std::string name = "HeaderDrag";
    // The class is registered on the first call only, and the result is kept: after a failure, no
    // later call tries to create a window.
    static const bool registered =
        RegisterClass({CS_TIP, CWnd::Procedure, LoadCursor(StockCursor::Arrow), nullptr, name});
    return registered && window.Create({.hwndParent = GetTopLevel(header),
                                        .x = int(place.left),
                                        .y = int(place.top),
                                        .cx = int(place.width()),
                                        .cy = int(place.height()),
                                        .style = WS_POPUP | WS_DISABLED,
                                        .lpszClass = name});
}

void showAt(HWND window, int x, int y) {
    // The size 0, 0 is ignored because of SWP_NOSIZE. SWP_NOACTIVATE leaves the activation where
    // it is, so that the drag isn't disturbed.
    SetWindowPos(window, HWND_TOPMOST, x, y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}
} // namespace

// ---- the column -----------------------------------------------------------------------------------------------------

CFlatHeaderCtrl::DraggedColumn::DraggedColumn(HWND header, const RECT& column, Draw draw)
    : header(header)
    , size{column.width(), column.height()}
    , draw(std::move(draw)) {
    RECT place = column;
    MapWindowPoints(header, nullptr, reinterpret_cast<POINT*>(&place), 2);
    createAbove(*this, header, place);
}

const MessageMap& CFlatHeaderCtrl::DraggedColumn::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&DraggedColumn::OnPaint)};
    return map;
}

void CFlatHeaderCtrl::DraggedColumn::follow(int x) {
    RECT around;
    GetWindowRect(header, &around);
    // Keeps the upper limit from falling below the lower one, as std::clamp requires, if the
    // column is wider than the header. For a header from 100 to 400 and a column of 80, the limit
    // is 320: x = 290 would give 350 and is held at 320.
    const LONG most = std::max(around.left, around.right - size.cx);
    showAt(*this, int(std::clamp<LONG>(around.left + x - size.cx / 2, around.left, most)), int(around.top));
}

void CFlatHeaderCtrl::DraggedColumn::OnPaint() {
    const CPaintDC dc(*this);
    const RECT area{0, 0, size.cx, size.cy};
    FillSolidRect(dc, area, GetSysColor(COLOR_BTNFACE));
    Style::edge(dc, area, true);
    if (const auto font = HFONT(SendMessage(header, WM_GETFONT))) SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    draw(dc, area);
}

// ---- the arrows -----------------------------------------------------------------------------------------------------

CFlatHeaderCtrl::DropMark::DropMark(HWND header, int headerHeight)
    : header(header)
    , height(headerHeight + 2 * px(aboveHeader)) {
    if (!createAbove(*this, header, {0, 0, px(markWidth), height})) return;
    const auto down = [](int x, int y) { return POINT{px(x), px(y)}; };
    // With a height of 40 and no scaling, up(6, 10) is the point (6, 30), the tip of the lower
    // arrow.
    const auto up = [&](int x, int y) { return POINT{px(x), height - px(y)}; }; // measured from the lower end
    const POINT arrows[] = {down(8, 0), down(8, 4), down(11, 4), down(6, 9), down(1, 4), down(4, 4), down(4, 0),
                            up(4, 0),   up(4, 4),   up(0, 4),    up(6, 10),  up(12, 4),  up(8, 4),   up(8, 0)};
    // Splits the points above into two polygons of seven corners; the numbers must match the
    // array.
    const int corners[] = {7, 7};
    // The window takes over the region, so it isn't deleted here. As the region cuts out the
    // arrows, OnPaint can simply fill its whole area.
    SetWindowRgn(*this, CreatePolyPolygonRgn(arrows, corners, WINDING));
}

const MessageMap& CFlatHeaderCtrl::DropMark::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&DropMark::OnPaint)};
    return map;
}

void CFlatHeaderCtrl::DropMark::moveTo(int x) {
    RECT around;
    GetWindowRect(header, &around);
    // Centres the mark on x and on the header: for a header from 100 to 120 and a mark 40 high,
    // the top is (220 - 40) / 2 = 90.
    showAt(*this, int(around.left) + x - px(markWidth) / 2, int(around.top + around.bottom - height) / 2);
}

void CFlatHeaderCtrl::DropMark::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_HIGHLIGHT));
}
