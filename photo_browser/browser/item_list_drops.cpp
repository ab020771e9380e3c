// Accepts files dropped on the item list, into the current folder or a subfolder.
#include "photo_browser/browser/kpx_item_list_ctrl.h"

// Lets the base class handle the drop and tells it the place under the pointer: a subfolder, or
// the list's own folder. The subfolder is highlighted during the drag.
class CKpxItemListCtrl::DropTarget : public CDropTargetBase {
public:
    explicit DropTarget(CKpxItemListCtrl& list)
        : CDropTargetBase(list.owner->GetContext())
        , list(list) {}

    HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override {
        HRESULT result = S_OK;
        // The result leaves the callback through the captured variable.
        list.owner->SelectWhatComes([&] { result = CDropTargetBase::Drop(data, keys, point, effect); });
        return result;
    }

private:
    Place HitTest(POINT client) override {
        LVHITTESTINFO hit{client};
        const int index = list.HitTest(hit);
        const KpxItem item = index >= 0 ? list.itemAt(index) : nullptr;
        KpxItemInfo info;
        // Over a file or beside the items, the place has a null item, which stands for the current
        // folder.
        const bool isFolder =
            item && KpxFolderGetItemInfo(list.folder, item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::folder;
        return {list.folder, isFolder ? item : nullptr};
    }

    void SetHighlight(const Place& place) override {
        if (place.item == marked) return;
        // The old mark must go before `marked` changes, because mark() works on that field.
        mark(false);
        marked = place.item;
        mark(true);
    }
    void mark(bool on) const {
        const int index = list.find(marked); // -1 if the item was removed meanwhile
        if (index >= 0) list.SetItemState(index, on ? UINT(LVIS_DROPHILITED) : 0, LVIS_DROPHILITED);
    }

    void OnDragEnter() override {
        list.tip.Hide();
        // Paired with the unlocking in OnDragLeave().
        list.owner->LockFocusReport(true);
    }
    void OnDragLeave() override { list.owner->LockFocusReport(false); }

    CKpxItemListCtrl& list;
    KpxItem marked = nullptr;
};

bool CKpxItemListCtrl::takeDrops() {
    // Created at the first call and then reused, while the registration is repeated with each
    // call.
    if (!dropTarget) dropTarget = Holder<CDropTargetBase>::take(new DropTarget(*this));
    return dropTarget->Register(*this);
}
