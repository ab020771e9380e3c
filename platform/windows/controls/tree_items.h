// The items of a tree view, without any window: how they hang together, and which of them have a row.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/base/handle_table.h"
#include "platform/windows/controls/tree_view.h"

struct TreeNode {
    HTREEITEM handle = nullptr;
    TreeNode *parent = nullptr, *first = nullptr, *last = nullptr, *next = nullptr, *previous = nullptr;
    TVITEM item; // text, images, state, children and lParam
    int level = -1;
    int row = -1; // right after rows(), for those that have one

    bool open() const { return item.state & TVIS_EXPANDED; }
};

class TreeItems {
public:
    TreeNode* find(HTREEITEM item); // TVI_ROOT: the invisible one above all
    TreeNode* insert(TreeNode& parent, HTREEITEM after, TVITEM item);
    void unlink(TreeNode& node); // with all below it, which stay reachable by their handles until free()
    void free(TreeNode& node) { table.remove(node.handle), --number; }
    static std::vector<TreeNode*> withDescendants(TreeNode& node); // children before their parent

    using Order = std::function<bool(const TreeNode&, const TreeNode&)>;
    void sort(TreeNode& parent, const Order& order, bool recursive);

    const std::vector<TreeNode*>& rows(); // from top to bottom, as far as branches are open
    void rowsChanged() { rowsRight = false; }
    bool hasRow(const TreeNode& node);
    int count() const { return number; }

    TreeNode root;

private:
    void link(TreeNode& node, TreeNode& parent, TreeNode* before); // null: behind the last
    HandleTable<HTREEITEM, TreeNode> table;
    std::vector<TreeNode*> shown;
    bool rowsRight = true;
    int number = 0;
};
