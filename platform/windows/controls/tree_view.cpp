#include "platform/windows/controls/tree_view.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/tree_view_control.h"

LRESULT TreeView::message(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY:
        selected = dropTarget = nullptr;
        removeBelow(items.root, false);
        return 0;
    case WM_NOTIFY:
        if (reinterpret_cast<const NMHDR*>(lParam)->code == TTN_NEEDTEXT)
            tipText(*reinterpret_cast<NMTTDISPINFO*>(lParam));
        return 0;
    }
    if (message < TVM_INSERTITEM || message > TVM_GETTEXTCOLOR) return ItemView::message(message, wParam, lParam);
    return itemMessage(message, wParam, lParam);
}

LRESULT TreeView::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    auto item = HTREEITEM(lParam);
    switch (message) {
    case TVM_INSERTITEM: return LRESULT(insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam)));
    case TVM_DELETEITEM: {
        TreeNode* node = items.find(item ? item : TVI_ROOT);
        if (node) remove(*node);
        return node != nullptr;
    }
    case TVM_GETITEM: return read(*reinterpret_cast<TVITEM*>(lParam));
    case TVM_SETITEM: return write(*reinterpret_cast<const TVITEM*>(lParam));
    case TVM_GETCOUNT: return items.count();
    case TVM_GETNEXTITEM: return LRESULT(neighbour(UINT(wParam), items.find(item ? item : TVI_ROOT)));
    case TVM_SORTCHILDREN: sortChildren(nullptr, item, wParam); return true;
    case TVM_SORTCHILDRENCB: {
        const TVSORTCB& order = *reinterpret_cast<const TVSORTCB*>(lParam);
        sortChildren(&order, order.hParent, wParam);
        return true;
    }
    case TVM_EXPAND: return expand(item, UINT(wParam));
    case TVM_SELECTITEM:
        if (wParam == TVGN_CARET) return select(item, TVC_UNKNOWN);
        if (wParam == TVGN_DROPHILITE) setDropTarget(item);
        if (wParam == TVGN_FIRSTVISIBLE) {
            show(item);
            if (TreeNode* node = items.find(item); node && down.scrollTo(node->row)) repaint();
        }
        return true;
    case TVM_ENSUREVISIBLE: show(item); return true;
    case TVM_EDITLABEL: return LRESULT(editLabel(item));
    case TVM_GETEDITCONTROL: return LRESULT(editor);
    case TVM_ENDEDITLABELNOW:
        if (editor && wParam)
            SendMessage(editor, WM_KEYDOWN, VK_ESCAPE);
        else if (editor)
            SendMessage(editor, WM_KILLFOCUS);
        return true;
    }
    return viewMessage(message, wParam, lParam);
}

LRESULT TreeView::viewMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case TVM_GETITEMRECT: {
        settle();
        auto& place = *reinterpret_cast<TVITEMRECT*>(lParam);
        TreeNode* node = items.find(place.hItem);
        if (!node || !items.hasRow(*node)) return false;
        Parts parts = partsOf(*node);
        place.rect = wParam == TVIR_LABEL ? parts.label : wParam == TVIR_ICON ? parts.icon : parts.row;
        return true;
    }
    case TVM_HITTEST: {
        settle();
        const TreeNode* node = hitTest(*reinterpret_cast<TVHITTESTINFO*>(lParam));
        return node ? LRESULT(node->handle) : 0;
    }
    case TVM_GETVISIBLECOUNT: settle(); return down.pageSize();
    case TVM_GETITEMHEIGHT: return rowHeight();
    case TVM_GETINDENT: return iconLeft(1) - iconLeft(0);
    case TVM_SETINDENT:
        indent = int(wParam);
        changed();
        return 0;
    case TVM_GETIMAGELIST: return LRESULT(images);
    case TVM_SETIMAGELIST: changed(); return LRESULT(std::exchange(images, HIMAGELIST(lParam)));
    case TVM_GETBKCOLOR: return groundColor();
    case TVM_GETTEXTCOLOR: return lettersColor();
    case TVM_SETBKCOLOR:
    case TVM_SETTEXTCOLOR:
        (message == TVM_SETBKCOLOR ? ground : letters) = COLORREF(lParam);
        repaint();
        return 0;
    }
    return 0;
}

