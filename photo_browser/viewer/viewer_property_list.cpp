/*
 * Lists the properties of a file in two columns, copies selected rows as aligned text and
 * remembers the column widths. Fill() replaces the rows with those of the file and, if a slot is
 * given, of its loaded content. `widths` holds the widths to be stored, while the value column may
 * be shown wider to fill the window; readWidths() and fillWidth() keep the two apart. The widths
 * outlive the window, so LoadWidths() may be called before it is created and SaveWidths() after it
 * is destroyed.
 */
#include "photo_browser/viewer/viewer_property_list.h"

#include <algorithm>
#include <cstring>
#include <fmt/format.h>

#include "KPX5Res_viewer_ids.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/base/stored_lengths.h"
#include "photo_browser/viewer/property_rows.h"
#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/objects/clipboard.h"

namespace {
constexpr std::array<const char*, 2> widthNames{"Preview_PropertyWidth", "Preview_ValueWidth"};
constexpr std::array<int, 2> usualWidths{100, 200};
constexpr int widest = 9999;
constexpr size_t nameLength = 19; // names in copied rows are padded to this length, so that the values are aligned
} // namespace

// LoadWidths() passes these scaled widths on as the defaults.
CViewerPropertyList::CViewerPropertyList() { std::ranges::transform(usualWidths, widths.begin(), px); }

const MessageMap& CViewerPropertyList::GetMessageMap() const {
    using List = CViewerPropertyList;
    static const MessageMap map{
        CListCtrl::GetMessageMap(),
        on<WM_CREATE>(&List::OnCreate),
        on<WM_DESTROY>(&List::OnDestroy),
        on<WM_SIZE>(&List::OnSize),
        on<WM_KEYDOWN>(&List::OnKeyDown),
        on<MSG_SKIN_CHANGED>(&List::OnSkinChanged),
        reflectedNotify(NM_CUSTOMDRAW, &List::OnCustomDraw),
    };
    return map;
}

bool CViewerPropertyList::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= LVS_REPORT | LVS_SHOWSELALWAYS;
    return true;
}

int CViewerPropertyList::OnCreate() {
    // The control has to process WM_CREATE itself before it can take styles and columns.
    Default();
    SetExtendedStyle(LVS_EX_FULLROWSELECT);
    InsertColumn(0, GetAppText(KPX5Res_ids::PropertyColumn), widths[0]);
    InsertColumn(1, GetAppText(KPX5Res_ids::ValueColumn), widths[1]);
    header.Attach(GetHeader());
    OnSkinChanged();
    return 0;
}

void CViewerPropertyList::OnDestroy() {
    // Must be done while the control still has its columns, so that SaveWidths() can store the
    // widths later.
    readWidths();
    Default();
}

void CViewerPropertyList::OnSkinChanged() {
    SendMessage(*this, LVM_SETBKCOLOR, 0, LPARAM(GetSysColor(COLOR_INFOBK)));
    SendMessage(*this, LVM_SETTEXTCOLOR, 0, LPARAM(GetSysColor(COLOR_INFOTEXT)));
    InvalidateRect(*this);
}

