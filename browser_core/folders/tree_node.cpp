#include "browser_core/folders/tree_node.h"

#include <algorithm>

#include "platform/base/handle_table.h"

namespace {
HandleTable<KpxTreeItem, TreeNode>& table() {
    static HandleTable<KpxTreeItem, TreeNode> nodes;
    return nodes;
}
} // namespace

std::shared_ptr<TreeNode> TreeNode::find(KpxTreeItem handle) { return table().find(handle); }

std::shared_ptr<TreeNode> TreeNode::open(std::shared_ptr<Folder> folder, TreeNode* parent, KpxItem parentItem) {
    auto node = std::make_shared<TreeNode>();
    node->folder = std::move(folder);
    node->parent = parent;
    node->parentItem = parentItem;
    node->handle = table().add(node);
    node->folderNotify = Notify::internal(node->folder->context(), notified, node.get());

    ItemFilter onlyFolders;
    onlyFolders.classMask = KpxVirtualFolders | KpxFolders;
    node->folder->setFilter(std::move(onlyFolders));
    node->folder->setSortKeys({KpxSortShell});
    node->folder->isAlwaysSorted = true;
    node->folder->advise = node->folderNotify;
    node->folder->setScanning(KpxScanRescan);
    return node;
}

void TreeNode::close() {
    if (std::exchange(closed, true)) return;
    const auto self = shared_from_this();
    for (const auto& child : std::exchange(children, {}))
        child->close();
    if (parent) std::erase(parent->children, self);
    parent = nullptr;
    advise.reset();
    folderNotify->close();
    folder->close(false);
    table().remove(handle);
}

std::shared_ptr<TreeNode> TreeNode::findOpen(KpxItem item) const {
    const auto found = std::ranges::find(children, item, &TreeNode::parentItem);
    return found == children.end() ? nullptr : *found;
}

std::shared_ptr<TreeNode> TreeNode::openItem(KpxItem item) {
    if (const auto opened = findOpen(item)) return opened;
    const auto opened = folder->openItem(folder->item(item), false);
    if (!opened) return nullptr;
    children.push_back(open(opened, this, item));
    return children.back();
}

bool TreeNode::hasSubFolders() const { return !parent || !children.empty() || folder->next(nullptr, 1); }

int32_t TreeNode::notified(void* node, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
    const auto self = static_cast<TreeNode*>(node)->shared_from_this(); // the callback may close the node
    self->folderTold(code, second);
    return 0;
}

void TreeNode::folderTold(int32_t code, uintptr_t second) {
    const auto* const event = reinterpret_cast<const KpxItemEvent*>(second); // valid only for the first three codes
    switch (code) {
    case KpxItemAdded: return itemTold(KpxTreeItemAdded, *event);
    case KpxItemRemoved: return itemTold(KpxTreeItemRemoved, *event);
    case KpxItemChanged: return itemTold(KpxTreeItemChanged, *event);
    case KpxFolderReordered: return tell(KpxTreeReordered, handle);
    case KpxFolderChanged:
    case KpxFolderRescanned: {
        if (!parent) return;
        const KpxTreeEvent about{parent->handle, parentItem, handle};
        return parent->tell(KpxTreeItemChanged, &about);
    }
    default: return;
    }
}

void TreeNode::itemTold(KpxCode code, const KpxItemEvent& event) {
    const auto opened = findOpen(event.item);
    const uint32_t flags = code == KpxTreeItemChanged ? 0 : event.flags;
    const KpxTreeEvent about{handle, event.item, opened ? opened->handle : nullptr, flags};
    tell(code, &about);
    if (code == KpxTreeItemRemoved && opened) opened->close();
}

void TreeNode::tell(KpxCode code, const void* what) const {
    for (const TreeNode* node = this; node; node = node->parent)
        if (const auto receiver = node->advise) {
            receiver->deliver(code, what);
            return;
        }
}
