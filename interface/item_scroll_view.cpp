/*
 * Arranges equal items in rows and columns, scrolls them by whole rows and handles selection by
 * keys and the right button. layout derives the columns and rows from the item area, and
 * firstIndex, a multiple of the columns, decides which items GetItemRect, HitTest and OnPaint deal
 * with. After a change of size or count, UpdateScrollBar must run before UpdateToolTips, because
 * the tooltips are bound to the new item rectangles. Scrolling goes through scrollTo, which limits
 * the row and keeps the scroll bar, the tooltips and the hidden items up to date.
 */
#include "interface/item_scroll_view.h"

#include <algorithm>

#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
constexpr int barWidth = 14, wheelRows = 3, wheelNotch = 120;
}

CItemScrollView::CItemScrollView(Arrangement arrangement, SIZE item, SIZE spacing)
    : arrangement(arrangement)
    , itemWidth(item.cx)
    , itemHeight(item.cy)
    , hSpacing(spacing.cx)
    , vSpacing(spacing.cy) {}

const MessageMap& CItemScrollView::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&CItemScrollView::OnCreate),
        on<WM_SIZE>(&CItemScrollView::OnSize),
        on<WM_PAINT>(&CItemScrollView::OnPaint),
        on<WM_VSCROLL>(&CItemScrollView::OnVScroll),
        on<WM_MOUSEWHEEL>(&CItemScrollView::OnMouseWheel),
        on<WM_RBUTTONDOWN>(&CItemScrollView::OnRButtonDown),
        on<WM_MOUSEMOVE>(&CItemScrollView::OnMouseMove),
        on<WM_KEYDOWN>(&CItemScrollView::OnKeyDown),
        on<WM_GETDLGCODE>(&CItemScrollView::OnGetDlgCode),
        on<WM_SETFOCUS>(&CItemScrollView::OnFocusChange),
        on<WM_KILLFOCUS>(&CItemScrollView::OnFocusChange),
    };
    return map;
}

bool CItemScrollView::PreTranslateMessage(MSG& message) {
    // The tooltip sees the mouse messages here; returning false lets them continue to their
    // window.
    toolTip.RelayEvent(message);
    return false;
}

void CItemScrollView::OnCreate() {
    Default();
    scrollBar.Create(*this, 0xFFFF, {}, WS_CHILD | SBS_VERT);
}

// ---- places ---------------------------------------------------------------------------------------------------------

RECT CItemScrollView::GetItemArea() const {
    RECT area;
    GetClientRect(*this, &area);
    // The area depends on whether the bar is shown, so showScrollBar has to call layout again
    // after each change.
    if (scrollBarShown) area.right -= px(barWidth);
    return area;
}

// Returns false if there isn't enough width for a column.
bool CItemScrollView::layout() {
    const RECT area = GetItemArea();
    // Each column takes its width and one spacing, and one more spacing is needed at the edge: 300
    // wide with items of 60 and spacing 10 gives 290 / 70 = 4 columns.
    const int fitting = arrangement == Arrangement::Grid ? (area.width() - hSpacing) / (hSpacing + itemWidth) : 1;
    // The previous columns and rows stay valid, so `columns` never becomes 0 and can be used as a
    // divisor.
    if (fitting < 1) return false;
    columns = fitting;
    visibleRows = area.height() / (vSpacing + itemHeight);
    // Rounds up, so that an incomplete last row counts: 10 items in 4 columns need 3 rows.
    totalRows = (itemCount + columns - 1) / columns;
    // Moves back to the start of a row when the number of columns has changed: item 6 becomes 4
    // with 4 columns.
    firstIndex -= firstIndex % columns;
    return true;
}

RECT CItemScrollView::GetItemRect(int index) const {
    // Meant for items from firstIndex on, as the division gives no proper row for negative places.
    // With firstIndex 4 and 4 columns, item 9 has place 5, which is row 1 and column 1.
    const int place = index - firstIndex, row = place / columns, column = place % columns;
    const int left = hSpacing + column * (itemWidth + hSpacing), top = vSpacing + row * (itemHeight + vSpacing);
    const int right = arrangement == Arrangement::Rows ? GetItemArea().right - hSpacing : left + itemWidth;
    return {left, top, right, top + itemHeight};
}

// Includes the row that is cut off at the lower edge.
int CItemScrollView::endIndex() const { return std::min(itemCount, firstIndex + (visibleRows + 1) * columns); }