void TreeView::itemsChanged() {
    items.rowsChanged();
    changed();
}

// ---- items ------------------------------------------------------------------------------------------------------

namespace {
void copy(const TVITEM& from, TVITEM& to, UINT mask) {
    if (mask & TVIF_TEXT) to.pszText = from.pszText;
    if (mask & TVIF_IMAGE) to.iImage = from.iImage;
    if (mask & TVIF_SELECTEDIMAGE) to.iSelectedImage = from.iSelectedImage;
    if (mask & TVIF_PARAM) to.lParam = from.lParam;
    if (mask & TVIF_CHILDREN) to.cChildren = from.cChildren;
}
} // namespace

HTREEITEM TreeView::insert(const TVINSERTSTRUCT& given) {
    TreeNode* parent = items.find(given.hParent ? given.hParent : TVI_ROOT);
    if (!parent) return nullptr;
    TVITEM item;
    copy(given.item, item, given.item.mask);
    if (given.item.mask & TVIF_STATE) item.state = given.item.state & given.item.stateMask & ~UINT(TVIS_SELECTED);
    HTREEITEM added = items.insert(*parent, given.hInsertAfter, std::move(item))->handle;
    changed();
    return added;
}

bool TreeView::write(const TVITEM& given) {
    TreeNode* node = items.find(given.hItem);
    if (!node || node == &items.root) return false;
    copy(given, node->item, given.mask);
    repaintRow(given.hItem);
    if (!(given.mask & TVIF_STATE)) return true;
    UINT free = given.stateMask & ~UINT(TVIS_SELECTED | TVIS_DROPHILITED);
    bool opens = (node->item.state ^ given.state) & free & TVIS_EXPANDED;
    node->item.state = (node->item.state & ~free) | (given.state & free);
    if (opens) itemsChanged();
    if (given.stateMask & TVIS_DROPHILITED) setDropTarget(given.state & TVIS_DROPHILITED ? given.hItem : nullptr);
    if (given.state & given.stateMask & TVIS_SELECTED) select(given.hItem, TVC_UNKNOWN);
    return true;
}

bool TreeView::read(TVITEM& out) {
    TreeNode* node = items.find(out.hItem);
    if (!node || node == &items.root) return false;
    copy(ask(*node, out.mask), out, out.mask);
    if (out.mask & TVIF_STATE) out.state = node->item.state & (out.stateMask ? out.stateMask : ~0u);
    return true;
}

TVITEM TreeView::ask(TreeNode& node, UINT mask) {
    NMTVDISPINFO question;
    TVITEM& item = question.item;
    item = node.item;
    item.mask = 0;
    if (mask & TVIF_TEXT && item.pszText == LPSTR_TEXTCALLBACK) item.mask |= TVIF_TEXT;
    if (mask & TVIF_IMAGE && item.iImage == I_IMAGECALLBACK) item.mask |= TVIF_IMAGE;
    if (mask & TVIF_SELECTEDIMAGE && item.iSelectedImage == I_IMAGECALLBACK) item.mask |= TVIF_SELECTEDIMAGE;
    if (mask & TVIF_CHILDREN && item.cChildren == I_CHILDRENCALLBACK) item.mask |= TVIF_CHILDREN;
    UINT wanted = item.mask;
    if (!wanted) return item;
    if (wanted & TVIF_TEXT) item.pszText.clear();
    HTREEITEM handle = node.handle;
    notify(TVN_GETDISPINFO, question.hdr);
    if (item.mask & TVIF_DI_SETITEM && items.find(handle)) copy(item, node.item, wanted);
    return item;
}

bool TreeView::hasChildren(TreeNode& node) {
    if (node.first) return true;
    // A branch that was opened once and turned out to be empty has no arrow any more.
    return !(node.item.state & TVIS_EXPANDEDONCE) && ask(node, TVIF_CHILDREN).cChildren > 0;
}

