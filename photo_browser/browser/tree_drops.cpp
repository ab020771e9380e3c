// Drags folders of the tree, and accepts files dropped on them.
#include "photo_browser/browser/kpx_tree_ctrl.h"
#include "photo_browser/files/drag_files.h"

// Finds the folder under the pointer and highlights its row. HitTest stores the tree item's handle
// in the row of the Place, and SetHighlight turns it back into a handle, so the two conversions
// must stay in step.
class CKpxTreeCtrl::DropTarget : public CDropTargetBase {
public:
    explicit DropTarget(CKpxTreeCtrl& tree)
        : CDropTargetBase(*tree.context)
        , tree(tree) {}

private:
    Place HitTest(POINT client) override {
        TVHITTESTINFO hit{client};
        const HTREEITEM item = tree.CTreeCtrl::HitTest(hit);
        // Beside the items there is no folder to drop on, which an empty Place expresses.
        if (!item) return {};
        const auto [folder, child] = tree.branches.GetPlace(item);
        return {folder, child, uintptr_t(item)};
    }
    void SetHighlight(const Place& place) override {
        const auto item = reinterpret_cast<HTREEITEM>(place.row);
        // Changes the highlight only if it moves to another item, so that a pointer resting on a
        // row doesn't make the tree redraw it.
        if (item != tree.GetNextItem(nullptr, TVGN_DROPHILITE)) tree.SelectDropTarget(item);
    }

    CKpxTreeCtrl& tree;
};

bool CKpxTreeCtrl::takeDrops() {
    // The target is created at the first call and reused later; only the registration is repeated.
    if (!dropTarget) dropTarget = Holder<CDropTargetBase>::take(new DropTarget(*this));
    return dropTarget->Register(*this);
}

void CKpxTreeCtrl::OnBeginDrag(NMTREEVIEW& notice) {
    returnKeys();
    const auto [folder, item] = branches.GetPlace(notice.itemNew.hItem);
    // A row that stands for no item of a folder can't be dragged.
    if (item) DragItems(folder, {item}, nullptr);
}