int CItemScrollView::HitTest(POINT point) const {
    // Each item also catches clicks in half of the spacing around it. The additional pixel leaves
    // no gap at odd spacings; where two items overlap because of it, the lower index wins.
    const int beside = hSpacing > 0 ? hSpacing / 2 + 1 : 0, above = vSpacing > 0 ? vSpacing / 2 + 1 : 0;
    for (int i = firstIndex; i < endIndex(); ++i) {
        const RECT item = GetItemRect(i);
        if (RECT{item.left - beside, item.top - above, item.right + beside, item.bottom + above}.contains(point))
            return i;
    }
    return -1;
}

// ---- items ----------------------------------------------------------------------------------------------------------

void CItemScrollView::SetItemCount(int count) {
    itemCount = count;
    // With a count of 0, this gives -1, which means no selection.
    selectedIndex = std::min(selectedIndex, count - 1);
    // The count can be set before the window exists; the places are then calculated when it gets
    // its size.
    if (!*this) return;
    UpdateScrollBar();
    UpdateToolTips();
    InvalidateRect(*this, nullptr, false);
}

void CItemScrollView::Select(int index) {
    if (index == selectedIndex) return;
    // Both the old and the new item must be painted again. An index of -1 is harmless here, since
    // InvalidateItem ignores items that aren't visible.
    InvalidateItem(selectedIndex);
    selectedIndex = index;
    InvalidateItem(selectedIndex);
    if (*this) UpdateWindow(*this);
}

void CItemScrollView::InvalidateItem(int index) const {
    if (!*this || !IsItemVisible(index)) return;
    const RECT item = GetItemRect(index);
    const RECT around{item.left - hSpacing, item.top - vSpacing, item.right + hSpacing, item.bottom + vSpacing};
    InvalidateRect(*this, &around, false);
}

void CItemScrollView::tellHidden() {
    // Reports every item out of view each time, including those that were hidden before, so
    // OnItemHidden must cope with repeated calls.
    for (int i = 0; i < itemCount; ++i)
        if (!IsItemVisible(i)) OnItemHidden(i);
}

void CItemScrollView::UpdateToolTips() {
    // The tools are numbered from 1 to toolCount without gaps, because items without text get no
    // number. This removes them all and leaves toolCount at 0 for the loop below.
    for (; toolCount > 0; --toolCount)
        toolTip.DelTool(*this, uintptr_t(toolCount));
    for (int i = firstIndex; i < endIndex(); ++i) {
        const std::string text = GetItemText(i);
        if (text.empty()) continue;
        if (!toolTip) toolTip.Create(*this, TTS_ALWAYSTIP);
        toolTip.AddTool(*this, GetItemRect(i), uintptr_t(++toolCount), text);
    }
}

// ---- scrolling ------------------------------------------------------------------------------------------------------

int CItemScrollView::lastFirstRow() const { return std::max(0, totalRows - visibleRows); }

void CItemScrollView::showScrollBar(bool on) {
    scrollBarShown = on;
    ShowWindow(scrollBar, on ? SW_SHOWNA : SW_HIDE);
    layout();
}

void CItemScrollView::UpdateScrollBar() {
    RECT client;
    GetClientRect(*this, &client);
    MoveWindow(scrollBar, client.right - px(barWidth), 0, px(barWidth), client.bottom, true);
    if (!layout()) return;
    // One switch is enough: showing the bar narrows the area and can only add rows, while hiding
    // it can only reduce them.
    if (scrollBarShown != (visibleRows < totalRows)) showScrollBar(!scrollBarShown);
    // Calculated after the switch, which may have changed the columns. The limit pulls the view
    // back when there are fewer rows than before.
    const int row = std::min(firstIndex / columns, lastFirstRow());
    firstIndex = row * columns;
    // Windows limits the position to maximum - page + 1, which for 10 rows and 4 visible ones is 9
    // - 4 + 1 = 6, the same as lastFirstRow.
    SetScrollInfo(scrollBar, SB_CTL, {SIF_RANGE | SIF_PAGE | SIF_POS, 0, totalRows - 1, visibleRows, row}, true);
}

void CItemScrollView::OnSize(int, SIZE client) {
    Default();
    // A minimized window has size 0; skipping it preserves the scroll position.
    if (client.cx && client.cy) {
        UpdateScrollBar();
        tellHidden();
    }
    UpdateToolTips();
}