LRESULT TreeView::tell(int code, const TreeNode* old, const TreeNode* node, UINT action, POINT place) const {
    NMTREEVIEW notice;
    notice.action = action;
    notice.ptDrag = place;
    if (old) notice.itemOld = old->item;
    if (node) notice.itemNew = node->item;
    return notify(code, notice.hdr);
}

// Selects another item before this one is deleted, so that no notification names a deleted item.
void TreeView::remove(TreeNode& top) {
    if (&top == &items.root) {
        selected = dropTarget = nullptr;
        widest = 0;
        removeBelow(top, false);
        return;
    }
    HTREEITEM handle = top.handle;
    for (TreeNode* node = chosen(); node; node = node->parent) {
        if (node != &top) continue;
        const TreeNode* heir = top.next ? top.next : top.previous ? top.previous : top.parent;
        if (heir == &items.root || !select(heir->handle, TVC_UNKNOWN)) selected = nullptr;
        break;
    }
    if (items.find(handle)) removeBelow(top, true);
}

void TreeView::removeBelow(TreeNode& top, bool withTop) {
    std::vector<TreeNode*> gone = TreeItems::withDescendants(top);
    if (withTop)
        items.unlink(top);
    else
        gone.pop_back();
    if (!withTop) {
        top.first = top.last = nullptr;
        items.rowsChanged();
    }
    std::vector<HTREEITEM> handles;
    for (const TreeNode* node : gone)
        handles.push_back(node->handle);
    for (HTREEITEM handle : handles) {
        TreeNode* node = items.find(handle);
        if (!node) continue;
        if (dropTarget == handle) dropTarget = nullptr;
        if (selected == handle) selected = nullptr;
        if (pressedItem == handle) forgetPress();
        tell(TVN_DELETEITEM, node, nullptr);
        if (items.find(handle)) items.free(*node);
    }
    if (alive()) changed();
}

HTREEITEM TreeView::neighbour(UINT which, TreeNode* node) {
    if (which == TVGN_CARET) return selected;
    if (which == TVGN_DROPHILITE) return dropTarget;
    const TreeNode* found = nullptr;
    if (which == TVGN_ROOT) found = items.root.first;
    if (which == TVGN_FIRSTVISIBLE) {
        settle();
        const auto& rows = items.rows();
        found = rows.empty() ? nullptr : rows[size_t(std::min(down.position(), int(rows.size()) - 1))];
    }
    if (!found && !node) return nullptr;
    switch (which) {
    case TVGN_NEXT: found = node->next; break;
    case TVGN_PREVIOUS: found = node->previous; break;
    case TVGN_PARENT: found = node->parent == &items.root ? nullptr : node->parent; break;
    case TVGN_CHILD: found = node->first; break;
    case TVGN_NEXTVISIBLE:
    case TVGN_PREVIOUSVISIBLE: {
        if (!items.hasRow(*node)) return nullptr;
        size_t row = size_t(node->row) + (which == TVGN_NEXTVISIBLE ? 1 : -1);
        found = row < items.rows().size() ? items.rows()[row] : nullptr;
        break;
    }
    }
    return found ? found->handle : nullptr;
}

void TreeView::sortChildren(const TVSORTCB* order, HTREEITEM parent, bool recursive) {
    TreeNode* node = items.find(parent ? parent : TVI_ROOT);
    if (!node) return;
    auto byText = [](const TreeNode& a, const TreeNode& b) {
        return compareLocale(a.item.pszText, b.item.pszText) < 0;
    };
    auto byCaller = [order](const TreeNode& a, const TreeNode& b) {
        return order->lpfnCompare(a.item.lParam, b.item.lParam, order->lParam) < 0;
    };
    if (order)
        items.sort(*node, byCaller, recursive);
    else
        items.sort(*node, byText, recursive);
    changed();
    repaint();
}

void registerTreeView() { registerControl<TreeView>("TreeView"); }
