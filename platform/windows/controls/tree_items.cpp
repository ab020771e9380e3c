#include "platform/windows/controls/tree_items.h"

#include <algorithm>

#include "platform/base/text.h"

TreeNode* TreeItems::find(HTREEITEM item) { return item == TVI_ROOT ? &root : table.find(item).get(); }

void TreeItems::link(TreeNode& node, TreeNode& parent, TreeNode* before) {
    node.parent = &parent;
    node.next = before;
    node.previous = before ? before->previous : parent.last;
    (node.previous ? node.previous->next : parent.first) = &node;
    (before ? before->previous : parent.last) = &node;
}

TreeNode* TreeItems::insert(TreeNode& parent, HTREEITEM after, TVITEM item) {
    auto node = std::make_shared<TreeNode>();
    node->item = std::move(item);
    node->level = parent.level + 1;
    node->item.hItem = node->handle = table.add(node);
    TreeNode *before = nullptr, *neighbour = find(after);
    if (after == TVI_FIRST) before = parent.first;
    if (after == TVI_SORT)
        for (before = parent.first; before && compareLocale(before->item.pszText, node->item.pszText) <= 0;)
            before = before->next;
    if (neighbour && neighbour->parent == &parent) before = neighbour->next;
    link(*node, parent, before);
    ++number;
    rowsChanged();
    return node.get();
}

void TreeItems::unlink(TreeNode& node) {
    (node.previous ? node.previous->next : node.parent->first) = node.next;
    (node.next ? node.next->previous : node.parent->last) = node.previous;
    node.next = node.previous = nullptr;
    rowsChanged();
}

std::vector<TreeNode*> TreeItems::withDescendants(TreeNode& node) {
    std::vector<TreeNode*> all{&node};
    for (size_t i = 0; i < all.size(); ++i)
        for (TreeNode* child = all[i]->last; child; child = child->previous)
            all.push_back(child);
    std::reverse(all.begin(), all.end());
    return all;
}

void TreeItems::sort(TreeNode& parent, const Order& order, bool recursive) {
    std::vector<TreeNode*> children;
    for (TreeNode* child = parent.first; child; child = child->next)
        children.push_back(child);
    std::stable_sort(children.begin(), children.end(),
                     [&](const TreeNode* a, const TreeNode* b) { return order(*a, *b); });
    parent.first = parent.last = nullptr;
    for (TreeNode* child : children)
        link(*child, parent, nullptr);
    for (TreeNode* child : children)
        if (recursive) sort(*child, order, true);
    rowsChanged();
}

const std::vector<TreeNode*>& TreeItems::rows() {
    if (rowsRight) return shown;
    rowsRight = true;
    shown.clear();
    for (TreeNode* node = root.first; node;) {
        node->row = int(shown.size());
        shown.push_back(node);
        if (node->open() && node->first) {
            node = node->first;
            continue;
        }
        while (node && !node->next)
            node = node->parent;
        if (node) node = node->next;
    }
    return shown;
}

bool TreeItems::hasRow(const TreeNode& node) {
    const auto& all = rows();
    return node.row >= 0 && size_t(node.row) < all.size() && all[size_t(node.row)] == &node;
}
