// User input in the item list: mouse, menus, columns and renaming.
#include "photo_browser/browser/kpx_item_list_ctrl.h"
#include "photo_browser/files/drag_files.h"
#include "platform/base/path.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/tool_tip.h"
#include "platform/windows/menu.h"

// ---- mouse ----------------------------------------------------------------------------------------------------------

Answer CKpxItemListCtrl::OnMouseMove(UINT, POINT point) {
    LVHITTESTINFO hit{point};
    // While the list has captured the mouse, the pointer is drawing a selection frame. The tip
    // then gets null for folder and item, as it does beside the items.
    const bool isDrawingFrame = GetCapture() == HWND(*this);
    const int index = isDrawingFrame ? -1 : HitTest(hit);
    tip.Track(index >= 0 ? folder : nullptr, index >= 0 ? itemAt(index) : nullptr);
    return {};
}

// The tip covers the names beside the pointer, which keys and scrolling lead to.
Answer CKpxItemListCtrl::hideTip() {
    tip.Hide();
    return {};
}

Answer CKpxItemListCtrl::OnSetFocus() {
    owner->ActivateBrowser();
    return {};
}

Answer CKpxItemListCtrl::OnSetCursor(HWND window) {
    if (window == header) tip.Hide(); // the list doesn't get mouse movements over its header
    if (!owner->IsSearching()) return {};
    SetCursor(LoadCursor(StockCursor::AppStarting));
    // True ends the handling of the message, so the default cursor doesn't replace this one.
    return true;
}

// Tells the picture tip about the list's own tooltip, which is placed at its edge.
Answer CKpxItemListCtrl::OnToolTip(NMHDR& notice) {
    // Any other notification, such as the one for hiding, clears the window again.
    tip.SetListToolTip(notice.code == TTN_SHOW ? notice.hwndFrom : nullptr);
    return {};
}

void CKpxItemListCtrl::OnDoubleClick(NMLISTVIEW& notice) {
    // The index is negative for a double click beside the items. GetKeyState() is negative while
    // the key is down, so Ctrl opens the item elsewhere.
    if (notice.iItem >= 0) owner->OpenItem(itemAt(notice.iItem), {.inPlace = GetKeyState(VK_CONTROL) >= 0});
}

void CKpxItemListCtrl::OnBeginDrag() {
    tip.Hide();
    owner->StartDrag(nullptr);
}

// ---- columns --------------------------------------------------------------------------------------------------------

namespace {
// The first five values of ListColumn must keep the order of these sort keys, since each is
// converted into the other by adding or subtracting KpxSortName.
constexpr int sortableColumns = 5; // their sort keys are consecutive, beginning with KpxSortName
}

void CKpxItemListCtrl::OnColumnClick(NMLISTVIEW& notice) {
    const int column = columns.GetColumnAt(notice.iSubItem), order = owner->GetSortOrder();
    if (column < 0 || column >= sortableColumns) return;
    // The name column has two keys. Coming from another column, a click sorts naturally; if
    // KpxSortName is in use, that key is kept. The sign is the direction: KpxSortSize leads to
    // KpxSortNatural, the next click to -KpxSortNatural and a third one back to KpxSortNatural.
    const int key = column == ColumnName && std::abs(order) != KpxSortName ? int(KpxSortNatural) : KpxSortName + column;
    owner->SetSortOrder(order == key ? -key : key);
    CListCtrl::EnsureVisible(0);
}

// The natural order is marked at the name as well. A key without a column, or one whose column is
// hidden, removes the mark through index -1.
void CKpxItemListCtrl::SetSortMark(int order) {
    const int key = std::abs(order) == KpxSortNatural ? int(KpxSortName) : std::abs(order);
    const int column = key - KpxSortName;
    header.SetSortColumn(column >= 0 && column < sortableColumns ? columns.GetIndex(column) : -1, order > 0);
}

void CKpxItemListCtrl::trackColumnMenu(POINT point) {
    const CMenu menu = CreatePopupMenu();
    for (int column = 0; column < ListColumnCount; ++column) {
        // The name is checked but grey, as it can't be hidden.
        const UINT state = (columns.IsShown(column) ? MF_CHECKED : 0u) | (column == ColumnName ? MF_GRAYED : 0u);
        // The commands begin with 1 because TrackPopupMenu() returns 0 if nothing is chosen;
        // subtracting 1 below turns that into -1.
        AppendMenu(menu, MF_STRING | state, UINT(column) + 1, ItemListColumns::GetCaption(column));
    }
    const int chosen =
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, point.x, point.y, *this) - 1;
    if (chosen < 0) return;
    if (columns.IsShown(chosen)) {
        columns.Hide(chosen);
    } else {
        columns.Show(chosen);
        // The rows got texts for the columns visible at that time only, so the new column would
        // stay empty without another request.
        askAnew();
    }
    SetSortMark(owner->GetSortOrder()); // the index of the sorted column may have changed
}

