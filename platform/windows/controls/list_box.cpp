/*
 * Answers the messages that read and change a list box. message() deals with scrolling and passes
 * most others to itemMessage(), which hands those it doesn't know to selectionMessage(). The items
 * lie in `list`, and `current`, `focusItem` and `anchorItem` are indexes into it. insert(),
 * remove() and clear() finish with updateScroller() and repaint(), so that the scroll range and
 * the picture follow the number of items. The parent takes part through messages sent in between:
 * it can be asked to compare or measure items, and it is told when one with data goes.
 */
#include "platform/windows/controls/list_box.h"

#include <algorithm>

#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/list_box_control.h"
#include "platform/windows/menu.h"

void ListBox::created(const CREATESTRUCT&) {
    down.attach(window);
    // With a fixed height, the parent is asked once, with -1 as no item is meant. Variable heights
    // are requested for each item in insert(). The scroller needs rowHeight to calculate its page,
    // so this comes first.
    if (ownerDrawn() && !hasStyle(LBS_OWNERDRAWVARIABLE)) rowHeight = measure(-1);
    updateScroller();
}

LRESULT ListBox::message(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY: clear(); return 0;
    case WM_VSCROLL:
        if (down.message(wParam)) repaint();
        return 0;
    case WM_MOUSEWHEEL:
        if (down.wheel(wParam)) repaint();
        return 0;
    case LB_SETHOTTRACK: holdPointer(wParam); return 0;
    }
    // This range holds messages for items and for the selection alike; itemMessage() passes on the
    // latter. The two check box messages have numbers outside of it and are routed separately.
    if (message >= LB_ADDSTRING && message <= LB_ITEMFROMPOINT) return itemMessage(message, wParam, lParam);
    if (message == LB_GETCHECK || message == LB_SETCHECK) return selectionMessage(message, wParam, lParam);
    return Control::message(message, wParam, lParam);
}

// ---- items ------------------------------------------------------------------------------------------------------

int ListBox::compare(const ListItem& a, const ListItem& b) const {
    // Texts never compare as 0: whatever doesn't come before `b` yields 1. That is enough for
    // insert(), which only tests for a result below 0.
    if (hasTexts()) return ItemList::byText(a, b) ? -1 : 1;
    COMPAREITEMSTRUCT question;
    question.CtlID = UINT(id());
    question.hwndItem = window;
    question.itemData1 = a.data;
    question.itemData2 = b.data;
    return int(SendMessage(parent(), WM_COMPAREITEM, WPARAM(id()), LPARAM(&question)));
}

int ListBox::insert(int index, const char* text, bool sorted) {
    ListItem item;
    // Without texts, the pointer isn't a string but the item's data, and is stored without being
    // read.
    if (hasTexts())
        item.text = text ? text : "";
    else
        item.data = reinterpret_cast<uintptr_t>(text);
    if (sorted && hasStyle(LBS_SORT))
        index = list.insertSorted(std::move(item),
                                  [this](const ListItem& a, const ListItem& b) { return compare(a, b) < 0; });
    else
        index = list.insert(index, std::move(item));
    if (index < 0) return LB_ERR;
    // Only possible after the insertion, because measure() takes the item's data from the list.
    if (hasStyle(LBS_OWNERDRAWVARIABLE)) list.items[size_t(index)].height = measure(index);
    // An insertion at or before the selected item moves it down: with current 2, a new item at 2
    // makes it 3. If nothing is selected, -1 stays as it is.
    if (current >= index) ++current;
    updateScroller();
    repaint();
    return index;
}

// Notifies the parent, which may have to free the item's data.
void ListBox::tellDeleted(int index) {
    uintptr_t data = list.items[size_t(index)].data;
    // A parent that draws the items is told of each one; otherwise only items with data matter.
    if (!data && !ownerDrawn()) return;
    DELETEITEMSTRUCT deleted;
    deleted.CtlID = UINT(id());
    deleted.itemID = uintptr_t(index);
    deleted.hwndItem = window;
    deleted.itemData = data;
    SendMessage(parent(), WM_DELETEITEM, WPARAM(id()), LPARAM(&deleted));
}

bool ListBox::remove(int index) {
    if (!list.has(index)) return false;
    // Must precede erase(), as the notice carries the item's index and data.
    tellDeleted(index);
    list.items.erase(list.items.begin() + index);
    if (current == index) current = -1;
    if (current > index) --current;
    // The count is already the new one. Of 4 items with the focus on 3, removing item 1 gives 2;
    // removing item 3 itself gives 3, which is clamped to 2. An empty list gives 0.
    focusItem = std::clamp(focusItem - (focusItem > index), 0, std::max(0, list.count() - 1));
    updateScroller();
    repaint();
    return true;
}

void ListBox::clear() {
    for (int i = 0; i < list.count(); ++i)
        tellDeleted(i);
    list.items.clear();
    current = -1;
    focusItem = anchorItem = 0;
    // This also runs on WM_DESTROY, and the parent has just been notified, so the window may be
    // gone.
    if (!alive()) return;
    updateScroller();
    repaint();
}

