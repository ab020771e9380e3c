// The items of a browser as icons, as a list or with columns. The browser window owns the selection and the focus; the
// list shows them and tells it what the user does.
#pragma once

#include "photo_browser/browser/browser_view_owner.h"
#include "photo_browser/browser/cell_layout.h"
#include "platform/classes/list_ctrl.h"

enum class ItemListStyle { Icons = 0, Report = 1, SmallIcons = 2, List = 3 };

class CKpxItemListCtrl : public CListCtrl {
public:
    bool Attach(BrowserViewOwner* newOwner, KpxContext newContext);

    bool SetFolder(KpxFolder newFolder); // null: shows nothing
    void Clear();
    void Fill();
    void SetActive(bool on); // while it isn't, filling waits
    void SetListStyle(ItemListStyle style);

    void AddItem(KpxItem item);
    void RemoveItem(KpxItem item); // the item still answers
    void UpdateItem(KpxItem item);
    void RefreshAfterChange(); // the folder has told changes of its list
    bool EnsureVisible(KpxItem item);
    void SyncSelection();
    void SyncFocus(KpxItem item);

    void SetCellLayout(std::unique_ptr<CellLayout> layout); // of the picture tip
    void SetRowColouring(bool on);
    void SetSortMark(int order); // KpxSortKey, negative: downwards
    bool BeginRename(KpxItem item);
    bool IsEditingLabel() const;

    void SaveColumns(const std::string& section);
    void LoadColumns(const std::string& section);
    void ResetColumns();

private:
    BrowserViewOwner* owner = nullptr;
    KpxContext context = nullptr;
    KpxFolder folder = nullptr;
};
