#include "interface/favorites_view.h"

#include <algorithm>

#include "interface/lines_and_frames.h"
#include "platform/base/places.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/shell/file_types.h"
#include "platform/windows/image_list.h"
#include "platform/windows/style.h"

namespace {
constexpr int rowHeight = 20, nameIndent = 25;
}

CFavoritesView::CFavoritesView(FavoriteEntries given)
    : CItemScrollView(Arrangement::Rows, {px(nameIndent), px(rowHeight)}, {0, 0})
    , entries(std::move(given)) {
    SHFILEINFO anyFolder;
    SHGetFileInfo(programFolder(), &anyFolder, SHGFI_SYSICONINDEX);
    folderIcon = anyFolder.iIcon;
}

const MessageMap& CFavoritesView::GetMessageMap() const {
    static const MessageMap map{
        CItemScrollView::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CFavoritesView::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CFavoritesView::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CFavoritesView::OnMouseMove),
        on<WM_LBUTTONUP>(&CFavoritesView::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CFavoritesView::OnCaptureChanged),
        on<WM_SETCURSOR>(&CFavoritesView::OnSetCursor),
    };
    return map;
}

void CFavoritesView::Fill() {
    SetItemCount(entries.count());
    if (GetCount() == 0) return;
    Select(0);
    entries.selectionChanged();
}

void CFavoritesView::Reload() {
    SetItemCount(entries.count());
    UpdateWindow(*this);
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CFavoritesView::DrawItem(HDC dc, int index, bool selected) {
    const RECT row = GetItemRect(index);
    const SavedState saved(dc);
    const auto selection = !selected             ? Style::Selection::None
                           : GetFocus() == *this ? Style::Selection::Focused
                                                 : Style::Selection::Quiet;
    FillSolidRect(dc, row, GetSysColor(COLOR_WINDOW));
    if (selected) Style::row(dc, row, selection, GetSysColor(COLOR_WINDOW));
    const HIMAGELIST icons = systemImageList(false);
    const int x = row.left + px(2), y = row.top + px(2);
    selection == Style::Selection::Focused ? ImageList_DrawChosen(icons, folderIcon, dc, x, y)
                                           : ImageList_Draw(icons, folderIcon, dc, x, y);

    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, Style::rowText(selection));
    const RECT place{row.left + itemWidth, row.top, row.right, row.bottom};
    std::string name = entries.name(index);
    DrawTextEllipsis(dc, name, place.width());
    SIZE size;
    GetTextExtentPoint(dc, name, &size);
    ExtTextOut(dc, place.left, place.top + (place.height() - size.cy) / 2, ETO_CLIPPED, &place, name);
    DrawSolidLine(dc, row.left, row.bottom - 1, row.right, row.bottom - 1, themeColor(Color::Guide));
}

void CFavoritesView::OnAfterDrawItems(HDC dc) {
    if (gap < 0) return;
    const RECT area = GetItemArea();
    const int y = std::max<int>(gap < GetCount() ? GetItemRect(gap).top : GetItemRect(gap - 1).bottom, px(1));
    const COLORREF color = GetSysColor(COLOR_HIGHLIGHT);
    FillSolidRect(dc, {area.left, y - px(1), area.right, y + px(1)}, color);
    const POINT ends[2][3] = {{{area.left, y - px(5)}, {area.left, y + px(5)}, {area.left + px(5), y}},
                              {{area.right, y - px(5)}, {area.right, y + px(5)}, {area.right - px(6), y}}};
    for (const auto& end : ends)
        DrawPolygon(dc, end, PS_NULL, 1, color, color);
}

// ---- mouse ----------------------------------------------------------------------------------------------------------

void CFavoritesView::OnLButtonDown(UINT, POINT point) {
    const int index = HitTest(point);
    if (index < 0) return;
    SetFocus(*this);
    pressed = true;
    Select(index);
    entries.selectionChanged();
}

void CFavoritesView::OnBeginDrag(int) {
    dragging = true;
    SetCapture(*this);
}

// Returns -1 where dropping the entry wouldn't move it.
int CFavoritesView::gapAt(POINT point) const {
    const int under = HitTest(point);
    if (under < 0 || !GetItemArea().contains(point)) return -1;
    const RECT row = GetItemRect(under);
    const int next = under + (point.y >= (row.top + row.bottom) / 2);
    return next == GetSelection() || next == GetSelection() + 1 ? -1 : next;
}

void CFavoritesView::showGap(int next) {
    if (std::exchange(gap, next) != next) InvalidateRect(*this, nullptr, false);
}

void CFavoritesView::OnMouseMove(UINT, POINT point) {
    if (dragging) {
        showGap(gapAt(point));
        SetCursor(LoadCursor(gap < 0 ? StockCursor::No : StockCursor::SizeNS));
    }
    Default();
}

void CFavoritesView::OnLButtonUp() {
    pressed = false;
    const int target = std::exchange(gap, -1);
    if (!std::exchange(dragging, false)) return;
    ReleaseCapture();
    if (target >= 0) {
        const int from = GetSelection(), to = target - (target > from);
        entries.move(from, to);
        Select(to);
    }
    InvalidateRect(*this, nullptr, false);
}

void CFavoritesView::OnCaptureChanged() {
    dragging = false;
    showGap(-1);
}

bool CFavoritesView::OnSetCursor() {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    if (HitTest(point) < 0) return Default();
    SetCursor(LoadCursor(StockCursor::Hand));
    return true;
}