LRESULT ListBox::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    auto text = reinterpret_cast<const char*>(lParam);
    int index = int(wParam);
    ListItem* item = list.has(index) ? &list.items[size_t(index)] : nullptr;
    switch (message) {
    case LB_ADDSTRING: return insert(-1, text, true);
    case LB_INSERTSTRING: return insert(index, text, false);
    case LB_DELETESTRING: return remove(index) ? list.count() : LB_ERR;
    case LB_RESETCONTENT: clear(); return 0;
    case LB_GETCOUNT: return list.count();
    case LB_GETTEXT:
        if (!item) return LB_ERR;
        // For items without texts, lParam has to point to a uintptr_t instead of a std::string.
        // The data is stored there and is also the result.
        if (!hasTexts()) return LRESULT(*reinterpret_cast<uintptr_t*>(lParam) = item->data);
        *reinterpret_cast<std::string*>(lParam) = item->text;
        return LRESULT(item->text.size());
    case LB_GETTEXTLEN: return item ? LRESULT(item->text.size()) : LB_ERR;
    case LB_GETITEMDATA: return item ? LRESULT(item->data) : LB_ERR;
    case LB_SETITEMDATA:
        if (!item) return LB_ERR;
        item->data = uintptr_t(lParam);
        return 0;
    case LB_FINDSTRING: return list.findStart(text, index);
    case LB_FINDSTRINGEXACT: return list.findExact(text, index);
    case LB_GETTOPINDEX: return down.position();
    case LB_SETTOPINDEX:
        if (!item) return LB_ERR;
        if (down.scrollTo(index)) repaint();
        return 0;
    // The rectangle is written even if there is no such item; only the result tells the
    // difference.
    case LB_GETITEMRECT: *reinterpret_cast<RECT*>(lParam) = rectOf(index); return item ? 1 : LB_ERR;
    case LB_GETITEMHEIGHT: return heightOf(index);
    case LB_SETITEMHEIGHT:
        (hasStyle(LBS_OWNERDRAWVARIABLE) && item ? item->height : rowHeight) = int(lParam);
        resized();
        return 0;
    case LB_ITEMFROMPOINT: {
        POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        int found = indexAt(point);
        // Below the last of 3 items, `found` is -1, so the answer is index 2 with the high word 1.
        // An empty list answers 0 and 1.
        bool outside = found < 0 || !client().contains(point);
        return MAKELPARAM(found < 0 ? std::max(0, list.count() - 1) : found, outside);
    }
    }
    return selectionMessage(message, wParam, lParam);
}

// ---- selection --------------------------------------------------------------------------------------------------

LRESULT ListBox::selectionMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    int index = int(wParam);
    bool found = list.has(index);
    switch (message) {
    case LB_SETCURSEL:
        if (many()) return LB_ERR;
        // An index that doesn't exist, such as -1, removes the selection, and the result is then
        // -1, the same value as LB_ERR.
        current = found ? index : -1;
        if (found) show(focusItem = index);
        repaint();
        return current;
    case LB_GETCURSEL: return many() ? focusItem : current;
    case LB_SELECTSTRING: {
        int match = list.findStart(reinterpret_cast<const char*>(lParam), index);
        return match < 0 ? LB_ERR : selectionMessage(LB_SETCURSEL, WPARAM(match), 0);
    }
    case LB_SETSEL:
        for (int i = 0; i < list.count(); ++i)
            if (lParam == -1 || lParam == i) list.items[size_t(i)].selected = wParam;
        repaint();
        return many() ? 0 : LB_ERR;
    case LB_GETSEL: return !found ? LB_ERR : many() ? list.items[size_t(index)].selected : index == current;
    case LB_GETSELCOUNT:
    case LB_GETSELITEMS: {
        int count = 0;
        for (int i = 0; i < list.count(); ++i) {
            if (!list.items[size_t(i)].selected) continue;
            // For LB_GETSELITEMS, `index` is the size of the caller's array. With items 1, 4 and 6
            // selected and a size of 2, 1 and 4 are written and 2 is returned, while
            // LB_GETSELCOUNT returns 3.
            if (message == LB_GETSELITEMS && count >= index) break;
            if (message == LB_GETSELITEMS) reinterpret_cast<int*>(lParam)[count] = i;
            ++count;
        }
        return many() ? count : LB_ERR;
    }
    case LB_SETCARETINDEX:
        if (!found) return LB_ERR;
        show(focusItem = index);
        repaint();
        return 0;
    case LB_GETCARETINDEX: return focusItem;
    case LB_GETCHECK: return found ? list.items[size_t(index)].check : LB_ERR;
    case LB_SETCHECK:
        if (!found) return LB_ERR;
        list.items[size_t(index)].check = int(lParam);
        repaint();
        return 0;
    }
    return LB_ERR;
}

void registerListBox() { registerControl<ListBox>("ListBox"); }
