/*
 * Keeps a tree control in step with folders of the browser core. `opened` leads from a tree item
 * to its open branch, while the user data of branches and folder items leads back to tree items.
 * Create() must come before SetRoot(), which registers `notify` on the root. read() then lets the
 * core deliver its events, and notified() turns these into inserted, deleted, changed or sorted
 * tree items; apart from the root, items are inserted only in added(). The owner of the control
 * has to report deleted items to OnItemDeleted(), which closes their branches.
 */
#include "photo_browser/browser/folder_branches.h"
#include "photo_browser/browser/item_ranks.h"

#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/volumes.h"

namespace {
// No other code uses the folders of the tree, so the user data of their items can store the tree items.
HTREEITEM shownAt(KpxFolder folder, KpxItem item) {
    return static_cast<HTREEITEM>(KpxFolderGetItemUserData(folder, item));
}

bool describe(TVITEM& out, KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipSelectedIcon | KpxSkipFourthIcon)) return false;
    // Adds to the mask instead of setting it, so that the TVIF_PARAM of added() is kept.
    out.mask |= TVIF_TEXT | TVIF_CHILDREN;
    out.pszText = info.displayName;
    out.cChildren = info.hasSubFolders;
    // A negative index means that there is no icon. Its mask bit then stays off, and the control
    // ignores the number.
    if (info.icon >= 0) out.mask |= TVIF_IMAGE;
    if (info.openIcon >= 0) out.mask |= TVIF_SELECTEDIMAGE;
    out.iImage = info.icon;
    out.iSelectedImage = info.openIcon;
    return true;
}

bool isSilent(const KpxTreeEvent& event) {
    KpxItemInfo info;
    return KpxFolderGetItemInfo(KpxTreeGetAssociatedFolder(event.treeItem), event.item, &info, KpxSkipIcons) &&
           (isOutOfReach(info.path) || isOutOfReach(info.targetPath));
}
} // namespace

bool FolderBranches::Create(KpxContext context) {
    // The callback gets `this`, so the object must stay at its address until Close().
    notify = KpxNotifyCreateFromCallback(context, notified, this);
    return notify;
}

void FolderBranches::Close() {
    // The map is emptied before the branches are closed, so no lookup can find a closed branch,
    // and the destructor may call Close() again.
    for (const auto& [item, branch] : std::exchange(opened, {}))
        KpxTreeClose(branch);
    KpxNotifyClose(std::exchange(notify, nullptr));
}

KpxTreeItem FolderBranches::branchOf(HTREEITEM item) const {
    const auto found = opened.find(item);
    return found == opened.end() ? nullptr : found->second;
}

FolderBranches::Place FolderBranches::GetPlace(HTREEITEM item) const {
    if (!item) return {};
    const HTREEITEM parent = tree.GetParentItem(item);
    // A subfolder is an item in the branch of its parent. The root has no parent, so its own
    // branch is taken; its item data was never set and is null, which stands for the folder
    // itself.
    return {KpxTreeGetAssociatedFolder(branchOf(parent ? parent : item)), KpxItem(tree.GetItemData(item))};
}

// ---- reading folders -----------------------------------------------------------------------------------------------

bool FolderBranches::SetRoot(KpxTreeItem root) {
    tree.DeleteAllItems();
    if (!root) return false;
    TVINSERTSTRUCT insert;
    if (!describe(insert.item, KpxTreeGetAssociatedFolder(root), nullptr)) {
        KpxTreeClose(root);
        return false;
    }
    insert.item.cChildren = 1;
    // Must come before read(), where the events for the first subfolders are delivered.
    KpxTreeItemAdvise(root, notify);
    return read(tree.InsertItem(insert), root);
}

bool FolderBranches::Open(HTREEITEM item) {
    if (branchOf(item)) return true;
    const KpxTreeItem branch = KpxTreeOpenItem(branchOf(tree.GetParentItem(item)), KpxItem(tree.GetItemData(item)));
    return branch && read(item, branch);
}

bool FolderBranches::read(HTREEITEM item, KpxTreeItem branch) {
    // Both links have to exist before events are delivered: added() finds the parent item through
    // the user data, and OnItemDeleted() finds the branch to close through the map.
    opened[item] = branch;
    KpxTreeItemSetUserData(branch, item);
    const CWaitCursor wait;
    // Within a notification, events aren't delivered, so the folder must be read directly.
    if (KpxCheckForEvents(0)) KpxFolderRescan(KpxTreeGetAssociatedFolder(branch));
    return branchOf(item); // false if a delivered event has removed the item
}