LRESULT CViewerPropertyList::OnCustomDraw(NMCUSTOMDRAW& draw) {
    // The control reports rows only on request: the first answer asks for the stages of each row,
    // the second for the one after a row was painted. The lines are drawn in that last stage,
    // since the row would paint over them otherwise.
    if (draw.dwDrawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    if (draw.dwDrawStage == CDDS_ITEMPREPAINT) return CDRF_NOTIFYPOSTPAINT;
    if (draw.dwDrawStage != CDDS_ITEMPOSTPAINT) return CDRF_DODEFAULT;
    const RECT row = GetItemRect(int(draw.dwItemSpec));
    // Only the red parts are compared. With 255 for the ground and 160 for the shadow, the colour
    // is adjusted by (160 - 255) * 2 / 5 = -38.
    const int ground = GetRValue(GetSysColor(COLOR_INFOBK)), shadow = GetRValue(GetSysColor(COLOR_BTNSHADOW));
    // With less contrast than the lines of other lists.
    const COLORREF line = AdjustColor(GetSysColor(COLOR_INFOBK), (shadow - ground) * 2 / 5);
    const int right = GetClientRect(*this).right, column = row.left + GetColumnWidth(0);
    FillSolidRect(draw.hdc, RECT{0, row.bottom - px(1), right, row.bottom}, line);
    FillSolidRect(draw.hdc, RECT{column - px(1), row.top, column, row.bottom}, line);
    return CDRF_DODEFAULT;
}

void CViewerPropertyList::Fill(const std::string& path, const CViewerLoadSlot* loaded) {
    if (path.empty() && GetItemCount() == 0) return;
    // All rows are collected before the old ones are deleted, so the list isn't empty while the
    // file is read.
    std::vector<PropertyRow> rows;
    if (!path.empty()) rows = GetFileRows(path);
    if (loaded) std::ranges::move(GetContentRows(path, loaded->GetLoaded()), std::back_inserter(rows));
    DeleteAllItems();
    for (size_t i = 0; i < rows.size(); ++i) {
        InsertItem(int(i), rows[i].name);
        SetItemText(int(i), 1, rows[i].value);
    }
}

// ---- copying --------------------------------------------------------------------------------------------------------

void CViewerPropertyList::OnKeyDown(UINT key) {
    const bool withControl = GetKeyState(VK_CONTROL) < 0, withShift = GetKeyState(VK_SHIFT) < 0;
    if (withControl && (key == 'C' || key == VK_INSERT)) copySelected();
    // The index -1 applies the state to all rows.
    if (withControl && !withShift && key == 'A') SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    Default();
}

void CViewerPropertyList::copySelected() {
    std::string text;
    for (const int row : GetSelectedItems()) {
        std::string name = GetItemText(row, 0);
        // Counts code points instead of bytes, since letters beyond ASCII take several bytes in
        // UTF-8: "Größe" has 5 code points in 7 bytes and gets 14 spaces. Names longer than 19
        // aren't cut, so their values start further to the right.
        for (size_t length = codePointCount(name); length < nameLength; ++length)
            name += ' ';
        text += name + " " + GetItemText(row, 1) + "\r\n";
    }
    if (text.empty() || !OpenClipboard(*this)) return;
    EmptyClipboard();
    // The clipboard requires a movable block, and CF_TEXT ends with a zero, hence the additional
    // byte.
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1);
    std::memcpy(GlobalLock(block), text.c_str(), text.size() + 1);
    GlobalUnlock(block);
    // On success the block belongs to the system and must not be freed here.
    if (!SetClipboardData(CF_TEXT, block)) GlobalFree(block);
    CloseClipboard();
}

// ---- widths ---------------------------------------------------------------------------------------------------------

void CViewerPropertyList::readWidths() {
    widths[0] = GetColumnWidth(0);
    // A width equal to filledWidth was set by fillWidth() and not by the user. With a stored width
    // of 200, a name column of 100 and a client width of 500, the value column is shown with
    // max(200, 400) = 400, and widths[1] stays 200.
    if (const int value = GetColumnWidth(1); value != filledWidth) widths[1] = value;
}

// Extends the value column to the window's edge, since values can be long.
void CViewerPropertyList::fillWidth() {
    // In a client area only 250 wide, the stored 200 exceed the remaining 150, so the column keeps
    // its width and extends beyond the edge.
    filledWidth = std::max<int>(widths[1], GetClientRect(*this).right - GetColumnWidth(0));
    SetColumnWidth(1, filledWidth);
}

void CViewerPropertyList::OnSize() {
    Default();
    // Must come before fillWidth(), which would otherwise replace a width that the user has
    // dragged before it is noted.
    readWidths();
    fillWidth();
}

void CViewerPropertyList::SaveWidths(const std::string& section) {
    if (*this) readWidths();
    for (size_t i = 0; i < widths.size(); ++i)
        SettingsWriteLength(section, widthNames[i], widths[i]);
}

void CViewerPropertyList::LoadWidths(const std::string& section) {
    for (size_t i = 0; i < widths.size(); ++i)
        widths[i] = SettingsReadLength(section, widthNames[i], widths[i], 0, widest);
    // Without a window, the widths are only kept, and OnCreate() uses them for the new columns.
    if (!*this) return;
    SetColumnWidth(0, widths[0]);
    fillWidth();
}
