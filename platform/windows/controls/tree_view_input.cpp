// Handles the pointer and keys in tree views.
#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/tree_view_control.h"

TreeNode* TreeView::hitTest(TVHITTESTINFO& info) {
    info.hItem = nullptr;
    info.flags = TVHT_NOWHERE;
    const auto& rows = items.rows();
    int row = down.position() + info.pt.y / rowHeight();
    if (!client().contains(info.pt) || row >= int(rows.size())) return nullptr;
    TreeNode* node = rows[size_t(row)];
    Parts parts = partsOf(*node);
    info.hItem = node->handle;
    info.flags = parts.button.contains(info.pt) && hasStyle(TVS_HASBUTTONS) && hasChildren(*node) ? TVHT_ONITEMBUTTON
                 : parts.icon.contains(info.pt)                                                   ? TVHT_ONITEMICON
                 : info.pt.x < parts.icon.left                                                    ? TVHT_ONITEMINDENT
                 : info.pt.x < parts.label.right                                                  ? TVHT_ONITEMLABEL
                                                                                                  : TVHT_ONITEMRIGHT;
    return node;
}

void TreeView::focusChanged(bool got) {
    if (got && !selected && items.root.first) select(items.root.first->handle, TVC_UNKNOWN);
    NMHDR notice;
    notify(got ? NM_SETFOCUS : NM_KILLFOCUS, notice);
}

// ---- the pointer ------------------------------------------------------------------------------------------------

// Selects on release, since a press may begin a drag, which must not change the selection.
void TreeView::pressed(POINT point, unsigned, bool twice) {
    TVHITTESTINFO hit{point};
    const TreeNode* node = hitTest(hit);
    SetFocus(window);
    const TreeNode* first = twice ? items.find(pressedItem) : nullptr;
    if (first && first != node) { // the first click has scrolled, to bring the item into sight
        node = first;
        hit.hItem = pressedItem;
        hit.flags = TVHT_ONITEMLABEL;
    }
    pressedItem = hit.hItem;
    pressedToDrag = true;
    if (!alive() || !node) return;
    if (hit.flags == TVHT_ONITEMBUTTON) {
        expand(hit.hItem, TVE_TOGGLE);
    } else if (twice) {
        NMHDR notice;
        if (!notify(NM_DBLCLK, notice) && alive() && hit.flags & TVHT_ONITEM) expand(hit.hItem, TVE_TOGGLE);
    } else if (hit.flags & TVHT_ONITEM) {
        waitForDrag(1, point);
    }
}

void TreeView::released(POINT point, unsigned keys) {
    bool clicked = dragWaits();
    ItemView::released(point, keys);
    NMHDR notice;
    if (clicked && !notify(NM_CLICK, notice) && alive()) select(pressedItem, TVC_BYMOUSE);
}

void TreeView::moved(POINT point, unsigned keys) {
    ItemView::moved(point, keys);
    if (!alive() || dragWaits()) return;
    TVHITTESTINFO hit{point};
    TreeNode* node = hitTest(hit);
    bool over = node && hit.flags & TVHT_ONITEM;
    tip.over(window, over ? uintptr_t(hit.hItem) : 0, over ? partsOf(*node).label : RECT{});
}

// The tip of a name that is cut off is the whole name.
void TreeView::tipText(NMTTDISPINFO& question) {
    TreeNode* node = items.find(HTREEITEM(question.hdr.idFrom));
    if (node && items.hasRow(*node) && partsOf(*node).label.right > client().right)
        question.lpszText = ask(*node, TVIF_TEXT).pszText;
}

void TreeView::rightPressed(POINT point) {
    TVHITTESTINFO hit{point};
    hitTest(hit);
    pressedItem = hit.hItem;
    pressedToDrag = hit.flags & TVHT_ONITEM;
}

// While the context menu is open, its item is highlighted; the selection doesn't change.
bool TreeView::rightClicked(POINT point) {
    HTREEITEM before = dropTarget;
    if (pressedItem && pressedItem != selected) setDropTarget(pressedItem);
    HTREEITEM marked = dropTarget;
    NMHDR notice;
    ClientToScreen(window, &point);
    if (!notify(NM_RCLICK, notice) && alive())
        SendMessage(window, WM_CONTEXTMENU, WPARAM(window), MAKELPARAM(point.x, point.y));
    if (alive() && dropTarget == marked) setDropTarget(before);
    return true;
}

void TreeView::dragStarts(int button, POINT place) {
    const TreeNode* node = items.find(pressedItem);
    if (node && pressedToDrag) tell(button == 1 ? TVN_BEGINDRAG : TVN_BEGINRDRAG, nullptr, node, 0, place);
}

// ---- keys -------------------------------------------------------------------------------------------------------

bool TreeView::keyDown(int key) {
    settle();
    const auto& rows = items.rows();
    TreeNode* node = chosen();
    if (rows.empty()) return false;
    int last = int(rows.size()) - 1, row = node && items.hasRow(*node) ? node->row : 0;
    int page = std::max(1, down.pageSize() - 1);
    switch (key) {
    case VK_UP: row -= 1; break;
    case VK_DOWN: row += 1; break;
    case VK_PRIOR: row -= page; break;
    case VK_NEXT: row += page; break;
    case VK_HOME: row = 0; break;
    case VK_END: row = last; break;
    case VK_LEFT:
        if (node && node->open()) {
            expand(selected, TVE_COLLAPSE);
            return true;
        }
        if (node && node->parent != &items.root) row = node->parent->row;
        break;
    case VK_BACK:
        if (node && node->parent != &items.root) row = node->parent->row;
        break;
    case VK_RIGHT:
        if (node && !node->open()) {
            expand(selected, TVE_EXPAND);
            return true;
        }
        if (node && node->first) row = node->first->row;
        break;
    case VK_ADD: expand(selected, TVE_EXPAND); return true;
    case VK_SUBTRACT: expand(selected, TVE_COLLAPSE); return true;
    case VK_RETURN: {
        NMHDR notice;
        notify(NM_RETURN, notice);
        return true;
    }
    default: return false;
    }
    select(rows[size_t(std::clamp(row, 0, last))]->handle, TVC_BYKEYBOARD);
    return true;
}

bool TreeView::character(char32_t character) {
    const bool isInName = character > ' ' || (character == ' ' && typeAhead.isTyping());
    if (!isInName) return character == VK_BACK;
    auto [start, behindCurrent] = typeAhead.add(character);
    std::vector<HTREEITEM> handles;
    for (const TreeNode* node : items.rows())
        handles.push_back(node->handle);
    const TreeNode* current = chosen();
    size_t first = (current && current->row >= 0 ? size_t(current->row) : 0) + behindCurrent;
    for (size_t i = 0; i < handles.size(); ++i) {
        HTREEITEM item = handles[(first + i) % handles.size()];
        TreeNode* node = items.find(item);
        if (!node || !startsWithNoCase(ask(*node, TVIF_TEXT).pszText, start)) continue;
        select(item, TVC_BYKEYBOARD);
        break;
    }
    return true;
}
