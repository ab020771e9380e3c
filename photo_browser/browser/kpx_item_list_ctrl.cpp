#include "photo_browser/browser/kpx_item_list_ctrl.h"

bool CKpxItemListCtrl::Attach(BrowserViewOwner* newOwner, KpxContext newContext) {
    owner = newOwner;
    context = newContext;
    return true;
}
bool CKpxItemListCtrl::SetFolder(KpxFolder newFolder) {
    folder = newFolder;
    return folder;
}
void CKpxItemListCtrl::Clear() { folder = nullptr; }
void CKpxItemListCtrl::Fill() {}
void CKpxItemListCtrl::SetActive(bool) {}
void CKpxItemListCtrl::SetListStyle(ItemListStyle) {}
void CKpxItemListCtrl::AddItem(KpxItem) {}
void CKpxItemListCtrl::RemoveItem(KpxItem) {}
void CKpxItemListCtrl::UpdateItem(KpxItem) {}
void CKpxItemListCtrl::RefreshAfterChange() {}
bool CKpxItemListCtrl::EnsureVisible(KpxItem) { return false; }
void CKpxItemListCtrl::SyncSelection() {}
void CKpxItemListCtrl::SyncFocus(KpxItem) {}
void CKpxItemListCtrl::SetCellLayout(std::unique_ptr<CellLayout>) {}
void CKpxItemListCtrl::SetRowColouring(bool) {}
void CKpxItemListCtrl::SetSortMark(int) {}
bool CKpxItemListCtrl::BeginRename(KpxItem) { return false; }
bool CKpxItemListCtrl::IsEditingLabel() const { return false; }
void CKpxItemListCtrl::SaveColumns(const std::string&) {}
void CKpxItemListCtrl::LoadColumns(const std::string&) {}
void CKpxItemListCtrl::ResetColumns() {}
