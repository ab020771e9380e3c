// The items of a tree view, independent of any window: their hierarchy, and which of them are displayed as rows.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/base/handle_table.h"
#include "platform/windows/controls/tree_view.h"

struct TreeNode {
    HTREEITEM handle = nullptr;
    TreeNode *parent = nullptr, *first = nullptr, *last = nullptr, *next = nullptr, *previous = nullptr;
    TVITEM item; // text, images, state, number of children and lParam
    int level = -1;
    int row = -1; // valid after a call of rows(); -1: not displayed

    bool open() const { return item.state & TVIS_EXPANDED; }
};

class TreeItems {
public:
    TreeNode* find(HTREEITEM item); // TVI_ROOT gives the invisible root
    TreeNode* insert(TreeNode& parent, HTREEITEM after, TVITEM item);
    // Removes the node with its descendants from the tree; their handles stay valid until free().
    void unlink(TreeNode& node);
    void free(TreeNode& node) { table.remove(node.handle), --number; }
    static std::vector<TreeNode*> withDescendants(TreeNode& node); // children before their parent

    using Order = std::function<bool(const TreeNode&, const TreeNode&)>;
    void sort(TreeNode& parent, const Order& order, bool recursive);

    const std::vector<TreeNode*>& rows(); // all displayed items from top to bottom
    void rowsChanged() { rowsRight = false; }
    bool hasRow(const TreeNode& node);
    int count() const { return number; }

    TreeNode root;

private:
    void link(TreeNode& node, TreeNode& parent, TreeNode* before); // before null: at the end
    HandleTable<HTREEITEM, TreeNode> table;
    std::vector<TreeNode*> shown;
    bool rowsRight = true;
    int number = 0;
};