HTREEITEM FolderBranches::Find(const ItemIdList& place) {
    HTREEITEM item = tree.GetRootItem();
    const auto below = KpxFolderOffsetPILDAsFolderChild(GetPlace(item).folder, &place);
    if (!below) return nullptr;
    // Goes down one level per element. With the root /a, the place /a/b/c has the elements b and
    // c: the root is opened to find b, then b to find c, which stays unopened. The place of the
    // root has no elements, so the root itself is returned.
    for (const ItemId& element : below->elements()) {
        if (!Open(item)) return nullptr;
        const KpxFolder folder = KpxTreeGetAssociatedFolder(branchOf(item));
        const ItemIdList id(element);
        KpxItem child = KpxFolderFindItem(folder, &id);
        // The folder may have been created just now.
        if (!child && KpxFolderRescan(folder)) child = KpxFolderFindItem(folder, &id);
        item = shownAt(folder, child);
        if (!item) return nullptr;
    }
    return item;
}

void FolderBranches::OnItemDeleted(HTREEITEM item) {
    if (const auto gone = opened.extract(item)) KpxTreeClose(gone.mapped());
}

bool FolderBranches::HoldsSelection(HTREEITEM item) const {
    // Walks up from the selected item, which takes as many steps as the tree is deep, however many
    // descendants `item` has.
    HTREEITEM each = tree.GetSelectedItem();
    while (each && each != item)
        each = tree.GetParentItem(each);
    return each;
}

// ---- following changes ---------------------------------------------------------------------------------------------

int32_t FolderBranches::notified(void* self, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
    auto& branches = *static_cast<FolderBranches*>(self);
    const auto* event = reinterpret_cast<const KpxTreeEvent*>(second); // valid for the first three codes
    switch (code) {
    case KpxTreeItemAdded: branches.added(*event); break;
    case KpxTreeItemRemoved: branches.removed(*event); break;
    case KpxTreeItemChanged: branches.changed(*event); break;
    // Here `second` is the branch itself, so `event` must not be read.
    case KpxTreeReordered: branches.reordered(KpxTreeItem(second)); break;
    }
    return 0;
}

void FolderBranches::added(const KpxTreeEvent& event) {
    const KpxFolder folder = KpxTreeGetAssociatedFolder(event.treeItem);
    TVINSERTSTRUCT insert{static_cast<HTREEITEM>(KpxTreeItemGetUserData(event.treeItem)), TVI_FIRST, {TVIF_PARAM}};
    if (!insert.hParent || !describe(insert.item, folder, event.item)) return;
    // Without a previous item the new one becomes the first. If the previous one isn't in the
    // tree, the new one goes to the end.
    if (const KpxItem before = KpxFolderGetPrevItem(folder, event.item)) {
        const HTREEITEM neighbour = shownAt(folder, before);
        insert.hInsertAfter = neighbour ? neighbour : TVI_LAST;
    }
    // GetPlace() and Open() need the way from the tree item to the folder item, shownAt() the way
    // back. Both are set before onRenamed is called, so that it can use them.
    insert.item.lParam = LPARAM(event.item);
    const HTREEITEM item = tree.InsertItem(insert);
    KpxFolderSetItemUserData(folder, event.item, item);
    if (event.flags & KpxRenamed && onRenamed) onRenamed(item);
}

void FolderBranches::removed(const KpxTreeEvent& event) {
    const HTREEITEM item = shownAt(KpxTreeGetAssociatedFolder(event.treeItem), event.item);
    if (!item) return;
    // Selects the parent, since the control would otherwise select a neighbour. If the folder's disk doesn't respond,
    // selects nothing, so that the browser stays there.
    if (HoldsSelection(item)) tree.SelectItem(isSilent(event) ? nullptr : tree.GetParentItem(item));
    tree.DeleteItem(item);
}

void FolderBranches::changed(const KpxTreeEvent& event) {
    const KpxFolder folder = KpxTreeGetAssociatedFolder(event.treeItem);
    TVITEM item{0, shownAt(folder, event.item)};
    if (!item.hItem || !describe(item, folder, event.item)) return;
    // If the folder is open, its branch is asked for subfolders, and this answer replaces that of
    // describe().
    if (event.opened) item.cChildren = KpxTreeHasSubFolders(event.opened);
    tree.SetItem(item);
}

void FolderBranches::reordered(KpxTreeItem branch) {
    const KpxFolder folder = KpxTreeGetAssociatedFolder(branch);
    // The control gets only a pointer to the ranks, so they must live until SortChildren()
    // returns.
    const ItemRanks ranks(folder);
    tree.SortChildren({static_cast<HTREEITEM>(KpxTreeItemGetUserData(branch)), ItemRanks::Compare, LPARAM(&ranks)});
}
