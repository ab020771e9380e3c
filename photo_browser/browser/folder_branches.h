// Keeps the items of a tree control in step with a tree of folders: children are read when their branch is opened
// first, and follow the disk from then on.
#pragma once

#include <functional>
#include <unordered_map>

#include "browser_core/tree.h"
#include "platform/classes/tree_ctrl.h"

class FolderBranches {
public:
    explicit FolderBranches(CTreeCtrl& tree)
        : tree(tree) {}
    ~FolderBranches() { Close(); }
    FolderBranches(const FolderBranches&) = delete;

    bool Create(KpxContext context);
    void Close(); // the tree may be gone by then

    // Replaces all items. The tree item is closed with its tree; null only clears. False: there is nothing to show.
    bool SetRoot(KpxTreeItem root);
    bool Open(HTREEITEM item);                 // reads its children, unless they are known
    HTREEITEM Find(const ItemIdList& place);   // opens what lies above it; null: not in this tree, or not shown
    void OnItemDeleted(HTREEITEM item);        // for each that goes
    bool HoldsSelection(HTREEITEM item) const; // it is selected, or what lies above the selected one

    // Functions of the browser core take both as they are: without an item they mean the folder itself.
    struct Place {
        KpxFolder folder = nullptr;
        KpxItem item = nullptr;
    };
    Place GetPlace(HTREEITEM item) const;

    std::function<void(HTREEITEM)> onRenamed; // a folder has come back under a new name

private:
    static int32_t notified(void* self, KpxContext, int32_t code, uintptr_t, uintptr_t second);
    void added(const KpxTreeEvent& event);
    void removed(const KpxTreeEvent& event);
    void changed(const KpxTreeEvent& event);
    void reordered(KpxTreeItem branch);

    KpxTreeItem branchOf(HTREEITEM item) const;
    bool read(HTREEITEM item, KpxTreeItem branch);

    CTreeCtrl& tree;
    KpxNotify notify = nullptr;
    std::unordered_map<HTREEITEM, KpxTreeItem> opened;
};
