// Accepts files dropped on the thumbnails, into the current folder or a subfolder. The view's own items can also be
// dropped between others to arrange them.
#include <algorithm>
#include <cstdlib>

#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/kpx_prv_list_ctrl.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"

class CKpxPrvListCtrl::DropTarget : public CDropTargetBase {
public:
    explicit DropTarget(CKpxPrvListCtrl& view)
        : CDropTargetBase(view.owner->GetContext())
        , view(view) {}

    HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override {
        HRESULT result = S_OK;
        view.owner->SelectWhatComes([&] { result = CDropTargetBase::Drop(data, keys, point, effect); });
        if (std::exchange(isOrderLost, false)) AppMessageBoxId(view, KPX5Res_ids::OrderNotStored);
        return result;
    }

private:
    Place HitTest(POINT client) override {
        const ThumbnailCell* cell = view.cellAt(client);
        return {view.folder, cell && isFolder(cell->item) ? cell->item : nullptr};
    }

    bool isFolder(KpxItem item) const {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(view.folder, item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::folder;
    }

    // Moves the focus frame to the folder that would receive the files.
    void SetHighlight(const Place& place) override {
        const KpxItem wanted = place.item ? place.item : focusBefore;
        if (wanted != view.owner->GetFocusedItem()) view.owner->SetFocusItem(wanted, ReportSelection | MoveFocus);
    }
    void OnDragEnter() override {
        focusBefore = view.owner->GetFocusedItem();
        view.owner->LockFocusReport(true);
    }
    void OnDragLeave() override {
        view.owner->LockFocusReport(false);
        focusBefore = after = nullptr;
    }

    // ---- arranging items by hand

    bool MarkGap(const POINT* client) override {
        const bool isArranged = std::abs(view.owner->GetSortOrder()) == KpxSortUser;
        RECT line;
        const bool found = client && isArranged && findGap(*client, line);
        view.showGap(line);
        return found;
    }

    bool findGap(POINT point, RECT& line) {
        const int border = view.grid.border(), width = px(2);
        for (const auto* node = view.cells.GetFirst(); node; node = view.cells.GetNext(node)) {
            const RECT& cell = node->item.place;
            const RECT around = grown(cell, border);
            if (!around.contains(point) || isFolder(node->item.item)) continue;
            const bool isBehind = point.x >= (cell.left + cell.right) / 2;
            const LONG x = isBehind ? cell.right + border : cell.left - border;
            after = isBehind ? node->item.item : KpxFolderGetPrevItem(view.folder, node->item.item);
            if (!isBehind && node->item.item == KpxFolderGetNextItem(view.folder, nullptr)) after = nullptr;
            const LONG left = std::max<LONG>(x - width / 2, 0);
            line = {left, cell.top, left + width, cell.bottom};
            return true;
        }
        return false;
    }

    bool DropIntoGap() override {
        while (after && view.owner->IsSelected(after)) // selected items move, too
            after = after == KpxFolderGetNextItem(view.folder, nullptr) ? nullptr
                                                                        : KpxFolderGetPrevItem(view.folder, after);
        std::vector<KpxItem> items = view.owner->GetSelection();
        if (items.empty()) return false;
        std::ranges::reverse(items); // each item is inserted directly behind `after`, so the last one comes first
        if (!KpxFolderSortMoveItemsAfter(view.folder, items.data(), int(items.size()), after))
            isOrderLost = std::exchange(toldFor, view.folder) != view.folder;
        return true;
    }

    CKpxPrvListCtrl& view;
    KpxItem focusBefore = nullptr, after = nullptr; // handles; may belong to removed items
    bool isOrderLost = false;                       // to be told after the drop
    KpxFolder toldFor = nullptr;                    // the last folder for which the user was told so
};

void CKpxPrvListCtrl::takeDrops() {
    if (!dropTarget) dropTarget = Holder<CDropTargetBase>::take(new DropTarget(*this));
    dropTarget->Register(*this);
}

void CKpxPrvListCtrl::OnDestroy() {
    if (dropTarget) dropTarget->Revoke();
    Default();
}

void CKpxPrvListCtrl::showGap(const RECT& line) {
    if (line == gap) return;
    InvalidateRect(*this, &gap);
    gap = line;
    InvalidateRect(*this, &gap);
}
