#include "interface/flat_header_ctrl.h"

#include <algorithm>

#include "interface/header_drag_windows.h"
#include "interface/own_messages.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int itemMargin = 6, catchRange = 50;
constexpr uintptr_t escapeTimer = 100;
constexpr UINT escapePeriod = 50;
} // namespace

CFlatHeaderCtrl::CFlatHeaderCtrl() = default;
CFlatHeaderCtrl::~CFlatHeaderCtrl() = default;

const MessageMap& CFlatHeaderCtrl::GetMessageMap() const {
    static const MessageMap map{
        CHeaderCtrl::GetMessageMap(),
        on<WM_PAINT>(&CFlatHeaderCtrl::OnPaint),
        on<WM_LBUTTONDOWN>(&CFlatHeaderCtrl::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CFlatHeaderCtrl::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CFlatHeaderCtrl::OnMouseMove),
        on<WM_LBUTTONUP>(&CFlatHeaderCtrl::OnLButtonUp),
        on<WM_TIMER>(&CFlatHeaderCtrl::OnTimer),
        on<WM_CAPTURECHANGED>(&CFlatHeaderCtrl::OnCaptureChanged),
        on<HDM_SETHOTDIVIDER>(&CFlatHeaderCtrl::OnSetHotDivider),
        on<MSG_SKIN_CHANGED>(&CFlatHeaderCtrl::OnSkinChanged),
    };
    return map;
}

void CFlatHeaderCtrl::SetSortColumn(int index, bool ascending) {
    sortColumn = index;
    sortAscending = ascending;
    InvalidateRect(*this);
}

// ---- items ----------------------------------------------------------------------------------------------------------

HDITEM CFlatHeaderCtrl::describe(int index) const {
    HDITEM item;
    item.mask = HDI_WIDTH | HDI_TEXT | HDI_FORMAT | HDI_LPARAM | HDI_BITMAP | HDI_IMAGE | HDI_ORDER;
    GetItem(index, item);
    return item;
}

int CFlatHeaderCtrl::orderOf(int index) const { return describe(index).iOrder; }

RECT CFlatHeaderCtrl::rectOfAll() const {
    RECT all;
    GetClientRect(*this, &all);
    const std::vector<int> order = GetOrderArray();
    all.right = order.empty() ? 0 : GetItemRect(order.back()).right;
    return all;
}

// ---- painting -------------------------------------------------------------------------------------------------------

void CFlatHeaderCtrl::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    const SavedState saved(dc);
    if (const auto font = HFONT(SendMessage(*this, WM_GETFONT))) SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));

    const std::vector<int> order = GetOrderArray();
    for (const int index : order) {
        const RECT rect = GetItemRect(index);
        paintItem(dc, index, rect);
        if (index == order.back()) break;
        FillSolidRect(dc, {rect.right - px(1), rect.top + px(2), rect.right, rect.bottom - px(2)},
                      GetSysColor(COLOR_BTNSHADOW));
        FillSolidRect(dc, {rect.right, rect.top + px(2), rect.right + px(1), rect.bottom - px(2)},
                      GetSysColor(COLOR_BTNHIGHLIGHT));
    }
    if (const RECT all = rectOfAll(); !all.empty()) Style::edge(dc, all, true);
}

void CFlatHeaderCtrl::paintItem(HDC dc, int index, const RECT& rect) {
    const HDITEM item = describe(index);
    if (item.fmt & HDF_OWNERDRAW) {
        DRAWITEMSTRUCT draw;
        draw.CtlType = ODT_HEADER;
        draw.CtlID = UINT(GetDlgCtrlID(*this));
        draw.itemID = uintptr_t(index);
        draw.hwndItem = *this;
        draw.hDC = dc;
        draw.rcItem = rect;
        SendMessage(GetParent(*this), WM_DRAWITEM, draw.CtlID, LPARAM(&draw));
        return;
    }
    if (index == pressedItem && !onDivider) FillSolidRect(dc, rect, themeColor(Color::ButtonPressed));
    DrawHeaderItem(dc, {rect.left + px(itemMargin), rect.top, rect.right - px(itemMargin), rect.bottom}, item,
                   index == sortColumn, sortAscending);
}

void CFlatHeaderCtrl::OnSkinChanged() {
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}

// ---- dragging -------------------------------------------------------------------------------------------------------

LRESULT CFlatHeaderCtrl::tellParent(int code, int button) {
    NMHEADER notice;
    notice.hdr = {*this, uintptr_t(GetDlgCtrlID(*this)), code};
    notice.iItem = pressedItem;
    notice.iButton = button;
    notice.pitem = &dragItem;
    return SendMessage(GetParent(*this), WM_NOTIFY, notice.hdr.idFrom, LPARAM(&notice));
}

void CFlatHeaderCtrl::OnLButtonDown(UINT, POINT point) {
    HDHITTESTINFO hit{point};
    pressedItem = HitTest(hit);
    pressedAt = point;
    onDivider = hit.flags & HHT_ONDIVIDER;
    if (pressedItem >= 0) dragItem = describe(pressedItem);
    Default();
    InvalidateRect(*this, nullptr, false);
}

