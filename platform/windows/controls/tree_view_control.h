// The window of a tree view.
#pragma once

#include "platform/windows/controls/item_view.h"
#include "platform/windows/controls/tool_tip.h"
#include "platform/windows/controls/tree_items.h"

class TreeView : public ItemView {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // ---- tree_view.cpp: items ----
    LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT viewMessage(UINT message, WPARAM wParam, LPARAM lParam);
    HTREEITEM insert(const TVINSERTSTRUCT& given);
    bool write(const TVITEM& given);
    bool read(TVITEM& out);
    void remove(TreeNode& top);
    void removeBelow(TreeNode& top, bool withTop);
    HTREEITEM neighbour(UINT which, TreeNode* node);
    void sortChildren(const TVSORTCB* order, HTREEITEM parent, bool recursive);
    // The displayed text and images; requested from the parent if it keeps them.
    TVITEM ask(TreeNode& node, UINT mask);
    bool hasChildren(TreeNode& node);
    LRESULT tell(int code, const TreeNode* old, const TreeNode* node, UINT action = 0, POINT place = {}) const;
    void itemsChanged();

    // ---- tree_view_state.cpp: selection and open branches ----
    bool expand(HTREEITEM item, UINT action);
    bool select(HTREEITEM item, UINT cause);
    void setDropTarget(HTREEITEM item);
    void show(HTREEITEM item); // opens all branches above the item
    bool showAcross(TreeNode& node);
    TreeNode* chosen() { return items.find(selected); }
    HWND editLabel(HTREEITEM item);
    std::optional<RECT> editorPlace() override;

    // ---- tree_view_input.cpp ----
    void pressed(POINT point, unsigned keys, bool twice) override;
    void released(POINT point, unsigned keys) override;
    void moved(POINT point, unsigned keys) override;
    void left() override { tip.over(window, 0, {}); }
    void rightPressed(POINT point) override;
    bool rightClicked(POINT point) override;
    void dragStarts(int button, POINT place) override;
    void focusChanged(bool got) override;
    bool keyDown(int key) override;
    bool character(char32_t character) override;
    TreeNode* hitTest(TVHITTESTINFO& info);
    void tipText(NMTTDISPINFO& question);

    // ---- tree_view_paint.cpp: places and painting ----
    void arrange() override;
    void keepTop();
    void keepChosen(int oldPage);
    void noteTop();
    int widthInSight();
    void paint(HDC dc, const RECT& area) override;
    struct Parts {
        RECT row, button, icon, label;
    };
    Parts partsOf(TreeNode& node); // only for displayed items
    int iconLeft(int level) const;
    int rowHeight() const;
    void repaintRow(HTREEITEM item);
    void paintItem(HDC dc, TreeNode& node, LRESULT answers);
    void paintBranch(HDC dc, TreeNode& node, const Parts& parts);
    Style::Selection selectionOf(const TreeNode& node) const;

    TreeItems items;
    HTREEITEM selected = nullptr, dropTarget = nullptr;
    HTREEITEM pressedItem = nullptr;
    bool pressedToDrag = false;
    HTREEITEM edited = nullptr; // the item whose name is in `editor`
    HIMAGELIST images = nullptr;
    struct TopRow {
        HTREEITEM item = nullptr;
        int row = 0;
    } top;          // the topmost row when the tree was painted last
    int indent = 0; // 0: the default
    int widest = 0; // the widest row that was displayed since a branch was closed
};
