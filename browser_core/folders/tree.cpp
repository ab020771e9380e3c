#include "browser_core/tree.h"

#include "browser_core/folders/tree_node.h"
#include "platform/base/exported.h"

namespace {
KpxTreeItem rootOn(KpxFolder folder) {
    const auto opened = Folder::find(folder);
    return opened ? TreeNode::open(opened, nullptr, nullptr)->handle : nullptr;
}

KpxTreeItem handleOf(const std::shared_ptr<TreeNode>& node) { return node ? node->handle : nullptr; }
} // namespace

KpxTreeItem KpxTreeCreateFromRoot(KpxContext context) {
    return exported([&] { return rootOn(KpxFolderOpenRoot(context)); });
}

KpxTreeItem KpxTreeCreateFromPIDL(KpxContext context, const ItemIdList* place) {
    return exported([&] { return rootOn(KpxFolderOpenFromPIDL(context, place)); });
}

KpxTreeItem KpxTreeCreateFromPath(KpxContext context, const char* path) {
    return exported([&] { return rootOn(KpxFolderOpenFromPath(context, path)); });
}

void KpxTreeClose(KpxTreeItem treeItem) {
    exported([&] {
        if (const auto closed = TreeNode::find(treeItem)) closed->close();
    });
}

KpxTreeItem KpxTreeOpenItem(KpxTreeItem treeItem, KpxItem item) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node ? handleOf(node->openItem(item)) : nullptr;
    });
}

KpxTreeItem KpxTreeFindOpenItem(KpxTreeItem treeItem, KpxItem item) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node ? handleOf(node->findOpen(item)) : nullptr;
    });
}

KpxFolder KpxTreeGetAssociatedFolder(KpxTreeItem treeItem) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node ? node->folder->handle : nullptr;
    });
}

int KpxTreeHasSubFolders(KpxTreeItem treeItem) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node && node->hasSubFolders();
    });
}

KpxNotify KpxTreeItemAdvise(KpxTreeItem treeItem, KpxNotify notify) {
    return exported([&]() -> KpxNotify {
        const auto node = TreeNode::find(treeItem);
        if (!node) return nullptr;
        const auto previous = std::exchange(node->advise, Notify::find(notify));
        return previous ? previous->handle() : nullptr;
    });
}

void* KpxTreeItemSetUserData(KpxTreeItem treeItem, void* data) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node ? std::exchange(node->userData, data) : nullptr;
    });
}

void* KpxTreeItemGetUserData(KpxTreeItem treeItem) {
    return exported([&] {
        const auto node = TreeNode::find(treeItem);
        return node ? node->userData : nullptr;
    });
}