void CFlatHeaderCtrl::OnMouseMove(UINT keys, POINT point) {
    if (pressedItem < 0 || onDivider || !(keys & MK_LBUTTON)) {
        Default();
        return;
    }
    if (!dragging && GetWindowLong(*this, GWL_STYLE) & HDS_DRAGDROP &&
        (std::abs(point.x - pressedAt.x) > GetSystemMetrics(SM_CXDRAG) ||
         std::abs(point.y - pressedAt.y) > GetSystemMetrics(SM_CYDRAG)))
        beginDrag();
    if (!draggedColumn) return;
    draggedColumn->follow(point.x);
    const int gap = usefulGap(point);
    SetCursor(LoadCursor(gapAt(point) < 0 ? StockCursor::No : StockCursor::Arrow));
    if (gap != dropPosition) SendMessage(*this, HDM_SETHOTDIVIDER, false, gap);
}

// If the parent refuses the drag, it continues without a column, so that releasing the button doesn't count as a click.
void CFlatHeaderCtrl::beginDrag() {
    const bool refused = tellParent(HDN_BEGINDRAG, 1);
    if (!*this) return;
    if (!refused)
        draggedColumn = std::make_unique<DraggedColumn>(*this, GetItemRect(pressedItem), [this](HDC dc, RECT rect) {
            DrawHeaderItem(dc, {rect.left + px(itemMargin), rect.top, rect.right - px(itemMargin), rect.bottom},
                           dragItem, pressedItem == sortColumn, sortAscending);
        });
    SetCapture(*this);
    SetTimer(*this, escapeTimer, escapePeriod);
    dragging = true;
}

// Points slightly beside the columns count as the nearest edge.
int CFlatHeaderCtrl::gapAt(POINT point) const {
    const RECT all = rectOfAll();
    const int near = px(catchRange);
    if (all.empty() ||
        !RECT{all.left - near + 1, all.top - near + 1, all.right + near - 1, all.bottom + near - 1}.contains(point))
        return -1;
    const LONG x = std::clamp<LONG>(point.x, all.left, all.right - 1);
    for (const int index : GetOrderArray()) {
        const RECT item = GetItemRect(index);
        if (x < item.right) return orderOf(index) + (x > (item.left + item.right) / 2);
    }
    return -1;
}

int CFlatHeaderCtrl::usefulGap(POINT point) const {
    const int gap = gapAt(point), own = orderOf(pressedItem);
    return gap == own || gap == own + 1 ? -1 : gap;
}

int CFlatHeaderCtrl::OnSetHotDivider(WPARAM byPoint, LPARAM place) {
    POINT point{GET_X_LPARAM(place), GET_Y_LPARAM(place)};
    if (byPoint) ScreenToClient(*this, &point);
    dropPosition = byPoint ? gapAt(point) : int(place);
    const std::vector<int> order = GetOrderArray();
    if (dropPosition < 0 || dropPosition > int(order.size()) || order.empty()) {
        dropMark.reset();
        return dropPosition;
    }
    const RECT all = rectOfAll();
    if (!dropMark) dropMark = std::make_unique<DropMark>(*this, all.height());
    const bool atEnd = dropPosition == int(order.size());
    dropMark->moveTo(atEnd ? int(all.right) : int(GetItemRect(order[size_t(dropPosition)]).left) - 1);
    return dropPosition;
}

void CFlatHeaderCtrl::OnLButtonUp() {
    if (!dragging) {
        pressedItem = -1;
        Default();
        if (*this) InvalidateRect(*this, nullptr, false);
        return;
    }
    const bool refused = tellParent(HDN_ENDDRAG, 0);
    if (!*this) return;
    if (!refused && dropPosition >= 0) moveColumn();
    endDrag();
}

void CFlatHeaderCtrl::moveColumn() {
    std::vector<int> order = GetOrderArray();
    const int from = orderOf(pressedItem), to = dropPosition - (from < dropPosition);
    order.erase(order.begin() + from);
    order.insert(order.begin() + to, pressedItem);
    SetOrderArray(order);
}

void CFlatHeaderCtrl::endDrag() {
    dragging = false;
    pressedItem = -1;
    KillTimer(*this, escapeTimer);
    draggedColumn.reset();
    SendMessage(*this, HDM_SETHOTDIVIDER, false, -1);
    if (GetCapture() == *this) ReleaseCapture();
    InvalidateRect(*this, nullptr, false);
}

void CFlatHeaderCtrl::OnTimer(uintptr_t id) {
    if (id == escapeTimer && dragging && GetAsyncKeyState(VK_ESCAPE) < 0) {
        tellParent(HDN_ENDDRAG, 0);
        if (*this) endDrag();
        return;
    }
    Default();
}

void CFlatHeaderCtrl::OnCaptureChanged() {
    Default();
    if (dragging) endDrag();
    pressedItem = -1;
}