void CKpxItemListCtrl::SaveColumns(const std::string& section) {
    // The header shows the user's widths and order only in report mode. In other modes the values
    // captured or loaded last are saved.
    if (isReport()) columns.Capture();
    columns.Save(section);
}

void CKpxItemListCtrl::LoadColumns(const std::string& section) {
    columns.Load(section);
    SetSortMark(owner->GetSortOrder());
}

void CKpxItemListCtrl::ResetColumns() {
    columns.Reset();
    SetSortMark(owner->GetSortOrder());
}

// ---- the menu -------------------------------------------------------------------------------------------------------

void CKpxItemListCtrl::OnContextMenu(HWND, POINT point) {
    constexpr int besideCorner = 30;
    tip.Hide();
    // The header's rectangle and the point are both in screen coordinates here.
    if (IsWindowVisible(header) && GetWindowRect(header).contains(point)) return trackColumnMenu(point);
    // The keyboard sends -1, -1. The menu then opens at the middle of the first selected name, or
    // near the corner if nothing is selected.
    if (point.x == -1 && point.y == -1) {
        const int selected = GetNextItem(-1, LVNI_SELECTED);
        const RECT name = GetItemRect(selected, LVIR_LABEL);
        point = selected < 0 ? POINT{px(besideCorner), px(besideCorner)}
                             : POINT{(name.left + name.right) / 2, (name.top + name.bottom) / 2};
    } else {
        ScreenToClient(*this, &point);
    }
    // Both branches leave a point relative to the list, but the owner gets it relative to the
    // list's parent.
    MapWindowPoints(*this, GetParent(*this), &point, 1);
    owner->TrackItemMenu(point);
}

// ---- renaming -------------------------------------------------------------------------------------------------------

bool CKpxItemListCtrl::IsEditingLabel() const { return SendMessage(*this, LVM_GETEDITCONTROL); }

bool CKpxItemListCtrl::BeginRename(KpxItem item) {
    tip.Hide();
    const int index = find(item);
    if (index < 0 || !CanTakeAway(folder, {item})) return false;
    SyncFocus(item);
    // The list edits a label only while it has the focus.
    SetFocus(*this);
    // Remembered for OnEndLabelEdit(), which checks it against the focused item.
    renamed = item;
    // EditLabel() sends the notification for OnBeginLabelEdit() before it returns. The flag lets
    // that one pass instead of starting BeginRename() again.
    beginsRename = true;
    const HWND field = EditLabel(index);
    beginsRename = false;
    // Select only the name, so that typing keeps the extension.
    KpxItemInfo info;
    // In "f.jpg" only the first character is selected. A folder such as "b.folder" has no
    // extension to keep, so its whole name stays selected.
    if (field && KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::file)
        SendMessage(field, EM_SETSEL, 0, LPARAM(path::baseName(info.displayName).size()));
    return field;
}

// Started by a slow second click. Uses BeginRename() instead, like the command.
LRESULT CKpxItemListCtrl::OnBeginLabelEdit(NMLVDISPINFO& notice) {
    // False permits the editing. True below refuses the list's own attempt, because BeginRename()
    // has already dealt with it.
    if (beginsRename) return false;
    BeginRename(itemAt(notice.item.iItem));
    return true;
}

// Ignores the new name if another item has the focus now.
LRESULT CKpxItemListCtrl::OnEndLabelEdit(NMLVDISPINFO& notice) {
    // Cleared at once, so the item can't be used for a later edit. Without LVIF_TEXT there is no
    // new name, and returning false makes the list keep the old text.
    const KpxItem item = std::exchange(renamed, nullptr);
    return notice.item.mask & LVIF_TEXT && item && item == owner->GetFocusedItem() &&
           owner->RenameFocused(notice.item.pszText);
}

void CKpxItemListCtrl::SetCellLayout(std::unique_ptr<CellLayout> layout) { tip.SetCellLayout(std::move(layout)); }
