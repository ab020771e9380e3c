#include "interface/file_strip.h"

#include "imaging/effects/painting.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "platform/base/path.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
constexpr int cellSide = 58;
}

CFileStrip::CFileStrip(Arrangement arrangement, int spacing)
    : CItemScrollView(arrangement, {px(cellSide), px(cellSide)}, {px(spacing), px(spacing)}) {}

const MessageMap& CFileStrip::GetMessageMap() const {
    static const MessageMap map{
        CItemScrollView::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CFileStrip::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CFileStrip::OnLButtonDown),
    };
    return map;
}

void CFileStrip::SetItems(std::vector<CThumbItem> files) {
    items = std::move(files);
    SetItemCount(int(items.size()));
    Select(items.empty() ? -1 : 0);
}

const CThumbItem* CFileStrip::GetSelectedItem() const {
    return GetSelection() < 0 ? nullptr : &items[size_t(GetSelection())];
}

bool CFileStrip::SelectItem(int index, Notify notify) {
    if (index < 0 || index >= GetCount()) return false;
    if (index == GetSelection()) return true;
    Select(index);
    if (notify == Notify::Parent) tellChoice();
    return true;
}

void CFileStrip::RemoveSelected(Notify notify) {
    if (GetSelection() < 0) return;
    items.erase(items.begin() + GetSelection());
    SetItemCount(int(items.size()));
    if (*this) UpdateWindow(*this);
    if (notify == Notify::Parent && GetSelectedItem()) tellChoice();
}

void CFileStrip::tellChoice() {
    if (const HWND parent = GetParent(*this)) SendMessage(parent, MSG_STRIP_FILE_CHOSEN, 0, LPARAM(GetSelectedItem()));
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CFileStrip::DrawItem(HDC dc, int index, bool selected) {
    const RECT cell = GetItemRect(index);
    if (selected) {
        for (int i = 1; i <= px(2); ++i)
            DrawRectOutline(dc, cell.left - i, cell.top - i, cell.right + i, cell.bottom + i, PS_SOLID, 1,
                            GetSysColor(COLOR_HIGHLIGHT));
    }
    const HIMAGE image = GetItemImage(index);
    if (!image) return;
    RECT place = cell;
    FitSizeInRect(place, KBLWidth(image), KBLHeight(image), true);
    KBLBitBlt(dc, place.left, place.top, place.right, place.bottom, image, place.left, place.top, place.right,
              place.bottom, 2, SRCCOPY, 1);
}

std::string CFileStrip::GetItemText(int index) { return path::fileName(items[size_t(index)].path); }

void CFileStrip::OnLButtonDown(UINT, POINT point) {
    SetFocus(*this);
    SelectItem(HitTest(point));
}
