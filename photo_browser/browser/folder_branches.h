// Fills a tree control with folders. The subfolders of an item are read when it is expanded for the first time; from
// then on, changes on the disk are followed.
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
    void Close(); // the tree control may already be destroyed

    // Replaces all items. Takes ownership of `root`; null just removes the items. Returns false if there is nothing to
    // show.
    bool SetRoot(KpxTreeItem root);
    bool Open(HTREEITEM item); // reads the subfolders if that wasn't done before
    // Opens the parents if necessary; returns null if the folder isn't in this tree.
    HTREEITEM Find(const ItemIdList& place);
    void OnItemDeleted(HTREEITEM item);        // to be called for each deleted item
    bool HoldsSelection(HTREEITEM item) const; // returns whether the item or one of its descendants is selected

    // Arguments for functions of the browser core. A null item stands for the folder itself.
    struct Place {
        KpxFolder folder = nullptr;
        KpxItem item = nullptr;
    };
    Place GetPlace(HTREEITEM item) const;

    std::function<void(HTREEITEM)> onRenamed; // called when a renamed folder was inserted again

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
