// The selection and open branches of tree views, and the notifications of their changes.
#include <algorithm>

#include "platform/graphics/scale.h"
#include "platform/windows/controls/in_place_edit.h"
#include "platform/windows/controls/tree_view_control.h"

// Opens and closes branches, moves the selection and the drop mark, scrolls items into sight and
// runs the field for a new name. Opening, selecting and renaming ask the parent, and a nonzero
// answer stops them. select calls show, which opens closed parents through expand, while closing a
// branch around the selected item calls select, so the three can run inside one another. The
// parent may delete items during a notification, so handles are looked up again afterwards.
bool TreeView::expand(HTREEITEM item, UINT action) {
    TreeNode* node = items.find(item);
    if (!node || node == &items.root) return false;
    UINT way = action & TVE_TOGGLE;
    if (way == TVE_TOGGLE) way = node->open() ? TVE_COLLAPSE : TVE_EXPAND;
    // An item that is already as wanted succeeds without a notification. TVE_COLLAPSERESET goes on
    // even for a closed branch, as its children still have to be removed.
    if (node->open() == (way == TVE_EXPAND) && !(action & TVE_COLLAPSERESET)) return true;
    if (way == TVE_EXPAND && !hasChildren(*node)) return false;
    if (tell(TVN_ITEMEXPANDING, nullptr, node, way)) return false;
    if (!items.find(item)) return false;
    if (way == TVE_EXPAND) {
        // The parent may have added the children just now, during TVN_ITEMEXPANDING. If there are
        // still none, the item counts as opened once but stays closed, and the result is false.
        node->item.state |= TVIS_EXPANDEDONCE | (node->first ? UINT(TVIS_EXPANDED) : 0);
    } else {
        // If the selected item is inside of a branch that closes, the branch itself is selected.
        for (const TreeNode* each = chosen(); each; each = each->parent)
            if (each->parent == node) select(item, TVC_UNKNOWN);
        if (!items.find(item)) return false;
        node->item.state &= ~UINT(TVIS_EXPANDED);
        // The widest name may have been in the closed branch, so arrange has to measure anew.
        widest = 0;
        if (action & TVE_COLLAPSERESET) {
            node->item.state &= ~UINT(TVIS_EXPANDEDONCE);
            removeBelow(*node, false);
            if (!items.find(item)) return false;
        }
    }
    itemsChanged();
    tell(TVN_ITEMEXPANDED, nullptr, node, way);
    return way == TVE_COLLAPSE || (items.find(item) && node->open());
}

bool TreeView::select(HTREEITEM item, UINT cause) {
    TreeNode *node = item ? items.find(item) : nullptr, *old = chosen();
    if (item && (!node || node == &items.root)) return false;
    if (item == selected) {
        if (item) show(item);
        return true;
    }
    if (tell(TVN_SELCHANGING, old, node, cause)) return false;
    if (item && !items.find(item)) return false;
    // Looked up again, since the parent may have deleted the old item or selected another while it
    // was asked.
    old = chosen();
    TVITEM before;
    if (old) {
        old->item.state &= ~UINT(TVIS_SELECTED);
        // A copy, because show may notify the parent, which may delete the old item before
        // TVN_SELCHANGED is sent.
        before = old->item;
        repaintRow(selected);
    }
    selected = item;
    if (node) {
        node->item.state |= TVIS_SELECTED;
        repaintRow(item);
        show(item);
        if (!items.find(item)) return false;
    }
    NMTREEVIEW notice;
    notice.action = cause;
    notice.itemOld = before;
    if (node) notice.itemNew = node->item;
    notify(TVN_SELCHANGED, notice.hdr);
    return true;
}

void TreeView::setDropTarget(HTREEITEM item) {
    if (item == dropTarget) return;
    for (HTREEITEM each : {dropTarget, item}) {
        TreeNode* node = items.find(each);
        if (!node) continue;
        node->item.state &= ~UINT(TVIS_DROPHILITED);
        if (each == item) node->item.state |= TVIS_DROPHILITED;
        repaintRow(each);
    }
    dropTarget = items.find(item) ? item : nullptr;
    repaintRow(selected); // it is highlighted only while there is no drop target
}

void TreeView::show(HTREEITEM item) {
    std::vector<HTREEITEM> above;
    TreeNode* node = items.find(item);
    if (!node || node == &items.root) return;
    for (TreeNode* each = node->parent; each != &items.root; each = each->parent)
        if (!each->open()) above.push_back(each->handle);
    // From the outermost parent inwards. These are handles, not nodes, because each opening may
    // delete items.
    for (auto each = above.rbegin(); each != above.rend(); ++each)
        expand(*each, TVE_EXPAND);
    settle();
    node = items.find(item);
    if (!node || !items.hasRow(*node)) return;
    const bool moved = showAcross(*node); // scrolling sideways may add a scroll bar, which takes the height of a row
    // down.show stands first, so that the rows scroll even if moved is already true.
    if (down.show(node->row) || moved) repaint();
}

// Scrolls sideways only if the beginning of the name isn't visible. Otherwise the tree would jump when the user walks
// through it. Then it shows the whole name, or as much of it as fits.
bool TreeView::showAcross(TreeNode& node) {
    const RECT label = partsOf(node).label;
    const int left = iconLeft(node.level) - iconLeft(0), right = label.right + across.position();
    if (right > widest) {
        // The range for scrolling sideways comes from widest, so it has to grow before scrollTo.
        widest = right;
        changed();
        settle();
    }
    const int firstLetter = label.left + px(16);
    if (left >= across.position() && firstLetter <= int(client().width())) return false;
    // In a view 300 wide at position 0, a name with left 360 and right 420 scrolls to 120 and is
    // whole. With right 900 it scrolls to 360, where it begins.
    return across.scrollTo(std::min(std::max(across.position(), right - int(client().width())), left));
}

HWND TreeView::editLabel(HTREEITEM item) {
    TreeNode* node = items.find(item);
    if (!hasStyle(TVS_EDITLABELS) || !node || node == &items.root) return nullptr;
    if (editor) SendMessage(editor, WM_KILLFOCUS);
    show(item);
    NMTVDISPINFO notice;
    notice.item = ask(*node, TVIF_TEXT);
    std::string before = notice.item.pszText;
    if (notify(TVN_BEGINLABELEDIT, notice.hdr) || !items.find(item) || !items.hasRow(*node)) return nullptr;
    edited = item;
    InPlaceEdit options;
    // editorPlace looks up edited, so that is set first. It has a value here, as the item and its
    // row were just checked.
    options.place = *editorPlace();
    editor = editInPlace(window, before, options, [this, item](bool accepted, const std::string& text) {
        editor = nullptr;
        TreeNode* node = items.find(item);
        if (!alive() || !node) return;
        NMTVDISPINFO end;
        end.item = node->item;
        end.item.mask = accepted ? UINT(TVIF_TEXT) : 0;
        if (accepted) end.item.pszText = text;
        // The parent also hears of a cancelled edit, with mask 0. The name changes only if the
        // user accepted it and the answer is nonzero.
        bool taken = notify(TVN_ENDLABELEDIT, end.hdr) && accepted;
        if (taken && (node = items.find(item))) node->item.pszText = text;
        if (alive()) repaint();
    });
    return editor;
}

std::optional<RECT> TreeView::editorPlace() {
    TreeNode* node = items.find(edited);
    if (!node || !items.hasRow(*node)) return {};
    RECT place = partsOf(*node).label;
    place.left -= px(1);
    return place;
}