void CItemScrollView::OnVScroll(int code, int position) {
    const int row = firstIndex / columns;
    // The targets may lie outside of the range, since scrollTo limits them.
    switch (code) {
    case SB_LINEUP: scrollTo(row - 1); break;
    case SB_LINEDOWN: scrollTo(row + 1); break;
    case SB_PAGEUP: scrollTo(row - visibleRows); break;
    case SB_PAGEDOWN: scrollTo(row + visibleRows); break;
    case SB_THUMBTRACK: scrollTo(position); break;
    }
    Default();
}

void CItemScrollView::OnMouseWheel(UINT, int amount) {
    // One notch away from the user is 120 and scrolls 3 rows up; -120 scrolls 3 rows down.
    scrollTo(firstIndex / columns - amount * wheelRows / wheelNotch);
}

void CItemScrollView::scrollTo(int row) {
    const int before = firstIndex / columns;
    row = std::clamp(row, 0, lastFirstRow());
    // At either end, nothing moves, and the tooltips and hidden items need no update.
    if (row == before) return;
    firstIndex = row * columns;
    SetScrollPos(scrollBar, SB_CTL, row, true);
    const RECT area = GetItemArea();
    ScrollWindowEx(*this, 0, (before - row) * (itemHeight + vSpacing), &area, &area, nullptr, nullptr, false);
    UpdateWindow(*this);
    // The tooltips have fixed rectangles in the window, so they must be set again for the items
    // that are there now.
    UpdateToolTips();
    tellHidden();
}

void CItemScrollView::scrollToItem(int index) {
    const int row = index / columns, first = firstIndex / columns;
    // Scrolls no further than needed. With 4 visible rows and row 2 on top, an item in row 7
    // brings row 4 to the top, while one in row 3 moves nothing. The minimum of 1 keeps the lower
    // limit from exceeding `row` when no complete row fits.
    scrollTo(std::clamp(first, row - std::max(visibleRows, 1) + 1, row));
}

// ---- painting -------------------------------------------------------------------------------------------------------

void CItemScrollView::OnPaint() {
    const CPaintDC dc(*this);
    const RECT area = GetItemArea();
    // Keeps items that are wider than the area from being drawn over the scroll bar.
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    FillSolidRect(dc, area, GetSysColor(COLOR_WINDOW));
    OnBeforeDrawItems(dc);
    for (int i = firstIndex; i < endIndex(); ++i)
        DrawItem(dc, i, i == selectedIndex);
    OnAfterDrawItems(dc);
}

// ---- input ----------------------------------------------------------------------------------------------------------

void CItemScrollView::OnFocusChange() {
    Default();
    // Lets DrawItem show the selected item differently with and without the focus.
    InvalidateItem(selectedIndex);
}

Answer CItemScrollView::OnKeyDown(int key) {
    // At least one row, so that the page keys also work in a very low window.
    const int page = std::max(visibleRows, 1) * columns;
    const std::pair<int, int> steps[] = {{VK_LEFT, -1},         {VK_RIGHT, 1},      {VK_UP, -columns},
                                         {VK_DOWN, columns},    {VK_PRIOR, -page},  {VK_NEXT, page},
                                         {VK_HOME, -itemCount}, {VK_END, itemCount}};
    for (const auto& [known, step] : steps) {
        if (key != known) continue;
        // Steps beyond the ends stop at the first or last item: in 4 columns with 10 items, Down
        // on item 7 leads to 9 instead of 11. Home and End rely on this, as they step by the whole
        // count.
        const int next = std::clamp(selectedIndex + step, 0, itemCount - 1);
        if (itemCount == 0 || next == selectedIndex) return 0;
        Select(next);
        scrollToItem(next);
        // Called last, so that an override finds the new selection already in view.
        OnChosen();
        return 0;
    }
    return {};
}

void CItemScrollView::OnRButtonDown(UINT, POINT point) {
    // A click beside the items, or on the selected one, changes nothing and isn't reported.
    if (const int index = HitTest(point); index >= 0 && index != selectedIndex) {
        Select(index);
        OnChosen();
    }
    Default();
}

void CItemScrollView::OnMouseMove(UINT keys, POINT point) {
    if (!(keys & MK_LBUTTON)) pressed = false; // the button was released outside of the window
    // Leaving all items counts too, since HitTest then returns -1. This class only clears
    // `pressed`; setting it is left to derived classes.
    if (pressed && HitTest(point) != selectedIndex) {
        ReleaseCapture();
        // Cleared before OnBeginDrag, so that mouse moves which arrive during the drag don't start
        // another one.
        pressed = false;
        OnBeginDrag(selectedIndex);
    }
    Default();
}
