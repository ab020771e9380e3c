// An opened node of a folder tree: a folder that lists only its sub-folders, and its opened child nodes. To be used on
// the owner's thread only.
#pragma once

#include "browser_core/folders/folder.h"
#include "browser_core/tree.h"

class TreeNode : public std::enable_shared_from_this<TreeNode> {
public:
    static std::shared_ptr<TreeNode> open(std::shared_ptr<Folder> folder, TreeNode* parent, KpxItem parentItem);
    static std::shared_ptr<TreeNode> find(KpxTreeItem handle);
    void close(); // with all descendants

    KpxTreeItem handle = nullptr;
    std::shared_ptr<Folder> folder;
    std::shared_ptr<Notify> advise; // set by the host; also receives the notifications of descendants without one
    void* userData = nullptr;

    std::shared_ptr<TreeNode> openItem(KpxItem item);
    std::shared_ptr<TreeNode> findOpen(KpxItem item) const;
    bool hasSubFolders() const;

private:
    static int32_t notified(void* node, KpxContext, int32_t code, uintptr_t first, uintptr_t second);
    void folderTold(int32_t code, uintptr_t second);
    void itemTold(KpxCode code, const KpxItemEvent& event);
    void tell(KpxCode code, const void* what) const; // notifies the nearest ancestor that has a notify object

    TreeNode* parent = nullptr;
    KpxItem parentItem = nullptr; // the item of the parent's folder for which this node was opened
    std::vector<std::shared_ptr<TreeNode>> children;
    std::shared_ptr<Notify> folderNotify;
    bool closed = false;
};
